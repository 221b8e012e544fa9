/*
 * Writes the PostScript program that precedes an image's data. Choices fall in two places: this
 * code picks text by the image's colours and encoding, and that text branches again on the device,
 * by answers such as `band` and `level2`. The questions come first, then the procedures, then the
 * image's dictionary, because later text uses names that earlier text defined.
 */
#include "print/postscript/prologue.h"

#include "codes/print/postscript.h"
#include "document/image/image_document.h"
#include "foundation/resources/resources.h"
#include "print/postscript/device_setup.h"

namespace {

using Colors = PostScriptImage::Colors;

// A `deviceinfo` without `Colors` counts as grey, and `statusdict` is asked only if there is no
// `deviceinfo`. The `exec` serves an entry that is a procedure and leaves a plain number as it is.
constexpr std::string_view kAskForColor = R"(/hascolor
/deviceinfo where
{pop deviceinfo /Colors known
{deviceinfo /Colors get exec 1 gt}
{false} ifelse}
{/statusdict where
{pop statusdict /processcolors known
{statusdict /processcolors get exec 1 gt}
{false} ifelse}
{false} ifelse}
ifelse
def)";

// The names with an underscore are the device's own operators, whatever the surrounding page has made of
// them.
constexpr std::string_view kAskDevice = R"(40 dict begin
/_image systemdict /image get def
/_setgray systemdict /setgray get def
/_currentgray systemdict /currentgray get def
/_settransfer systemdict /settransfer get def
/_currenttransfer systemdict /currenttransfer get def
/blank 0 _currenttransfer exec
1 _currenttransfer exec eq def
/negative blank
{0 _currenttransfer exec 0.5 lt}
{0 _currenttransfer exec 1 _currenttransfer exec gt}
ifelse def
/inverted? negative def
/level2 systemdict /languagelevel known
{languagelevel 2 ge} {false} ifelse def)";

// `band` is 0 for colour, 1 to 4 for the plate of an ink, 5 for grey and 6 for the plate of some other ink.
constexpr std::string_view kAskForPlate = R"(/foureq {4 index eq 8 1 roll
4 index eq 8 1 roll
4 index eq 8 1 roll
4 index eq 8 1 roll
pop pop pop pop and and and} def
hascolor {/band 0 def} {/band 5 def} ifelse
/setcmykcolor where {pop
1 0 0 0 setcmykcolor _currentgray 1 exch sub
0 1 0 0 setcmykcolor _currentgray 1 exch sub
0 0 1 0 setcmykcolor _currentgray 1 exch sub
0 0 0 1 setcmykcolor _currentgray 1 exch sub
4 {4 copy} repeat
1 0 0 0 foureq {/band 1 store} if
0 1 0 0 foureq {/band 2 store} if
0 0 1 0 foureq {/band 3 store} if
0 0 0 1 foureq {/band 4 store} if
0 0 0 0 foureq {/band 6 store} if} if
blank {/band 6 store} if)";

// Paints nothing, but tells whoever makes plates that all four inks are used.
constexpr std::string_view kProcessColorMark = R"(gsave
newpath 0 0 moveto
0 1 lineto 1 1 lineto 1 0 lineto 0 0 lineto
clip newpath 1 setlinewidth
/setcmykcolor where {pop
1 1 1 1 setcmykcolor
100 100 moveto 101 101 lineto stroke
} if
grestore)";

// Level 1 has no JPEG: it paints a note on grey, and passes over the data.
constexpr std::string_view kBeforeJpegNote = R"(/beginimage level2
{/image load def}
{{pop .9 setgray 0 0 moveto 0 1 lineto
1 1 lineto 1 0 lineto fill 0 setgray
0 1 translate 1 cols div 1 rows div scale
/ratio {cols 400 div mul} def
/Helvetica findfont 15 ratio scalefont setfont
5 ratio -20 ratio moveto)";

// Reads the data line by line up to the one with the end mark `~>`, as the interpreter would
// otherwise run it as program. `readline` fails on a line that does not fit the 128 characters of
// `x`, so the data's lines must stay within that.
constexpr std::string_view kAfterJpegNote = R"(/x 128 string def
{currentfile x readline {} {pop exit} ifelse
(~>) search {pop pop pop exit} {pop} ifelse
} loop } def}
ifelse)";

// These take an image's dictionary on level 1 too.
constexpr std::string_view kColorImageProcs = R"(/image2 level2 {/image load def} {{begin
Width Height BitsPerComponent ImageMatrix
Decode length 2 eq
{/DataSource load image} if
Decode length 6 eq
{DataSource 0 get DataSource 1 get DataSource 2 get
true 3 colorimage} if
Decode length 8 eq
{DataSource 0 get DataSource 1 get
DataSource 2 get DataSource 3 get
true 4 colorimage} if
end} def} ifelse
/_image2 level2 {/_image load def} {{begin
Width Height BitsPerComponent ImageMatrix
/DataSource load _image end} def} ifelse)";

// Level 1 takes operands, not a dictionary. There `false` makes the 0 bits paint, as `/Decode [0
// 1]` does on level 2.
constexpr std::string_view kMaskImageProc = R"(/imagemask2 level2 {/imagemask load def} {{begin
Width Height false ImageMatrix
/DataSource load imagemask end} def} ifelse)";

// `load` pushes the source as a procedure; its bare name would run it and read a row too early.
constexpr std::string_view kGreyImageProc = R"(/image2 level2 {/image load def} {{begin
Width Height BitsPerComponent ImageMatrix
/DataSource load image end} def} ifelse)";

// `dummy` is replaced by its position, before the procedure runs.
constexpr std::string_view kDrawInks = R"(band 0 eq band 5 eq or
{image2} if
band 1 ge band 4 le and
{{1 exch sub dummy exec} dup 3 _currenttransfer put
_settransfer _image2} if
band 6 eq
{negative {{pop 0}} {{pop 1}} ifelse
_settransfer _image2} if)";

// A plate that gets nothing still has to run through the data, so it is drawn with a constant
// transfer function: 1 is white, or 0 where the device is inverted.
constexpr std::string_view kDrawColors = R"(band 0 eq band 4 eq or band 5 eq or
{image2}
{negative {{pop 0}} {{pop 1}} ifelse
_settransfer _image2} ifelse)";

constexpr std::string_view kDrawDuotone = R"(duotoneink -1 eq
{negative {{pop 0}} {{pop 1}} ifelse
_settransfer _image2}
{duotoneink 0 eq
{image2} {_image2} ifelse} ifelse)";

bool AsksForPlate(const PostScriptImage& image) {
  return image.GetColors() != Colors::kGrey;
}

void WriteQuestionsToDevice(TPostScriptOutput& output, const PostScriptImage& image) {
  if (AsksForPlate(image)) output.Lines(kAskForColor);
  // Defines `_currentgray`, `blank` and `level2`, which the text below runs at once.
  output.Lines(kAskDevice);
  if (!AsksForPlate(image)) return;
  // The plate shows when each pure ink is set and its grey read back. A cyan plate answers 1 0 0 0
  // and gets band 1; a composite device answers about 0.3 0.59 0.11 1, which matches no test, and
  // keeps band 0 or 5. A JPEG is one stream, from which no plane can be picked, so it is not asked
  // about plates.
  output.Lines(image.IsJpeg() ? "level2 {/band 0 def} {/band 5 def} ifelse" : kAskForPlate);
  // Only a program that makes plates defines it.
  if (image.GetColors() == Colors::kDuotone)
    output.Lines("/duotoneink where {pop} {/duotoneink 0 def} ifelse");
}

std::string_view DrawingOf(const PostScriptImage& image) {
  // The planes of CMYK hold amounts of ink, but a single plane is painted as grey. So `kDrawInks`
  // inverts it ahead of the device's own transfer: full ink, 1, becomes grey 0.
  if (image.IsColour()) return image.GetColors() == Colors::kCMYK ? kDrawInks : kDrawColors;
  if (image.GetColors() == Colors::kDuotone) return kDrawDuotone;
  return image.options.imageMask ? "imagemask2" : "image2";
}

// Planes count from 1 here.
std::string RowString(int plane) {
  return "picstr" + std::to_string(plane);
}

void WritePlainProcs(TPostScriptOutput& output, const PostScriptImage& image) {
  // Each plane has its own string, as a device holds a row of every colour at once; in a shared
  // one the next plane would overwrite the last.
  for (int plane = 1; plane <= image.CountPlanes(); ++plane) {
    output.Lines("/" + RowString(plane) + " " + std::to_string(image.RowBytes()) + " string def");
  }
  const std::string read =
      image.options.encoding == PostScriptEncoding::kHex ? "readhexstring" : "readstring";
  output.Lines("/readdata {currentfile exch " + read + " pop} def");
  output.Lines(AsksForPlate(image)       ? kColorImageProcs
               : image.options.imageMask ? kMaskImageProc
                                         : kGreyImageProc);
  output.Lines("/beginimage {");
  output.Lines(DrawingOf(image));
  output.Lines("} def");
}

void WriteJpegProc(TPostScriptOutput& output) {
  output.Lines(kBeforeJpegNote);
  output.Lines(PostScriptString(GetIndexedString(kTextJpegNeedsLevel2)) + " show");
  output.Lines(kAfterJpegNote);
}

std::string DecodeOf(const PostScriptImage& image) {
  if (image.GetColors() == Colors::kLab) return "/Decode [0 100 -128 127 -128 127] def";
  // Level 1 tells the kinds of image by the length of this array: 2 numbers are grey, 6 are three
  // colours and 8 are four.
  std::string ranges = "0 1";
  for (int component = 1; component < image.CountComponents(); ++component) ranges += " 0 1";
  return "/Decode [" + ranges + "] def";
}

// The grey row is read with the last colour, and dropped.
std::string SourceOfAllColors(const PostScriptImage& image) {
  std::string text = "/MultipleDataSources true def\n/DataSource [\n";
  for (int plane = 1; plane <= image.CountComponents(); ++plane) {
    // The file holds the rows of the planes in turn, so a grey row left unread would be taken for
    // the first colour of the next row. With three colours, the third source also reads `picstr4`
    // and pops it.
    const bool dropsNext = plane == image.CountComponents() && image.HasGreyRow();
    text += "{" + RowString(plane) + " readdata" +
            (dropsNext ? " " + RowString(plane + 1) + " readdata pop}\n" : "}\n");
  }
  return text + "] def";
}

// Reads every plane to keep its place in the file, but leaves just one string. For the second of
// four planes: `picstr1 readdata pop picstr2 readdata picstr3 readdata pop picstr4 readdata pop`.
std::string SourceOfOnePlane(const PostScriptImage& image, int kept) {
  std::string text = "/DataSource {\n";
  for (int plane = 1; plane <= image.CountPlanes(); ++plane) {
    text += RowString(plane) + (plane == kept ? " readdata\n" : " readdata pop\n");
  }
  return text + "} def";
}

// An ink's plate keeps the plane of that ink, any other the grey row.
void WriteSourceOfInks(TPostScriptOutput& output, const PostScriptImage& image) {
  output.Lines("band 0 eq\n{" + DecodeOf(image) + "}\n{/Decode [0 1] def} ifelse");
  output.Lines("band 0 eq {\n" + SourceOfAllColors(image) + "} if");
  for (int plane = 1; plane <= image.CountPlanes(); ++plane) {
    // With five planes, bands 1 to 4 take a plane each, and `ge` gives the fifth to both 5 and 6.
    const std::string comparison = plane == image.CountPlanes() ? " ge {\n" : " eq {\n";
    output.Lines("band " + std::to_string(plane) + comparison + SourceOfOnePlane(image, plane) + "} if");
  }
}

void WritePlainSource(TPostScriptOutput& output, const PostScriptImage& image) {
  if (!image.IsColour()) return output.Lines("/Decode [0 1] def\n/DataSource {picstr1 readdata} def");
  if (image.GetColors() == Colors::kCMYK) return WriteSourceOfInks(output, image);

  // Level 1 has no operator for Lab, so there it falls back to plane 1, the lightness, as grey.
  // Other colours fall back to their last plane.
  const bool isLab = image.GetColors() == Colors::kLab;
  output.Lines(isLab ? "band 0 eq level2 and" : "band 0 eq");
  output.Lines("{" + DecodeOf(image) + "\n" + SourceOfAllColors(image) + "}");
  output.Lines("{/Decode [0 1] def\n" + SourceOfOnePlane(image, isLab ? 1 : image.CountPlanes()) +
               "}\nifelse");
}

// Level 1 has no filters. Four components are stored transformed, which a device does not assume.
void WriteJpegSource(TPostScriptOutput& output, const PostScriptImage& image) {
  output.Lines(DecodeOf(image));
  output.Lines("level2 {\n/DataSource currentfile /ASCII85Decode filter");
  if (image.GetColors() == Colors::kCMYK) output.Lines("1 dict dup /ColorTransform 1 put");
  output.Lines("/DCTDecode filter def\n} if");
}

void WriteImageDictionary(TPostScriptOutput& output, const PostScriptImage& image) {
  // A level 1 dictionary cannot grow, so its 12 places must hold every entry defined here; at most
  // nine are used.
  output.Lines("12 dict begin\n/ImageType 1 def\n/Width cols def\n/Height rows def");
  // Turns the rows over: the top of the unit square, y = 1, goes to row 0 and its bottom to
  // `rows`, as the data starts with the top row.
  output.Lines("/ImageMatrix [cols 0 0 rows neg 0 rows] def");
  output.Lines("/BitsPerComponent " + std::to_string(image.document.Depth()) + " def");
  if (image.document.Properties().printSettings.interpolate) output.Lines("/Interpolate true def");
  image.IsJpeg() ? WriteJpegSource(output, image) : WritePlainSource(output, image);
  output.Lines("currentdict end");
}

}  // namespace

void WritePrologue(TPostScriptOutput& output, const PostScriptImage& image, SizeInPoints size) {
  WriteQuestionsToDevice(output, image);
  if (image.options.includeScreens && image.document.Mode() != ImageMode::kBitmap) {
    WriteScreenProcs(output, image);
  }
  // The matching `grestore`, and the `end` for the open dictionary, are left to the caller.
  output.Lines("gsave");
  if (image.options.includeTransfer) WriteTransfer(output, image);
  if (image.GetColors() == Colors::kCMYK) output.Lines(kProcessColorMark);

  const LongRect& bounds = image.document.GetBounds();
  output.Lines("/rows " + std::to_string(bounds.Height()) + " def");
  output.Lines("/cols " + std::to_string(bounds.Width()) + " def");
  // From here on the image fills the unit square, which `ImageMatrix` and the note for level 1
  // rely on.
  output.Lines(PostScriptReal(size.width) + " " + PostScriptReal(size.height) + " scale");
  WriteColourSpace(output, image);
  image.IsJpeg() ? WriteJpegProc(output) : WritePlainProcs(output, image);
  WriteImageDictionary(output, image);
}
