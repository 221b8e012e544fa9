// Opens a photo and saves it as the editor would, without a window: for tests, and for a look at a file that
// gives trouble. The name of the target chooses the format, which keeps the options of the source if it is
// the same one, and else has its default options.

#include <cstdio>
#include <cstdlib>
#include <optional>
#include <span>

#include "commands/convert/mode_change.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "formats/formats.h"
#include "formats/jpeg/jpeg_format.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"
#include "framework/features/features.h"
#include "platform/font.h"
#include "text/items/text_records.h"

namespace {

constexpr int kExitUsage = 2;

void Convert(std::span<char*> arguments) {
  const std::filesystem::path source = arguments[0];
  const std::filesystem::path target = arguments[1];
  const Features features;
  const PathResourceHook words;
  TImageDocument document(CheckAndDetectFile(source).CloneFormat());
  document.ReadDocument(source);
  ConvertHSLOrHSBToRGB(document);
  std::optional<platform::FontsWithoutDisplay> fonts;
  if (HasTextItems(document)) fonts.emplace();

  const TFileFormat* named = FileFormatForName(target);
  if (!named) RaiseFailure(kErrUnknownFormat, {}, ReduceToFileName(target));
  const bool isSameFormat = named->GetFormatId() == document.FileFormat()->GetFormatId();
  std::unique_ptr<TFileFormat> format = (isSameFormat ? document.FileFormat() : named)->CloneFormat();

  if (auto* jpeg = dynamic_cast<TJPEGFileFormat*>(format.get()); jpeg && arguments.size() > 2) {
    JPEGOptions options = jpeg->Options();
    options.quality = static_cast<int>(ParseLong(arguments[2]));
    jpeg->SetOptions(options);
  }
  // As a copy, which may do without layers and extra channels.
  document.GetFileHandler().SaveTo(target, std::move(format), SaveKind::kCopy);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3 && argc != 4) {
    std::fputs("usage: convert_photo SOURCE TARGET [JPEG quality, -2 to 8]\n", stderr);
    return kExitUsage;
  }
  const bool converted = ReportFailures([&] {
    RegisterFileFormats();
    Convert({argv + 1, argv + argc});
  });
  return converted ? EXIT_SUCCESS : EXIT_FAILURE;
}
