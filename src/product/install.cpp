/*
 * Puts the product together by calling the installer of each of its parts on the same Features
 * object, one after the other.
 */
#include "product/install.h"

#include "product/about/about_box.h"
#include "product/activities/activity_table.h"
#include "product/activities/install_activities.h"
#include "product/controller/product_app.h"
#include "product/effects/selection_effects.h"
#include "product/galleries/install_galleries.h"
#include "product/hold/hold_tray.h"
#include "product/placing/place_photo.h"
#include "product/sources/panorama/panorama_activity.h"
#include "product/sources/photo_sources.h"
#include "product/sources/scanning/scan_activity.h"
#include "product/tips/tip_manager.h"
#include "product/tool_modes/selection_modes.h"
#include "product/tool_modes/tool_palettes.h"

void InstallProduct(Features& features) {
  InstallController(features);
  InstallActivities(features);
  InstallTips(features);
  InstallSelectionEffects(features);
  InstallSelectionModes(features);
  InstallToolPalettes(features);
  InstallGalleries(features);
  InstallSources(features);
  // The rows for scanning and stitching are handed over here, after InstallActivities, so this
  // function is what joins these two sources to the activities. A further source with a row of its
  // own can be added to this list.
  DescribeActivities({TQLScanActivity::Row(), TQLStitcherActivity::Row()});
  InstallPlacing(features);
  InstallHoldTray(features);
  InstallAboutBox(features);
}
