/*
 * Gives the numbers by which code names the commands, option views, menus, cursors, icons and
 * texts of the selection tools. They are compile-time constants only, inline so that all files
 * that include them share one definition. The texts come from two lists: one from kListOperations,
 * and the rest from the list that is numbered here.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdGrow = 1033;
inline constexpr CommandNumber kCmdSimilar = 1034;
inline constexpr CommandNumber kCmdMarquee = 5018;
inline constexpr CommandNumber kCmdLasso = 5019;
inline constexpr CommandNumber kCmdWand = 5020;
/* Not next to the three before it: a range test from 5018 to 5020 would miss this one. */
inline constexpr CommandNumber kCmdPolygonLasso = 5088;
inline constexpr CommandNumber kCmdSelectFreehand = 10152;
inline constexpr CommandNumber kCmdSelectDotToDot = 10153;
inline constexpr CommandNumber kCmdSelectOval = 10154;
inline constexpr CommandNumber kCmdSelectCircle = 10155;
inline constexpr CommandNumber kCmdSelectRectangle = 10156;
inline constexpr CommandNumber kCmdSelectSquare = 10157;
inline constexpr CommandNumber kCmdSelectByColor = 10158;
/* The numbers jump here, so the selecting commands form two runs, 10152 to 10158 and 10183 to
   10185. */
inline constexpr CommandNumber kCmdSelectWithPointer = 10183;
inline constexpr CommandNumber kCmdSelectWithPolygon = 10184;
inline constexpr CommandNumber kCmdSelectAlongEdges = 10185;

inline constexpr ViewNumber kViewMarqueeOptions = 1420;
inline constexpr ViewNumber kViewLassoOptions = 1440;
inline constexpr ViewNumber kViewWandOptions = 1450;

inline constexpr MenuNumber kMenuMarqueeShapes = 28300;
inline constexpr MenuNumber kMenuMarqueeStyles = 28301;

inline constexpr CursorNumber kCursorMarquee = 1000;
inline constexpr CursorNumber kCursorLasso = 1002;
inline constexpr CursorNumber kCursorWand = 1003;
inline constexpr CursorNumber kCursorPolygon = 1480;
inline constexpr CursorNumber kCursorCloseOutline = 1484;

inline constexpr IconNumber kIconRectangleTool = 28300;
inline constexpr IconNumber kIconOvalTool = 28301;
inline constexpr IconNumber kIconLassoTool = 28302;
inline constexpr IconNumber kIconPolygonTool = 28303;
inline constexpr IconNumber kIconWandTool = 28304;

/* Other tools' headers take places in this list too, such as 71, 94 and 95, so a new place must be
   checked against theirs. */
inline constexpr ListItem kTextSelectingByColor = {kListOperations, 101};

inline constexpr ListNumber kListSelectionTools = 28300;
/* Places count from 1. A tool's hint follows its name, as 6 and 7 do for the polygon, but the
   extra hint at 5 breaks the pairing of odd names with even hints, so a place cannot be worked out
   from the tool's rank. */
inline constexpr ListItem kTextMarqueeTool = {kListSelectionTools, 1};
inline constexpr ListItem kTextMarqueeHint = {kListSelectionTools, 2};
inline constexpr ListItem kTextLassoTool = {kListSelectionTools, 3};
inline constexpr ListItem kTextLassoHint = {kListSelectionTools, 4};
inline constexpr ListItem kTextDotToDotHint = {kListSelectionTools, 5};
inline constexpr ListItem kTextPolygonTool = {kListSelectionTools, 6};
inline constexpr ListItem kTextPolygonHint = {kListSelectionTools, 7};
inline constexpr ListItem kTextWandTool = {kListSelectionTools, 8};
inline constexpr ListItem kTextWandHint = {kListSelectionTools, 9};
inline constexpr ListItem kTextAddingHint = {kListSelectionTools, 10};
inline constexpr ListItem kTextTakingAwayHint = {kListSelectionTools, 11};
inline constexpr ListItem kTextOverlapHint = {kListSelectionTools, 12};
