#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdTurnByHand = 2105;
inline constexpr CommandNumber kCmdStretch = 2201;
inline constexpr CommandNumber kCmdPerspective = 2203;
inline constexpr CommandNumber kCmdDistortByHand = 2204;
inline constexpr CommandNumber kCmdReshapeFreely = 2207;
inline constexpr CommandNumber kCmdScaleInProportion = 2208;
inline constexpr CommandNumber kCmdSoftEdge = 10025;
inline constexpr CommandNumber kCmdColorBlend = 10029;
inline constexpr CommandNumber kCmdMoveTool = 10159;
inline constexpr CommandNumber kCmdResizeByHand = 10874;

inline constexpr CursorNumber kCursorMoveSelection = 1004;
inline constexpr CursorNumber kCursorMove = 1043;
inline constexpr CursorNumber kCursorLayerPicker = 1051;
inline constexpr CursorNumber kCursorDropCopy = 1202;

inline constexpr IconNumber kIconMoveTool = 28500;

inline constexpr AlertNumber kAlertReshapingFirst = 28500;

inline constexpr ListNumber kListMoveTexts = 28500;
inline constexpr ListItem kTextMoveTool = {kListMoveTexts, 1};
inline constexpr ListItem kTextLayerPickerTool = {kListMoveTexts, 2};
inline constexpr ListItem kTextTransformTool = {kListMoveTexts, 3};
inline constexpr ListItem kHintMoveTool = {kListMoveTexts, 4};
inline constexpr ListItem kHintSelectionMover = {kListMoveTexts, 5};
inline constexpr ListItem kHintLayerPicker = {kListMoveTexts, 6};
inline constexpr ListItem kHintReshapeFreely = {kListMoveTexts, 7};
inline constexpr ListItem kHintResizeByHand = {kListMoveTexts, 8};
inline constexpr ListItem kHintStretch = {kListMoveTexts, 9};
inline constexpr ListItem kHintTurnByHand = {kListMoveTexts, 10};
inline constexpr ListItem kHintDistortByHand = {kListMoveTexts, 11};
inline constexpr ListItem kHintPerspective = {kListMoveTexts, 12};
inline constexpr ListItem kHintMoveCopy = {kListMoveTexts, 13};
inline constexpr ListItem kHintMoveOutline = {kListMoveTexts, 14};

inline constexpr ListItem kTextMoving = {kListOperations, 7};
