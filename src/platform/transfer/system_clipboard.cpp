#include "platform/transfer/system_clipboard.h"

#include <chrono>
#include <memory>
#include <optional>
#include <utility>

#include <QClipboard>
#include <QGuiApplication>
#include <QPointer>

#include "platform/qt/bridge.h"
#include "platform/qt/input/loop.h"
#include "platform/transfer/lazy_mime_data.h"
#include "platform/transfer/x11_selection.h"
#include "platform/transfer/x11_sender.h"

namespace platform {
namespace {

using std::chrono::steady_clock;

constexpr std::chrono::seconds kPatienceWithManager{3};

}  // namespace

class SystemClipboard::Parts : public QObject {
public:
  explicit Parts(Listener listener) : listener_(std::move(listener)) {
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Parts::UserComesOrGoes);
    const auto ask = [this] { qt::PostNotice(this, [this] { AskForTypes(); }); };
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, ask);
    X11();  // connects before the first window keeps the server busy
    ask();
  }

  bool IsOurs() const { return ours && QGuiApplication::clipboard()->mimeData() == ours; }

  void Put(const std::shared_ptr<qt::Offer>& offer) {
    offer_ = offer;
    isExpected_ = false;
    if (X11()) sender_->Serve(qt::kClipboardSelection, offer);
    ours = new qt::LazyMimeData(offer);
    QGuiApplication::clipboard()->setMimeData(ours);
  }

  // Some managers answer when they have taken everything over; others have fetched it long ago, and step in
  // once it has no owner.
  bool LeaveBehind(const std::function<void()>& pause) {
    const std::shared_ptr<qt::Offer> offer = offer_.lock();
    X11()->AskManagerToKeep();
    WaitFor([this] { return X11()->HasManagerAnswered(); }, pause);
    if (!IsOurs()) return true;
    QGuiApplication::clipboard()->clear();
    const bool isKept = WaitFor([this] { return X11()->IsClipboardOwned(); }, [] {});
    if (!isKept) Put(offer);
    return isKept;
  }

  // Null on any other desktop.
  qt::X11Selection* X11() {
    if (!x11_ && QGuiApplication::platformName() == "xcb") {
      sender_.emplace(workers_);
      x11_.emplace([this](const std::vector<std::string>& types) {
        if (!IsOurs()) listener_(types);
      });
    }
    return x11_ ? &*x11_ : nullptr;
  }

  QPointer<QMimeData> ours;

private:
  // Gives up when nothing has moved for a while.
  bool WaitFor(const std::function<bool()>& condition, const std::function<void()>& pause) {
    for (auto end = steady_clock::now() + kPatienceWithManager; steady_clock::now() < end;) {
      if (condition()) return true;
      pause();
      qt::WaitForEvents(kTickLength);
      if (workers_.AreBusy()) end = steady_clock::now() + kPatienceWithManager;
    }
    return false;
  }

  // Whoever leaves after copying may want to paste elsewhere, so that the best form is made by then.
  void UserComesOrGoes(Qt::ApplicationState state) {
    const std::shared_ptr<qt::Offer> offer = offer_.lock();
    if (!offer) return;
    if (state == Qt::ApplicationActive) return offer->Forget();
    if (std::exchange(isExpected_, true) || offer->Types().empty()) return;
    workers_.Run([offer](const std::stop_token&) { offer->Make(offer->Types().front()); });
  }

  void AskForTypes() {
    if (IsOurs()) return;
    if (X11()) return X11()->AskForTypes();
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    listener_(data ? qt::TypesOf(*data) : std::vector<std::string>());
  }

  Listener listener_;
  std::weak_ptr<qt::Offer> offer_;  // Qt owns it
  bool isExpected_ = false;
  qt::Workers workers_;
  std::optional<qt::X11Selection> x11_;
  std::optional<qt::X11Sender> sender_;
};

SystemClipboard::SystemClipboard(Listener onOtherContent)
    : parts_(std::make_unique<Parts>(std::move(onOtherContent))) {}

SystemClipboard::~SystemClipboard() {
  if (IsOurs()) QGuiApplication::clipboard()->clear();
}

void SystemClipboard::Put(TDataObject object) {
  parts_->Put(std::make_shared<qt::Offer>(std::move(object)));
}

bool SystemClipboard::IsOurs() const {
  return parts_->IsOurs();
}

TransferBytes SystemClipboard::Read(const std::string& type) const {
  const QMimeData* data = QGuiApplication::clipboard()->mimeData();
  return data ? qt::BytesOfType(*data, type) : TransferBytes();
}

bool SystemClipboard::CanLeaveBehind() const {
  return IsOurs() && !parts_->ours->formats().empty() && parts_->X11() &&
         parts_->X11()->HasClipboardManager();
}

// Qt would do so as the Host ends, but nothing above 16 MB.
bool SystemClipboard::LeaveBehind(const std::function<void()>& pause) {
  return parts_->LeaveBehind(pause);
}

}  // namespace platform
