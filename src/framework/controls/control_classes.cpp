/*
 * Ties the class names that view resources spell to the C++ classes that are built for them.
 * RegisterControlClasses hands over one pair after another and keeps no state of its own; it has
 * to run before a view is built from a resource that uses these names.
 */
#include "framework/controls/control_classes.h"

#include "framework/controls/angle_picker.h"
#include "framework/controls/buttons.h"
#include "framework/controls/cluster.h"
#include "framework/controls/color_controls.h"
#include "framework/controls/edit_slider.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/list_view.h"
#include "framework/controls/number_field.h"
#include "framework/controls/pictures.h"
#include "framework/controls/popup.h"
#include "framework/controls/slider.h"
#include "framework/controls/static_text.h"
#include "framework/controls/units.h"
#include "framework/views/view_registry.h"

// The string is the contract with the resources: once changed, it no longer matches records that
// hold the old name, even if the C++ class is the same. A new control of this folder needs a line
// here before a resource can name it.
void RegisterControlClasses() {
  RegisterClass<TControl>("TControl");
  RegisterClass<TButton>("TButton");
  RegisterClass<TCheckBox>("TCheckBox");
  RegisterClass<TRadio>("TRadio");
  RegisterClass<TPictureButton>("TPictureButton");
  RegisterClass<TPopup>("TPopup");

  RegisterClass<TStaticText>("TStaticText");
  RegisterClass<THotText>("THotText");
  RegisterClass<TEditText>("TEditText");
  RegisterClass<TFixedPoint>("TFixedPoint");
  RegisterClass<TSliderFixedPoint>("TSliderFixedPoint");
  RegisterClass<TTEView>("TTEView");
  RegisterClass<TEmbeddedTEView>("TEmbeddedTEView");
  RegisterClass<TTextListView>("TTextListView");

  RegisterClass<TCluster>("TCluster");
  RegisterClass<TRadioCluster>("TRadioCluster");
  RegisterClass<TPictRadioCluster>("TPictRadioCluster");
  RegisterClass<TSizeCluster>("TSizeCluster");
  RegisterClass<TPopupCluster>("TPopupCluster");
  RegisterClass<TSlider>("TSlider");
  // Both edit sliders are entered, because the name in the resource decides whether the track is
  // linear or gets the breakpoints of TEditSlider2.
  RegisterClass<TEditSlider>("TEditSlider");
  RegisterClass<TEditSlider2>("TEditSlider2");

  RegisterClass<TImageResUnit>("TImageResUnit");
  RegisterClass<TPrinterResUnit>("TPrinterResUnit");
  RegisterClass<TScreenFreqUnit>("TScreenFreqUnit");
  RegisterClass<TImageSizeUnit>("TImageSizeUnit");

  RegisterClass<TPicture>("TPicture");
  RegisterClass<TNonTrackingPicture>("TNonTrackingPicture");
  RegisterClass<TBinaryPicture>("TBinaryPicture");
  RegisterClass<TAnglePicker>("TAnglePicker");
  RegisterClass<TIcon>("TIcon");
  RegisterClass<TSmallIcon>("TSmallIcon");
  RegisterClass<TPattern>("TPattern");
  RegisterClass<TDashedLine>("TDashedLine");
  // TRampView has no entry, as it leaves FillPixels abstract and cannot be built.
  RegisterClass<TBandRamp>("TBandRamp");
  RegisterClass<TBandRamp2>("TBandRamp2");
  RegisterClass<TColorPatch>("TColorPatch");
}
