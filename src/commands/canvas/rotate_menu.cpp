#include "commands/canvas/rotate_menu.h"

#include "codes/commands/canvas.h"
#include "commands/canvas/rotate_canvas.h"
#include "document/view/view_menu_state.h"
#include "foundation/preferences/menu_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/controls/cluster.h"
#include "framework/controls/number_field.h"
#include "framework/dialogs/dialog.h"
#include "framework/dialogs/settings_record.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view_registry.h"

namespace {

constexpr Angle kLargestAngle = kFullAngle - 1;

TSettingsRecord& DialogSettings() {
  static TSettingsRecord settings("rotL"_code);
  return settings;
}

class TRotateMenuSection : public TMenuSection {
public:
  TRotateMenuSection() : TMenuSection("rota"_code, 3) {}

  void Read(TByteReader* reader) override {
    angle_ = reader ? reader->ReadPinnedLong(-kLargestAngle, kLargestAngle) : 0;
    anticlockwise_ = reader && reader->ReadBoolean();
  }

  void Write(TByteWriter& writer) override {
    writer.WriteLong(angle_);
    writer.WriteBoolean(anticlockwise_);
  }

  void SetupMenus(const ViewMenuState& state) override {
    for (const CommandNumber command :
         {kCmdFlipHorizontal, kCmdFlipVertical, kCmdRotate180, kCmdRotateRight, kCmdRotateLeft}) {
      EnableCommand(command, state.depth != 16);
    }
    EnableCommand(kCmdRotateByAngle, state.depth == 8);
  }

  bool DoCommand(CommandNumber command, const ViewMenuState& state) override {
    TImageDocument& document = state.document;
    switch (command) {
      case kCmdFlipHorizontal: PostEvent(NewFlipCommand(document, FlipAxes::kHorizontal)); return true;
      case kCmdFlipVertical: PostEvent(NewFlipCommand(document, FlipAxes::kVertical)); return true;
      case kCmdRotate180: PostEvent(NewRotateCommand(document, kStraightAngle)); return true;
      case kCmdRotateRight: PostEvent(NewRotateCommand(document, kRightAngle)); return true;
      case kCmdRotateLeft: PostEvent(NewRotateCommand(document, -kRightAngle)); return true;
      case kCmdRotateByAngle: PostEvent(NewRotateCommand(document, RunRotateDialog())); return true;
      default: return false;
    }
  }

private:
  // Cancel fails silently.
  Angle RunRotateDialog() {
    constexpr int kClockwiseRadio = 1;
    constexpr int kAnticlockwiseRadio = 2;
    const auto dialog = CreateWindowFromResource<TKVDialog>(kViewRotate);
    auto& angle = dialog->RequireSubView<TFixedPoint>("angl"_code);
    angle.SetRequired(true);
    angle.SetDecimals(2);
    angle.SetRange(-kLargestAngle, kLargestAngle);
    angle.SetValue(angle_);
    auto& way = dialog->RequireSubView<TRadioCluster>("way "_code);
    way.SetSelectedRadio(anticlockwise_ ? kAnticlockwiseRadio : kClockwiseRadio);

    RunDialogWithSettings(DialogSettings(), *dialog);
    angle_ = angle.GetValue();
    anticlockwise_ = way.GetSelectedRadio() == kAnticlockwiseRadio;
    return anticlockwise_ ? -angle_ : angle_;
  }

  Angle angle_ = 0;
  bool anticlockwise_ = false;
};

}  // namespace

TPreferenceSection& RotateMenuSection() {
  static TRotateMenuSection section;
  return section;
}

TPreferenceSection& RotateDialogSection() {
  return DialogSettings();
}
