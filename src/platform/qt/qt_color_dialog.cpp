#include <QAbstractButton>
#include <QColorDialog>
#include <QLabel>

#include "platform/color_dialog.h"
#include "platform/event_loop.h"
#include "platform/qt/bridge.h"
#include "platform/qt/qt_geometry.h"
#include "platform/window.h"

namespace platform {
namespace {

void SpellAsWeDo(QWidget& dialog) {
  const auto spelled = [](QString text) {
    return text.replace("Color", "Colour").replace("color", "colour");
  };
  for (auto* label : dialog.findChildren<QLabel*>()) label->setText(spelled(label->text()));
  for (auto* button : dialog.findChildren<QAbstractButton*>()) button->setText(spelled(button->text()));
  dialog.setWindowTitle(spelled(dialog.windowTitle()));
}

// The toolkit's dialog lies in a window of ours, and so is owned, centred and given input like any alert.
class ColorWindow : public Window {
public:
  explicit ColorWindow(uint32_t initial)
      : Window({.kind = WindowKind::kAlert}), picker_(new QColorDialog(qt::WidgetOf(*this))) {
    picker_->setOption(QColorDialog::DontUseNativeDialog);
    picker_->setWindowFlags(Qt::Widget);
    picker_->setCurrentColor(QColor::fromRgb(initial));
    SpellAsWeDo(*picker_);
    picker_->move(0, 0);  // or it would centre itself in screen coordinates
    picker_->show();
    SetTitle(picker_->windowTitle().toStdString());
    SetSize(FromQt(picker_->sizeHint()));
  }

  bool IsAnswered() const { return picker_->isHidden(); }

  std::optional<uint32_t> Answer() const {
    if (picker_->result() != QDialog::Accepted) return std::nullopt;
    return picker_->selectedColor().rgb() & 0xFFFFFF;
  }

  void OnCloseRequest() override { picker_->reject(); }

private:
  QColorDialog* picker_;  // the window owns it
};

}  // namespace

std::optional<uint32_t> ChooseColor(uint32_t initial) {
  ColorWindow window(initial);
  window.Show();
  RunUntil([&] { return window.IsAnswered(); });
  return window.Answer();
}

}  // namespace platform
