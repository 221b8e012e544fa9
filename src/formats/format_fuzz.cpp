// The target of scripts/fuzz for any format of the list; FUZZ_EXTENSION says which. A file may be refused,
// but not with a program error. One that opens must be saved and opened again without any failure.

#include <tbb/global_control.h>
#include <zlib.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "formats/artwork/rasterize.h"
#include "formats/formats.h"
#include "formats/png/chunks.h"
#include "formats/png/png_codec.h"
#include "foundation/files/disk_file.h"
#include "foundation/services.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "platform/font.h"
#include "projects/templates/project_files.h"
#include "projects/templates/template_data.h"
#include "text/items/text_records.h"

namespace {

constexpr LongPoint kPreviewSize = {40, 40};
constexpr int64_t kLargestSavedArea = 100'000;  // larger ones would only take time
constexpr size_t kPNGRowBytes = 1 << 16;

const TFileFormat* fuzzedFormat = nullptr;

TDiskFile NewFile() {
  return TDiskFile::NewScratchFile(std::filesystem::temp_directory_path());
}

[[noreturn]] void ReportFinding(const char* step, const Failure& failure) {
  std::fprintf(stderr, "%s ended with failure %d\n", step, failure.code);
  std::abort();
}

void SaveAndOpenAgain(TImageDocument& document, TFileFormat& format) {
  const LongRect& bounds = document.GetBounds();
  if (int64_t{bounds.Width()} * bounds.Height() > kLargestSavedArea) return;
  if (!format.CanSaveDocument(document, SaveKind::kSave)) return;
  TDiskFile file = NewFile();
  format.WriteDocument(document, file);
  TImageDocument again;
  format.ReadDocument(again, file);
  CopyWithWordsAsPixels(again);
  for (const LayerEntry& entry : again.ImageData()->Layers()) {
    // As printing does, which makes do with the pixels after a failure.
    const auto& data = entry.layer->projectData;
    if (data && !Protect([&] { data->Recording(); }))
      RasterizeArtwork(data->Recording(), bounds, bounds, ImageMode::kRGB, Progress::kSilent);
  }
}

void TryFile(std::span<const uint8_t> bytes) {
  TDiskFile file = NewFile();
  file.WriteData(0, bytes);
  DetectFileFormat(file);
  fuzzedFormat->ReadDocumentPreview(file, kPreviewSize);
  const auto behind = Protect([&] { fuzzedFormat->HoldsMoreThanPhoto(file); });
  if (behind && behind->code == kErrProgramError) ReportFinding("Looking behind the photo", *behind);

  const std::unique_ptr<TFileFormat> format = fuzzedFormat->CloneFormat();
  TImageDocument document;
  if (const auto failure = Protect([&] { format->ReadDocument(document, file); })) {
    if (failure->code == kErrProgramError) ReportFinding("Opening", *failure);
  } else if (const auto later = Protect([&] { SaveAndOpenAgain(document, *format); })) {
    ReportFinding("Saving and opening again", *later);
  }
}

// Whatever can be unpacked, or else the bytes themselves; then zeros, which are sound rows of any width.
std::vector<uint8_t> AsPackedRows(std::span<const uint8_t> data) {
  std::vector<uint8_t> rows(kPNGRowBytes);
  uLongf size = rows.size();
  uncompress(rows.data(), &size, data.data(), data.size());
  if (size == 0) std::copy_n(data.begin(), std::min(data.size(), rows.size()), rows.begin());
  std::vector<uint8_t> packed(size = compressBound(rows.size()));
  compress2(packed.data(), &size, rows.data(), rows.size(), Z_NO_COMPRESSION);
  packed.resize(size);
  return packed;
}

// Hardly a changed PNG would get past its checksums to the code that handles pixels.
std::vector<uint8_t> WithSoundChunks(TByteReader& reader) {
  constexpr int kLengthAndTypeSize = 8;
  constexpr int64_t kChecksumSize = 4;
  std::vector<uint8_t> mended;
  TByteWriter writer(mended);
  writer.WriteBytes(reader.ReadBytes(std::ssize(png::kSignature)));
  while (reader.Remaining() >= kLengthAndTypeSize) {
    const int64_t length = reader.ReadUnsignedLong();
    const FourCharCode type = reader.ReadCode();
    const std::vector<uint8_t> data = reader.ReadBytes(std::min(length, reader.Remaining()));
    reader.Skip(std::min(kChecksumSize, reader.Remaining()));
    png::WriteChunk(writer, type, type == "IDAT"_code ? AsPackedRows(data) : data);
  }
  return mended;
}

}  // namespace

// It links its tables by offsets, which the search for leaks cannot follow.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig";
}

extern "C" int LLVMFuzzerInitialize(int* /*argc*/, char*** /*argv*/) {
  // Coverage must depend on the input alone.
  static const tbb::global_control oneCore(tbb::global_control::max_allowed_parallelism, 1);
  GetServices().showAlert = [](const AlertRequest&) { return kFirstButton; };
  RegisterFileFormats();
  // They last to the end of the process, which the fuzzer may bring about anywhere.
  [[maybe_unused]] static const auto* fonts = new platform::FontsWithoutDisplay;
  static const Features features;
  static const PathResourceHook words;
  static const ProjectFileHooks projects;
  if (const char* extension = std::getenv("FUZZ_EXTENSION")) {
    fuzzedFormat = FileFormatForExtension(ExtensionCode(extension));
  }
  if (fuzzedFormat) return 0;
  std::fputs("FUZZ_EXTENSION must be the extension of a format.\n", stderr);
  std::exit(EXIT_FAILURE);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  TryFile({data, size});
  if (TByteReader reader({data, size}); StartsAsPNG(reader)) TryFile(WithSoundChunks(reader));
  return 0;
}
