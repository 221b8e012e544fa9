// One dialog with every class of control. The test leaves a picture of it, every_control.png, in the folder
// that it runs in: look at that after a change to the style or the layout.

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "framework/controls/buttons.h"
#include "framework/controls/cluster.h"
#include "framework/controls/color_controls.h"
#include "framework/controls/edit_slider.h"
#include "framework/controls/list_view.h"
#include "framework/controls/number_field.h"
#include "framework/controls/popup.h"
#include "framework/controls/slider.h"
#include "framework/testing/dialog_fixture.h"
#include "framework/views/view_registry.h"
#include "testing/temporary_folder.h"

namespace {

using platform::Key;
using platform::Script;

// The test walks through these items with Tab, in this order, so an item that is added or moved
// shifts the keys that follow it. It also presses Alt with the letters after the ampersands of
// File, Width and Radius, which must stay unique. The codes in single quotes are those that the
// fixture and the test look up.
constexpr char kSource[] = R"(
class TAlbumList : TTextListView
menu 30000 "Units" popup { item "inches"; item "cm"; separator; item "pixels" }
menu 30001 "Paper:" popup { item "Glossy"; item "Matte" }
picture 30000 "beach.svg" width=64 height=40
icon 30000 "beach.svg" width=16 height=16
tile 30000 "beach.svg" width=16 height=10

view 30000 TKVDialog "Every control" focus='name' {
  row gap=32 {
    column {
      grid {
        row { TStaticText "&Name:"; TEditText 'name' chars=20 span=2 }
        row { TStaticText "&File:"; TEditText "beach.jpg" chars=20 span=2 dimmed }
        row { THotText "&Width:"; TFixedPoint 'wide' chars=8; TPopup 'unit' menu=30000 }
        row { TStaticText "&Copies:"; TSliderFixedPoint 'copy' chars=8; TStaticText "at most 99" soft }
      }
      TCheckBox 'keep' "&Keep proportions"
      TCheckBox "Keep file size" dimmed
      TCheckBox 'mini' "Show a preview" small
      TRadioCluster 'turn' "Direction" {
        TRadio "To the &right" checked
        TRadio "To the &left"
        TRadio "Upside down" dimmed
      }
      TCluster "Printed below" {
        row { TEditText "Summer" chars=10 dimmed; TView { TEmbeddedTEView lines=2 chars=16 disabled } }
      }
      TSizeCluster 'size' "File size: " {
        grid {
          TEditSlider 'qual' row { TStaticText "&Quality:"; TSlider width=160 grow; TFixedPoint chars=4 }
          TEditSlider2 'radi' row { TStaticText "Ra&dius:"; TSlider width=160 grow; TFixedPoint chars=4 }
        }
      }
    }
    column align=start {
      TStaticText "&Albums:"
      TAlbumList 'list' lines=5 chars=32 multiple
      TStaticText "Ca&ption:"
      TTEView 'text' lines=3
      TPopupCluster {
        row { TCheckBox 'prnt' "Prin&t on"; TPopup 'papr' menu=30001 }
        TStaticText "Matte paper hides fingerprints." soft small
      }
      TDashedLine height=1
      TBandRamp 'ramp' height=12
      TBandRamp2 height=12
      TSlider 'pair'
      row {
        TPictureButton { TPicture picture=30000 disabled }
        TPattern pattern=30000 width=40 height=40
        TColorPatch 'tint' width=40 height=40
        TControl framed margin=12 { TSmallIcon icon=30000 }
        TControl { TIcon icon=information }
        TControl { TIcon icon=warning }
      }
    }
  }
  buttons { TButton "Start again"; TButton "Undo" dimmed; TButton 'ok  ' "OK"; TButton 'cncl' "Cancel" }
}
)";

// Drawn in 16 by 10 units, the proportions of the picture of 64 by 40 and of the tile.
constexpr char kBeach[] = R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 10">
  <path fill="#7fb2e0" d="M0 0h16v10H0z"/><path fill="#e8d8b5" d="M0 7q8-2 16 0v3H0z"/>
  <circle fill="#fff6d8" cx="12" cy="3" r="1.5"/></svg>)";

class TAlbumList : public TTextListView {
public:
  using TTextListView::TTextListView;

  // The list is given a count, here 6, and asks GetItemText for the texts.
  void DoPostCreate() override { AppendItems(static_cast<int>(std::size(kAlbums))); }

protected:
  // Items count from 1, so item 1 is kAlbums[0], "Birthdays".
  std::string GetItemText(int item) const override { return kAlbums[item - 1]; }

private:
  static constexpr const char* kAlbums[] = {"Birthdays", "Garden",   "Holidays",
                                            "School",    "Weddings", "Winter"};
};

class EveryControl : public ApplicationFixture {
protected:
  EveryControl() {
    // The stream is a temporary, so the file is closed and complete at the end of this line,
    // before the resources that name it are made. The class in turn must be registered before the
    // window that contains it is created.
    std::ofstream(folder / "beach.svg") << kBeach;
    resources.emplace(kSource, folder / "test.res");
    RegisterClass<TAlbumList>("TAlbumList");
    dialog = CreateWindowFromResource(30000);

    Item<TFixedPoint>("wide"_code).SetRange(1, 9999);
    // With two decimals the range of 1 to 9999 reads as 0.01 to 99.99.
    Item<TFixedPoint>("wide"_code).SetDecimals(2);
    Item<TFixedPoint>("copy"_code).SetRange(1, 99);
    Item<TFixedPoint>("copy"_code).SetValue(1);
    Item<TSizeCluster>("size"_code).SetSize(21'600'000);
    MakeEditSlider(*dialog, "qual"_code, {{0, 10}}, 5);
    MakeEditSlider(*dialog, "radi"_code, {{1, 500}}, 1);
    Item<TBandRamp>("ramp"_code).SetColoring([](uint8_t level) {
      // The level fills the middle byte, which is 0 in the base color, so the sum does not carry:
      // 255 gives 0x1fffd6.
      return ToRGB16Color(0x1f00d6 + (level << 8));
    });
    Item<TColorPatch>("tint"_code).SetColor(ToRGB16Color(0xd9763a));
    platform::Slider& pair = Item<TSlider>("pair"_code).Model();
    // Thumbs count from 0. The second must be there before it can get its value and be paired with
    // the first.
    pair.AddThumb();
    pair.SetValue(70, 1);
    pair.Pair(0, 1);
  }

  template <typename View>
  View& Item(FourCharCode identifier) {
    return dialog->RequireSubView<View>(identifier);
  }

  // Members go in reverse order: the dialog before the resources that it was made from, and the
  // folder last.
  TemporaryFolder folder;
  std::optional<TestResources> resources;
  std::unique_ptr<TWindow> dialog;
};

TEST_F(EveryControl, CanBeWorkedByKeyboardAlone) {
  constexpr platform::Modifiers kAlt{.alt = true};
  Script script;
  // Alt+F must leave the focus where it is, so that both pieces of text join in the name.
  script.Type("Beach at").Press(platform::KeyFor('f'), kAlt).Type(" noon");  // that field is dimmed
  script.Press(Key::kTab).Type("10.5");
  // The separator counts as an item but cannot be chosen: two steps down from inches (1) pass cm
  // (2) and end at pixels (4).
  script.Press(Key::kTab).Press(Key::kDown).Press(Key::kDown);
  script.Press(Key::kTab).Press(Key::kUp);
  script.Press(Key::kTab).Press(Key::kSpace);
  // One Tab is enough here, as the dimmed box between the two is passed over.
  script.Press(Key::kTab).Press(Key::kSpace);
  script.Press(Key::kTab).Press(Key::kDown);
  // The fields of "Printed below" are dimmed or disabled, so Tab goes on to the slider. It starts
  // at 5, and two steps make 7.
  script.Press(Key::kTab).Press(Key::kRight).Press(Key::kRight);
  // The letter leads to the slider of the radius, and Tab from there to its number.
  script.Press(platform::KeyFor('d'), kAlt).Press(Key::kTab).Type("40");
  script.Press(Key::kTab).Press(Key::kDown).Press(Key::kDown, {.shift = true});
  // In this view Return starts a new line, stored as \r, and does not press the default button.
  script.Press(Key::kTab).Type("The first warm day.").Press(Key::kReturn).Type("Low tide.");
  // The first Tab stops at the box "Print on", the second at the pop-up, where End chooses the
  // last item, 2.
  script.Press(Key::kTab).Press(Key::kTab).Press(Key::kEnd);
  script.Press(Key::kTab).Press(Key::kPageUp);
  // Return is pressed from the width field, where it ends the dialog.
  script.Press(platform::KeyFor('w'), kAlt).Press(Key::kReturn);
  script.Run([&] { EXPECT_EQ(dialog->PoseModally(), kOkItem); });

  EXPECT_EQ(Item<TEditText>("name"_code).GetText(), "Beach at noon");
  // The typed 10.5 is kept in hundredths.
  EXPECT_EQ(Item<TFixedPoint>("wide"_code).GetValue(), 1050);
  EXPECT_EQ(Item<TPopup>("unit"_code).GetCurrentItem(), 4);
  EXPECT_EQ(Item<TFixedPoint>("copy"_code).GetValue(), 2);
  EXPECT_TRUE(Item<TCheckBox>("keep"_code).IsChecked());
  EXPECT_TRUE(Item<TCheckBox>("mini"_code).IsChecked());
  EXPECT_EQ(Item<TRadioCluster>("turn"_code).GetSelectedRadio(), 2);
  EXPECT_EQ(Item<TEditSlider>("qual"_code).GetValue(), 7);
  EXPECT_EQ(Item<TEditSlider>("radi"_code).GetValue(), 40);
  EXPECT_EQ(Item<TTextListView>("list"_code).FirstSelectedItem(), 2);
  EXPECT_EQ(Item<TTextListView>("list"_code).LastSelectedItem(), 3);
  EXPECT_EQ(Item<TTEView>("text"_code).GetText(), "The first warm day.\rLow tide.");
  EXPECT_EQ(Item<TPopup>("papr"_code).GetCurrentItem(), 2);
  EXPECT_EQ(Item<TSlider>("pair"_code).GetValue(), 10);
}

}  // namespace
