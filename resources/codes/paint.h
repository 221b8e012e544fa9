/*
 * All numbers for the painting tools: commands that pick a tool, commands for the finished
 * strokes, option views, menus, cursors, icons and texts. The tools come in one order in most
 * groups: brush, pencil, airbrush, eraser, line, stamp, smudge, blur, sharpen, dodge, burn,
 * sponge. Icons and tool texts are numbered by that order, while strokes, cursors and operation
 * texts are not. A new tool therefore needs an entry in several groups, and only some of its
 * numbers can be worked out from its place.
 */
#pragma once

#include "codes/foundation.h"

/* Only five tools have a command of this kind. The pencil, airbrush and others have strokes, icons
   and texts but no tool command here, so a tool cannot be assumed to have one. */
inline constexpr CommandNumber kCmdBrushTool = 10046;
inline constexpr CommandNumber kCmdLineTool = 10048;
inline constexpr CommandNumber kCmdSmudgeTool = 10049;
inline constexpr CommandNumber kCmdEraserTool = 10050;
inline constexpr CommandNumber kCmdStampTool = 11000;

/* Strokes are commands in their own right, with numbers unlike those of the tools: the brush tool
   is 10046 and its stroke 5010. The list follows the tools and not the values, so pencil, 5009,
   comes after brush. */
inline constexpr CommandNumber kCmdBrushStroke = 5010;
inline constexpr CommandNumber kCmdPencilStroke = 5009;
inline constexpr CommandNumber kCmdAirbrushStroke = 5011;
inline constexpr CommandNumber kCmdEraserStroke = 5021;
inline constexpr CommandNumber kCmdDrawLine = 5031;
inline constexpr CommandNumber kCmdStampStroke = 5017;
inline constexpr CommandNumber kCmdSmudgeStroke = 5014;
inline constexpr CommandNumber kCmdBlurStroke = 5012;
inline constexpr CommandNumber kCmdSharpenStroke = 5013;
inline constexpr CommandNumber kCmdDodgeStroke = 5015;
inline constexpr CommandNumber kCmdBurnStroke = 5016;
/* Outside the run of the other strokes, and between two channel commands, 5051 and 5060 in
   channels.h. A range test over 5009 to 5022 would miss it, and the line at 5031 too. */
inline constexpr CommandNumber kCmdSpongeStroke = 5052;
/* Erasing back to the saved state is a stroke of its own, with its own cursor and operation text,
   though it has no icon of its own. */
inline constexpr CommandNumber kCmdEraseToSavedStroke = 5022;

/* 28700 is used in this header by an event, a view, a menu, an icon and a text list, and its
   negative by a failure code. That works because each kind is looked up separately. */
inline constexpr EventNumber kEventBrushChosen = 28700;
inline constexpr FailureCode kErrNothingToCopyFrom = -28700;

inline constexpr ViewNumber kViewBrushesPanel = 1330;
inline constexpr ViewNumber kViewBrushOptions = 1350;
inline constexpr ViewNumber kViewPencilOptions = 1370;
inline constexpr ViewNumber kViewStampOptions = 1380;
inline constexpr ViewNumber kViewSmudgeOptions = 1390;
/* Blur and sharpen have no view of their own here, nor do dodge and burn; the focus and toning
   views go with the menus of focus and toning tools below. Sponge has a separate view, 28700. */
inline constexpr ViewNumber kViewFocusOptions = 1400;
inline constexpr ViewNumber kViewToningOptions = 1410;
inline constexpr ViewNumber kViewLineOptions = 2220;
/* The arrowheads have a view apart from the line options, numbered directly after it. */
inline constexpr ViewNumber kViewArrowheads = 2221;
inline constexpr ViewNumber kViewEraserOptions = 2680;
inline constexpr ViewNumber kViewSpongeOptions = 28700;

/* The menus run from 28700 to 28704 and are numbered independently of the icons, which use the
   same values for tools. */
inline constexpr MenuNumber kMenuFadeTargets = 28700;
inline constexpr MenuNumber kMenuEraserModes = 28701;
inline constexpr MenuNumber kMenuFocusTools = 28702;
inline constexpr MenuNumber kMenuToningTools = 28703;
inline constexpr MenuNumber kMenuStampKinds = 28704;

/* Listed in tool order, but the values follow no formula: brush is 1012, pencil 1011 and airbrush
   1013. Look a cursor up by tool and do not compute it. */
inline constexpr CursorNumber kCursorBrush = 1012;
inline constexpr CursorNumber kCursorPencil = 1011;
inline constexpr CursorNumber kCursorAirbrush = 1013;
inline constexpr CursorNumber kCursorEraser = 1046;
inline constexpr CursorNumber kCursorLine = 1019;
inline constexpr CursorNumber kCursorStamp = 1020;
inline constexpr CursorNumber kCursorSmudge = 1016;
inline constexpr CursorNumber kCursorBlur = 1014;
inline constexpr CursorNumber kCursorSharpen = 1015;
inline constexpr CursorNumber kCursorDodge = 1034;
inline constexpr CursorNumber kCursorBurn = 1035;
inline constexpr CursorNumber kCursorSponge = 1042;
/* The eraser has a second cursor for erasing to the saved state, and the block cursor below has
   one too. In both cases the saved form is one above the plain one: 1046 and 1047, 1009 and 1010. */
inline constexpr CursorNumber kCursorEraserToSaved = 1047;
inline constexpr CursorNumber kCursorBlock = 1009;
inline constexpr CursorNumber kCursorBlockToSaved = 1010;

inline constexpr PictureNumber kPictureSourceMarker = 22001;
/* Icons are consecutive in tool order, so the tool at place p, counted from 0, has icon 28700 + p.
   Dodge is at place 9 and has 28709. Putting a tool in the middle would shift every later icon. */
inline constexpr IconNumber kIconBrushTool = 28700;
inline constexpr IconNumber kIconPencilTool = 28701;
inline constexpr IconNumber kIconAirbrushTool = 28702;
inline constexpr IconNumber kIconEraserTool = 28703;
inline constexpr IconNumber kIconLineTool = 28704;
inline constexpr IconNumber kIconStampTool = 28705;
inline constexpr IconNumber kIconSmudgeTool = 28706;
inline constexpr IconNumber kIconBlurTool = 28707;
inline constexpr IconNumber kIconSharpenTool = 28708;
inline constexpr IconNumber kIconDodgeTool = 28709;
inline constexpr IconNumber kIconBurnTool = 28710;
inline constexpr IconNumber kIconSpongeTool = 28711;

inline constexpr ListItem kTextPainting = {kListOperations, 15};
inline constexpr ListItem kTextDrawing = {kListOperations, 14};
inline constexpr ListItem kTextSpraying = {kListOperations, 16};
inline constexpr ListItem kTextErasing = {kListOperations, 27};
inline constexpr ListItem kTextDrawingLine = {kListOperations, 70};
inline constexpr ListItem kTextStamping = {kListOperations, 22};
inline constexpr ListItem kTextSmudging = {kListOperations, 21};
inline constexpr ListItem kTextBlurring = {kListOperations, 17};
inline constexpr ListItem kTextSharpening = {kListOperations, 18};
inline constexpr ListItem kTextLightening = {kListOperations, 19};
inline constexpr ListItem kTextDarkening = {kListOperations, 20};
inline constexpr ListItem kTextSponging = {kListOperations, 88};
/* Goes with kCmdEraseToSavedStroke, the last of the strokes, just as this is the last of the
   operation texts. */
inline constexpr ListItem kTextRestoring = {kListOperations, 28};

inline constexpr ListNumber kListPaint = 28700;
/* Each tool has a name and then a hint. For place p in tool order, counted from 0, the name is at
   2p + 1 and the hint at 2p + 2. Dodge, at place 9, has 19 and 20. */
inline constexpr ListItem kTextBrushTool = {kListPaint, 1};
inline constexpr ListItem kTextBrushHint = {kListPaint, 2};
inline constexpr ListItem kTextPencilTool = {kListPaint, 3};
inline constexpr ListItem kTextPencilHint = {kListPaint, 4};
inline constexpr ListItem kTextAirbrushTool = {kListPaint, 5};
inline constexpr ListItem kTextAirbrushHint = {kListPaint, 6};
inline constexpr ListItem kTextEraserTool = {kListPaint, 7};
inline constexpr ListItem kTextEraserHint = {kListPaint, 8};
inline constexpr ListItem kTextLineTool = {kListPaint, 9};
inline constexpr ListItem kTextLineHint = {kListPaint, 10};
inline constexpr ListItem kTextStampTool = {kListPaint, 11};
inline constexpr ListItem kTextStampHint = {kListPaint, 12};
inline constexpr ListItem kTextSmudgeTool = {kListPaint, 13};
inline constexpr ListItem kTextSmudgeHint = {kListPaint, 14};
inline constexpr ListItem kTextBlurTool = {kListPaint, 15};
inline constexpr ListItem kTextBlurHint = {kListPaint, 16};
inline constexpr ListItem kTextSharpenTool = {kListPaint, 17};
inline constexpr ListItem kTextSharpenHint = {kListPaint, 18};
inline constexpr ListItem kTextDodgeTool = {kListPaint, 19};
inline constexpr ListItem kTextDodgeHint = {kListPaint, 20};
inline constexpr ListItem kTextBurnTool = {kListPaint, 21};
inline constexpr ListItem kTextBurnHint = {kListPaint, 22};
inline constexpr ListItem kTextSpongeTool = {kListPaint, 23};
inline constexpr ListItem kTextSpongeHint = {kListPaint, 24};
/* The pairs of name and hint end at 24. From here on the texts stand alone, and the formula above
   does not hold. */
inline constexpr ListItem kTextEraseWholePhoto = {kListPaint, 25};
inline constexpr ListItem kTextEraseWholeLayer = {kListPaint, 26};
inline constexpr ListItem kTextEraseWholeChannel = {kListPaint, 27};
/* The plural is a text of its own, so one channel and several need different items, 27 and 28. */
inline constexpr ListItem kTextEraseWholeChannels = {kListPaint, 28};
/* Another hint for the stamp, far from its usual one at 12, so the formula for hints does not
   reach it. */
inline constexpr ListItem kTextSavedStampHint = {kListPaint, 29};
inline constexpr ListItem kTextHardBrush = {kListPaint, 30};
inline constexpr ListItem kTextSoftBrush = {kListPaint, 31};
inline constexpr ListItem kTextPaintColorPrompt = {kListPaint, 32};
/* Strokes and lines have separate hints for drawing straight, at 33 and 34. They are the highest
   positions named in this list, so a new text can follow at 35. */
inline constexpr ListItem kTextStraightStrokeHint = {kListPaint, 33};
inline constexpr ListItem kTextStraightLineHint = {kListPaint, 34};
