/*
 * Numbers the commands on layers, masks and floating selections, with their alerts, failures,
 * texts, menu and views. Including arrange.h hands the four stacking order commands to whoever
 * includes this header.
 */
#pragma once

#include "codes/document/arrange.h"
#include "codes/framework.h"

inline constexpr CommandNumber kCmdDefringe = 1037;
inline constexpr CommandNumber kCmdNewLayer = 1099;
/* Not the same number as kCmdDeleteLayer, 5064, so code that tests for a deletion must know which
   of the two it receives. */
inline constexpr CommandNumber kCmdDeleteTargetLayer = 1100;
inline constexpr CommandNumber kCmdDuplicateImage = 1134;
inline constexpr CommandNumber kCmdDuplicateLayer = 1135;
inline constexpr CommandNumber kCmdMergeVisible = 1139;
inline constexpr CommandNumber kCmdFlatten = 1141;
/* One number covers both directions here, while adding and removing also have their own, 5058 and
   5059. */
inline constexpr CommandNumber kCmdAddOrRemoveMask = 1150;
/* Black, gray and white mattes follow one another as 2701, 2702 and 2703. */
inline constexpr CommandNumber kCmdRemoveBlackMatte = 2701;
inline constexpr CommandNumber kCmdRemoveGrayMatte = 2702;
inline constexpr CommandNumber kCmdRemoveWhiteMatte = 2703;
inline constexpr CommandNumber kCmdDepositFloating = 5008;
inline constexpr CommandNumber kCmdSelectLayer = 5049;
inline constexpr CommandNumber kCmdReorderLayers = 5050;
inline constexpr CommandNumber kCmdCopyLayer = 5057;
inline constexpr CommandNumber kCmdAddLayerMask = 5058;
inline constexpr CommandNumber kCmdRemoveLayerMask = 5059;
inline constexpr CommandNumber kCmdLayerFromBackground = 5063;
inline constexpr CommandNumber kCmdDeleteLayer = 5064;
/* A third duplicate command, apart from the ones for an image, 1134, and a layer, 1135. */
inline constexpr CommandNumber kCmdDuplicate = 10018;
inline constexpr CommandNumber kCmdSwitchLayerMask = 27301;

inline constexpr AlertNumber kAlertConvertFlattens = 3065;
inline constexpr AlertNumber kAlertConvertDiscardsHidden = 3066;
inline constexpr AlertNumber kAlertFlattenDiscardsHidden = 3067;
inline constexpr AlertNumber kAlertApplyLayerMask = 3068;

inline constexpr FailureCode kErrNothingToSpread = -25650;
/* Failures are negative, so -27300 and -27301 stay distinct from the list, menu and command
   numbered 27300 and 27301. */
inline constexpr FailureCode kErrFloatingOutside = -27300;
inline constexpr FailureCode kErrTooManyLayers = -27301;

inline constexpr ListNumber kListLayerCommands = 27300;
inline constexpr ListItem kTextAddLayerMask = {kListLayerCommands, 1};
inline constexpr ListItem kTextRemoveLayerMask = {kListLayerCommands, 2};
inline constexpr ListItem kTextNewPhotoDestination = {kListLayerCommands, 3};
inline constexpr ListItem kTextDeleteLayerItem = {kListLayerCommands, 4};
inline constexpr ListItem kTextDeleteFloatingItem = {kListLayerCommands, 5};

inline constexpr MenuNumber kMenuDestinations = 27300;

inline constexpr ViewNumber kViewDefringe = 2420;
inline constexpr ViewNumber kViewDuplicateImage = 2730;
inline constexpr ViewNumber kViewDuplicateLayer = 2740;
