/*
 * Numbers everything the file chooser shows: its labels, titles, alerts, icons, new folder view
 * and the names of file kinds. The chooser's own labels have a list to themselves, whereas the
 * names of file kinds are scattered through the shared kListCommon. An item added there must
 * therefore be checked against the other headers that draw on that list.
 */
#pragma once

#include "codes/framework.h"

/* Items 1 through 26 are all in use, so the next label is 27. */
inline constexpr ListNumber kListFileChooser = 1016;
inline constexpr ListItem kTextChooserOpen = {kListFileChooser, 1};
inline constexpr ListItem kTextChooserFolder = {kListFileChooser, 2};
inline constexpr ListItem kTextChooserSaveFolder = {kListFileChooser, 3};
inline constexpr ListItem kTextChooserUp = {kListFileChooser, 4};
inline constexpr ListItem kTextChooserNewFolder = {kListFileChooser, 5};
inline constexpr ListItem kTextChooserName = {kListFileChooser, 6};
inline constexpr ListItem kTextChooserType = {kListFileChooser, 7};
inline constexpr ListItem kTextChooserSave = {kListFileChooser, 8};
inline constexpr ListItem kTextChooserOrder = {kListFileChooser, 9};
inline constexpr ListItem kTextChooserNoFiles = {kListFileChooser, 10};
inline constexpr ListItem kTextChooserFiles = {kListFileChooser, 11};
inline constexpr ListItem kTextChooserUnreadable = {kListFileChooser, 12};
inline constexpr ListItem kTextChooserNothingToPreview = {kListFileChooser, 13};
inline constexpr ListItem kTextChooserNoPreview = {kListFileChooser, 14};
inline constexpr ListItem kTextChooserPictures = {kListFileChooser, 15};
inline constexpr ListItem kTextChooserHome = {kListFileChooser, 16};
inline constexpr ListItem kTextChooserComputer = {kListFileChooser, 17};
inline constexpr ListItem kTextChooserAllFiles = {kListFileChooser, 18};
/* The units run from the largest to the smallest: megabytes at 19, kilobytes at 20, bytes at 21. */
inline constexpr ListItem kTextChooserMegabytes = {kListFileChooser, 19};
inline constexpr ListItem kTextChooserKilobytes = {kListFileChooser, 20};
inline constexpr ListItem kTextChooserBytes = {kListFileChooser, 21};
inline constexpr ListItem kTextChooserMakingFolder = {kListFileChooser, 22};
/* The two sort orders are items 23 and 24, apart from the label kTextChooserOrder at 9. */
inline constexpr ListItem kTextChooserByName = {kListFileChooser, 23};
inline constexpr ListItem kTextChooserNewestFirst = {kListFileChooser, 24};
inline constexpr ListItem kTextChooserSilent = {kListFileChooser, 25};
inline constexpr ListItem kTextChooserPlaces = {kListFileChooser, 26};

/* Help numbers are plain int32_t values, not one of the resource number types used elsewhere here. */
inline constexpr int32_t kHelpOnOpeningFiles = 1610;
inline constexpr int32_t kHelpOnSavingFiles = 1620;

/* These titles are for settings files; the matching ones for documents are 8 and 12 in document.h. */
inline constexpr StringNumber kStringOpenSettingsTitle = 7;
inline constexpr StringNumber kStringSaveSettingsTitle = 11;
inline constexpr StringNumber kStringLastFolderKey = 20;

inline constexpr AlertNumber kAlertWrongFileType = 1000;
/* Missing files, missing folders, protected folders and the two name faults take 1040 through 1044
   in a row, apart from the wrong type alert at 1000. */
inline constexpr AlertNumber kAlertNoSuchFile = 1040;
inline constexpr AlertNumber kAlertNoSuchFolder = 1041;
inline constexpr AlertNumber kAlertFolderIsProtected = 1042;
inline constexpr AlertNumber kAlertNameIsTaken = 1043;
inline constexpr AlertNumber kAlertNameIsMissing = 1044;

inline constexpr ViewNumber kViewNewFolder = 1240;

/* Eight icons run from 120 through 127. Only folder and photo have a large form, each six numbers
   on: 120 + 6 = 126 and 121 + 6 = 127. */
inline constexpr IconNumber kIconFolder = 120;
inline constexpr IconNumber kIconPhoto = 121;
inline constexpr IconNumber kIconFile = 122;
inline constexpr IconNumber kIconHome = 123;
inline constexpr IconNumber kIconComputer = 124;
inline constexpr IconNumber kIconDisk = 125;
inline constexpr IconNumber kIconLargeFolder = 126;
inline constexpr IconNumber kIconLargePhoto = 127;

/* The twenty names of file kinds follow no numeric order, so each must be used by its own
   constant. The first here is 73 and the next 40. */
inline constexpr ListItem kTextBrushesFiles = {kListCommon, 73};
inline constexpr ListItem kTextKernelFiles = {kListCommon, 40};
inline constexpr ListItem kTextSwatchesFiles = {kListCommon, 42};
inline constexpr ListItem kTextColorTableFiles = {kListCommon, 61};
inline constexpr ListItem kTextDuotoneFiles = {kListCommon, 48};
inline constexpr ListItem kTextCommandsFiles = {kListCommon, 109};
inline constexpr ListItem kTextHueSaturationFiles = {kListCommon, 81};
inline constexpr ListItem kTextScreensFiles = {kListCommon, 69};
inline constexpr ListItem kTextInksFiles = {kListCommon, 43};
inline constexpr ListItem kTextLevelsFiles = {kListCommon, 74};
inline constexpr ListItem kTextToneMapFiles = {kListCommon, 85};
inline constexpr ListItem kTextMonitorFiles = {kListCommon, 41};
inline constexpr ListItem kTextCurvesFiles = {kListCommon, 84};
inline constexpr ListItem kTextScratchPadFiles = {kListCommon, 108};
inline constexpr ListItem kTextSeparationFiles = {kListCommon, 33};
inline constexpr ListItem kTextSeparationTablesFiles = {kListCommon, 65};
inline constexpr ListItem kTextSelectiveColorFiles = {kListCommon, 113};
inline constexpr ListItem kTextTransferFiles = {kListCommon, 49};
inline constexpr ListItem kTextColorRangeFiles = {kListCommon, 104};
/* This is the last free place before the run of lost detail texts, which starts at 158 in
   formats.h. */
inline constexpr ListItem kTextPaletteFiles = {kListCommon, 157};
