#include "platform/transfer/system_clipboard.h"

#include <optional>
#include <utility>

#include <QClipboard>
#include <QGuiApplication>
#include <QPointer>

#include "platform/qt/bridge.h"
#include "platform/transfer/lazy_mime_data.h"
#include "platform/transfer/x11_selection.h"

namespace platform {

class SystemClipboard::Parts : public QObject {
public:
  explicit Parts(Listener listener) : listener_(std::move(listener)) {
    const auto ask = [this] { qt::PostNotice(this, [this] { AskForTypes(); }); };
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, ask);
    X11();  // connects before the first window keeps the server busy
    ask();
  }

  bool IsOurs() const { return ours && QGuiApplication::clipboard()->mimeData() == ours; }

  // Null on any other desktop.
  qt::X11Selection* X11() {
    if (!x11_ && QGuiApplication::platformName() == "xcb") {
      x11_.emplace([this](const std::vector<std::string>& types) {
        if (!IsOurs()) listener_(types);
      });
    }
    return x11_ ? &*x11_ : nullptr;
  }

  QPointer<QMimeData> ours;

private:
  void AskForTypes() {
    if (IsOurs()) return;
    if (X11()) return X11()->AskForTypes();
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    listener_(data ? qt::TypesOf(*data) : std::vector<std::string>());
  }

  Listener listener_;
  std::optional<qt::X11Selection> x11_;
};

SystemClipboard::SystemClipboard(Listener onOtherContent)
    : parts_(std::make_unique<Parts>(std::move(onOtherContent))) {}

SystemClipboard::~SystemClipboard() {
  if (IsOurs()) QGuiApplication::clipboard()->clear();
}

void SystemClipboard::Put(TDataObject object) {
  parts_->ours = new qt::LazyMimeData(std::move(object));
  QGuiApplication::clipboard()->setMimeData(parts_->ours);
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

// Qt hands it over when the Host ends.
void SystemClipboard::LeaveBehind() {
  parts_->ours = nullptr;
}

}  // namespace platform
