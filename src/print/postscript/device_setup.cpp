/*
 * Writes the PostScript that sets the halftone screens, the transfer function and the colour space
 * for an image. What depends on the document is decided here; what depends on the device or the
 * current `band` is left to conditions in the written program. Screens and transfer functions are
 * pushed on the operand stack first, and a procedure text then consumes them. Whoever changes the
 * number or order of these operands must change the procedures that pop them too.
 */
#include "print/postscript/device_setup.h"

#include <algorithm>
#include <vector>

#include "document/image/dot_range.h"
#include "document/image/image_document.h"
#include "foundation/settings/settings.h"
#include "foundation/streams/byte_writer.h"
#include "print/screens/threshold_cell.h"

namespace {

constexpr int kBlackInk = 3;

// The operands are frequency, angle, spot function and accuracy flag, which `maketype1` pops from
// last to first. The doubled braces make `ifelse` leave an inner procedure on the stack for `def`,
// so the level is tested once. Below level 2 the flag is used up by an `if`, and `setscreen` gets
// the other three.
constexpr std::string_view kOneScreenProcs = R"(/maketype1 {
5 dict begin
/HalftoneType 1 def
/AccurateScreens exch def
/SpotFunction exch def
/Angle exch def
/Frequency exch def
currentdict end} def
/setscreen2 level2
{{maketype1 sethalftone}}
{{{/statusdict where {pop
statusdict begin
/setaccuratescreens where {pop
true setaccuratescreens} if
end} if} if
setscreen}}
ifelse def)";

// Black is popped first, so the screens must be pushed as cyan, magenta, yellow, black. Below
// level 2 the rolls dig out the four accuracy flags and leave the twelve operands of
// `setcolorscreen`.
constexpr std::string_view kFourScreensProc = R"(/setcolorscreen2 level2
{{10 dict begin
/HalftoneType 5 def
maketype1 /Black exch def
maketype1 /Yellow exch def
maketype1 /Magenta exch def
maketype1 /Cyan exch def
/Red Cyan def
/Green Magenta def
/Blue Yellow def
/Gray Black def
/Default Black def
currentdict end sethalftone}}
{{pop 4 -1 roll pop 7 -1 roll pop 10 -1 roll pop
setcolorscreen}}
ifelse def)";

// Sixteen operands are waiting. For band 2, eight pops drop black and yellow, `setscreen2` takes
// magenta and four more pops clear cyan; the other cases also add up to sixteen.
constexpr std::string_view kScreenOfPlate = R"(band 1 eq {12 {pop} repeat setscreen2} if
band 2 eq {8 {pop} repeat setscreen2 4 {pop} repeat} if
band 3 eq {4 {pop} repeat setscreen2 8 {pop} repeat} if
band 4 ge {setscreen2 12 {pop} repeat} if)";

// `setcustomscreen` maps x and y from the range -1 to 1 to a column and a row of `customdata`:
// with a side of 8, 0 becomes 4. The text stops in the middle of `screenid`, the side of the
// current cell in dots, and needs the rounding and the `def` written after it.
constexpr std::string_view kPreparedCellProcs = R"(5 dict begin
/devicedpi 72 0 matrix defaultmatrix dtransform
dup mul exch dup mul add sqrt def
/setcustomscreen {devicedpi customsize div 0 {
1 add 2 div customsize mul cvi exch
1 add 2 div customsize mul cvi exch
customsize mul add
customdata exch get 256 div
negative not {neg} if} setscreen} def
/screenid devicedpi currentscreen pop pop div)";

// The dummies are replaced by their positions, before the procedures run.
constexpr std::string_view kJoinFourTransfers = R"(dup dup dup
band 0 eq
{systemdict /currentcolortransfer get exec
{dummy1 exec dummy2 exec}
dup 0 11 -1 roll put dup 2 7 -1 roll put
{dummy1 exec dummy2 exec}
dup 0 10 -1 roll put dup 2 7 -1 roll put
{dummy1 exec dummy2 exec}
dup 0 9 -1 roll put dup 2 7 -1 roll put
{dummy1 exec dummy2 exec}
dup 0 8 -1 roll put dup 2 7 -1 roll put
systemdict /setcolortransfer get exec}
{{dummy1 exec dummy2 exec}
dup 0 4 -1 roll put dup 2 _currenttransfer put
_settransfer pop pop pop}
ifelse)";

// The document's function goes into slot 0 and the current one into slot 2, so a value passes
// through the document's first.
constexpr std::string_view kJoinOneTransfer = R"({dummy1 exec dummy2 exec}
dup 0 4 -1 roll put dup 2 _currenttransfer put
_settransfer)";

// L, a and b become (L + 16) / 116, a / 500 and b / 200, are then mixed, and are cubed from 6/29
// upwards. L 100 without colour gives the white point; L 0 gives 16/116 = 4/29, which the straight
// part turns into 0.
constexpr std::string_view kLabSpace = R"([/CIEBasedABC 5 dict begin
/RangeABC [0 100 -128 127 -128 127] def
/DecodeABC [{16 add 116 div} bind
{500 div} bind {200 div} bind] def
/MatrixABC [1 1 1 1 0 0 0 0 -1] def
/DecodeLMN [
{dup 6 29 div ge {dup dup mul mul}
{4 29 div sub 108 841 div mul}
ifelse 0.9505 mul} bind
{dup 6 29 div ge {dup dup mul mul}
{4 29 div sub 108 841 div mul}
ifelse} bind
{dup 6 29 div ge {dup dup mul mul}
{4 29 div sub 108 841 div mul}
ifelse 1.0890 mul} bind
] def
/WhitePoint [0.9505 1 1.0890] def
currentdict end])";

// The primaries and the white of sRGB.
constexpr std::string_view kMonitorSpace = R"([/CIEBasedABC 3 dict begin
/DecodeLMN [{2.2 exp} bind dup dup] def
/MatrixLMN [
0.4124 0.2126 0.0193
0.3576 0.7152 0.1192
0.1805 0.0722 0.9505
] def
/WhitePoint [0.9505 1 1.089] def
currentdict end])";

// The four operands of `setscreen2`.
void WriteScreen(TPostScriptOutput& output, const HalftoneScreen& screen, ScreenFlags flags) {
  std::vector<uint8_t> text;
  TByteWriter writer(text);
  screen.WriteSpotFunction(writer);
  output.Lines(std::string(text.begin(), text.end()) + (flags.accurate ? "true" : "false"));
}

// They give more shades than the spot function, on a device whose cell has one of their sizes.
void WritePreparedCells(TPostScriptOutput& output, const HalftoneScreen& screen) {
  constexpr size_t kLargestSide = 28;
  const bool isDiagonal = screen.angle % IntToFixed(90) != 0;
  const Fixed factor = isDiagonal ? DivideFixed(141, 100) : kFixedOne;
  const auto [first, last] = isDiagonal ? std::pair{2, 8} : std::pair{3, 15};

  output.Lines(kPreparedCellProcs);
  if (isDiagonal) output.Lines("2 sqrt div");
  output.Lines("0.5 add cvi def\n/customdata 28 28 mul string def");
  // At 600 dots per inch and 75 straight lines, `screenid` is 8 and picks the cell numbered 8. The
  // others are read all the same, to get past their data.
  for (int number = first; number <= last; ++number) {
    ThresholdCell cell = BuildThresholdCell(screen, number * factor);
    // `readhexstring` reads on until its string of 28 by 28 bytes is full, so a shorter cell would
    // swallow the program text after it.
    cell.thresholds.resize(kLargestSide * kLargestSide);
    output.Lines("/customsize " + std::to_string(cell.side) + " def\ncurrentfile customdata readhexstring");
    output.Hex(cell.thresholds);
    output.Lines("pop pop\n" + std::to_string(number) + " screenid eq {setcustomscreen} if");
  }
  output.Lines("end");
}

void WriteColorScreens(TPostScriptOutput& output, const HalftoneScreenSet& set, ChannelCode channel) {
  output.Lines(kFourScreensProc);
  for (const HalftoneScreen& screen : set.screens) WriteScreen(output, screen, set.flags);
  output.Lines("band 0 eq {setcolorscreen2} if");
  output.Lines(channel == kCMYKComposite ? kScreenOfPlate : "band 0 ne {setscreen2 12 {pop} repeat} if");
}

void WriteDuotoneScreens(TPostScriptOutput& output, const HalftoneScreenSet& set, int inkCount) {
  for (int ink = 0; ink < std::min<int>(inkCount, std::ssize(set.screens)); ++ink) {
    output.Lines("duotoneink " + std::to_string(ink + 1) + " eq {");
    WriteScreen(output, set.screens[ink], set.flags);
    output.Lines("setscreen2} if");
  }
}

// Of a grey image or a single channel; of the others, the flags count.
SingleScreenSet ScreenOf(const PostScriptImage& image) {
  const PrintSettings& settings = image.document.Properties().printSettings;
  const HalftoneScreenSet& colors = settings.colorScreens;
  switch (image.document.Mode()) {
    case ImageMode::kIndexed:
    case ImageMode::kRGB:
    case ImageMode::kLab: return {colors.flags, colors.screens[kBlackInk]};
    case ImageMode::kCMYK: return {colors.flags, colors.screens[std::clamp(image.channel, 0, kBlackInk)]};
    case ImageMode::kDuotone: return {settings.duotoneScreens.flags, settings.duotoneScreens.screens.front()};
    default: return settings.grayScreen;
  }
}

void WriteRGBSpace(TPostScriptOutput& output) {
  output.Lines(GetAppSettingInt("DisableRGBTags", 0) != 0 ? "/DeviceRGB" : kMonitorSpace);
}

}  // namespace

void WriteScreenProcs(TPostScriptOutput& output, const PostScriptImage& image) {
  const ImageProperties& properties = image.document.Properties();
  const auto [flags, screen] = ScreenOf(image);
  if (flags.printerDefault) return;

  output.Lines(kOneScreenProcs);
  if (image.IsColour())
    return WriteColorScreens(output, properties.printSettings.colorScreens, image.channel);
  if (image.GetColors() == PostScriptImage::Colors::kDuotone) {
    return WriteDuotoneScreens(output, properties.printSettings.duotoneScreens, properties.duotoneInkCount);
  }
  WriteScreen(output, screen, flags);
  output.Lines("setscreen2");
  // The cells must follow `setscreen2`, because `screenid` is derived from the screen now in
  // force. They are built for straight and diagonal angles.
  if (screen.angle % IntToFixed(45) == 0 && screen.shape != DotShape::kCustom && !flags.accurate &&
      image.document.Mode() != ImageMode::kCMYK) {
    WritePreparedCells(output, screen);
  }
}

void WriteTransfer(TPostScriptOutput& output, const PostScriptImage& image) {
  const DotRange range = DotRangeOf(image.document);
  // A range without width would divide by zero, and a reversed one would turn the image negative.
  if (range == DotRange() || range.white <= range.black || image.channel > kBlackInk) return;
  // Black 51 and white 204 give (x - 0.2) / 0.6: 0.35 becomes 0.25, and what lies below 0.2 is
  // pinned to 0.
  output.Lines("{" + std::to_string(range.black) + " 255 div sub " +
               std::to_string(range.white - range.black) + " 255 div div");
  output.Lines("dup 0 lt {pop 0} if\ndup 1 gt {pop 1} if\n} bind");
  output.Lines(image.IsColour() ? kJoinFourTransfers : kJoinOneTransfer);
}

void WriteColourSpace(TPostScriptOutput& output, const PostScriptImage& image) {
  using enum PostScriptImage::Colors;
  // A mask is painted in the current colour and needs no colour space.
  if (image.options.imageMask) return output.Lines("0 setgray");

  // JPEG data hold all components in one stream, whereas a plain plane may be drawn by itself as
  // grey.
  const bool mayBeGrey = image.IsColour() && !image.IsJpeg();
  output.Lines("level2 {");
  switch (image.GetColors()) {
    case kRGB:
    case kLab:
      if (mayBeGrey) output.Lines("band 0 eq {");
      image.GetColors() == kLab ? output.Lines(kLabSpace) : WriteRGBSpace(output);
      if (mayBeGrey) output.Lines("} {/DeviceGray} ifelse");
      break;
    case kCMYK:
      output.Lines(mayBeGrey ? "band 0 eq {/DeviceCMYK} {/DeviceGray} ifelse" : "/DeviceCMYK");
      break;
    case kGrey:
    case kDuotone: output.Lines("/DeviceGray"); break;
  }
  output.Lines("setcolorspace} if");
}
