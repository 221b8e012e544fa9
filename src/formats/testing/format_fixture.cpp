/*
 * Makes test pictures, passes them through the editor's formats and compares the outcome with what
 * GraphicsMagick decodes, all inside the fixture's folder. HoldsPixelsOf lets `gm` turn a file
 * into raw RGBA and compares it byte by byte with InterleavedPixelsOf, which lays out the
 * document's merged channels in the same order. ExpectDamageIsSurvived sends spoilt copies through
 * FailureOfOpening. The random generators here keep their default seed, so a failure can be
 * repeated.
 */
#include "formats/testing/format_fixture.h"

#include <random>
#include <stdexcept>

#include "document/formats/format_list.h"
#include "document/testing/test_documents.h"
#include "formats/formats.h"
#include "formats/testing/photo_files.h"
#include "foundation/testing/recorded_alerts.h"
#include "pixels/flat_buffer.h"
#include "testing/expect_failure.h"

namespace {

constexpr int kAlphaSample = 3;

// Red, green, blue and alpha, of two bytes each in a 16-bit document.
std::vector<uint8_t> InterleavedPixelsOf(const TImageDocument& document) {
  const LongRect& bounds = document.GetBounds();
  const int sampleBytes = document.Depth() == 16 ? 2 : 1;
  // Filled with 255, so a document without transparency counts as opaque.
  std::vector<uint8_t> pixels(bounds.Height() * bounds.Width() * 4 * sampleBytes, 255);
  const Plane plane{pixels.data(), bounds.Width() * 4 * sampleBytes, 4 * sampleBytes};
  const ChannelSet channels = document.GetMergedChannels();
  const IndexedColorTable& table = document.Properties().colorTable;
  for (int color = 0; const MapTable* values : {&table.red, &table.green, &table.blue}) {
    // A grey or indexed document has one channel, and 0, 1 and 2 % 1 all choose it; RGB gets 0, 1
    // and 2. The clone keeps the table from changing the document's own pixels, which the next
    // colour needs unmapped.
    const PixelBufferRef channel = channels[color % document.CountColorChannels()]->Clone();
    if (document.Mode() == ImageMode::kIndexed) channel->MapThroughTable(*values);
    LoadPlaneFromPixelBuffer(*channel, bounds, plane.Shifted(color++ * sampleBytes));
  }
  if (const PixelBufferRef transparency = channels[kTransparencySlot])
    LoadPlaneFromPixelBuffer(*transparency, bounds, plane.Shifted(kAlphaSample));
  return pixels;
}

}  // namespace

FormatFixture::FormatFixture() {
  RegisterFileFormats();
}

std::string FormatFixture::Shell(const std::string& command) const {
  // The parentheses hold the command together: a `;` or `||` inside it cannot run anything outside
  // the folder if `cd` fails.
  const ToolResult result =
      RunTool("cd " + Quoted(folder.Path()) + " && export OMP_NUM_THREADS=1 && (" + command + ")");
  if (result.exitCode != 0) throw std::runtime_error(command + ": " + result.output);
  return result.output;
}

void FormatFixture::PutSource(LongPoint size, int depth) const {
  const std::string header = "P7\nWIDTH " + std::to_string(size.h) + "\nHEIGHT " + std::to_string(size.v) +
                             "\nDEPTH 4\nMAXVAL " + std::to_string((1 << depth) - 1) +
                             "\nTUPLTYPE RGB_ALPHA\nENDHDR\n";
  std::vector<uint8_t> bytes(header.begin(), header.end());
  std::mt19937 random;
  // Few colours, which are quickly made into a table, in runs of any length.
  constexpr int kColors = 300;
  std::vector<uint8_t> colors(kColors * 4 * depth / 8);
  std::ranges::generate(colors, std::ref(random));
  std::span<const uint8_t> pixel;
  for (int i = 0; i < size.v * size.h; ++i) {
    // Two times out of three a new colour is drawn, else the last one repeats. The last 200 of
    // every 1000 pixels always repeat, which gives long runs too. The first pixel has nothing to
    // repeat.
    if (i == 0 || (random() % 3 != 0 && i % 1000 < 800))
      pixel = std::span(colors).subspan(random() % kColors * 4 * depth / 8, 4 * depth / 8);
    bytes.insert(bytes.end(), pixel.begin(), pixel.end());
  }
  PutFile(folder / "source.pam", bytes);
}

std::unique_ptr<TImageDocument> FormatFixture::Open(const std::string& name) const {
  return OpenPhoto(folder / name);
}

std::optional<FailureCode> FormatFixture::FailureOfOpening(const std::string& name) const {
  return FailureCodeOf([&] { Open(name); });
}

void FormatFixture::Save(TImageDocument& document, const std::string& name, const TFileFormat* format) const {
  if (!format) format = FileFormatForName(name);
  document.GetFileHandler().SaveTo(folder / name, format->CloneFormat(), SaveKind::kCopy);
}

testing::AssertionResult FormatFixture::HoldsPixelsOf(const std::string& name, const TImageDocument& document,
                                                      Alpha alpha) const {
  const int sampleBytes = document.Depth() == 16 ? 2 : 1;
  Shell("gm convert " + name + " -endian MSB -depth " + std::to_string(8 * sampleBytes) + " rgba:pixels");
  const std::vector<uint8_t> theirs = BytesOfFile(folder / "pixels"), ours = InterleavedPixelsOf(document);
  if (theirs.size() != ours.size()) return testing::AssertionFailure() << name << " has another size";
  for (size_t i = 0; i < ours.size(); ++i) {
    // At 16 bits, byte 13 belongs to sample 6 of the file, which is sample 2, blue, of pixel 1.
    const size_t pixel = i / sampleBytes / 4, sample = i / sampleBytes % 4;
    const bool isHidden = ours[(pixel * 4 + kAlphaSample) * sampleBytes] == 0;
    // A difference in alpha counts unless alpha is ignored; one in a colour counts unless our
    // pixel is see-through.
    if (ours[i] == theirs[i] || (sample == kAlphaSample ? alpha == Alpha::kIgnored : isHidden)) continue;
    return testing::AssertionFailure() << name << " has " << +theirs[i] << " for " << +ours[i]
                                       << " in sample " << sample << " of pixel " << pixel;
  }
  return testing::AssertionSuccess();
}

void FormatFixture::ExpectDamageIsSurvived(const std::string& name, size_t wholeUpTo) const {
  const RecordedAlerts alerts;
  const std::vector<uint8_t> sound = BytesOfFile(folder / name);
  // A file of 10000 bytes is tried at every 51st byte, one below 200 bytes at each byte.
  for (size_t at = 0; at < sound.size(); at += 1 + sound.size() / 200) {
    std::vector<uint8_t> spoilt = sound;
    spoilt[at] ^= 0x5B;
    PutFile(folder / "spoilt", spoilt);
    // No failure at all passes here too, since a changed byte may do no harm to the structure.
    EXPECT_NE(FailureOfOpening("spoilt"), kErrProgramError) << name << " at " << at;
    if (at + wholeUpTo >= sound.size()) continue;
    PutFile(folder / "spoilt", std::span(sound).first(at));
    // Success is turned into the forbidden code, so a shortened file that opens fails the test
    // just as a program error does.
    EXPECT_NE(FailureOfOpening("spoilt").value_or(kErrProgramError), kErrProgramError)
        << name << " cut at " << at;
  }
}

std::unique_ptr<TImageDocument> NewPictureInMode(LongPoint size, const ChannelLayout& layout) {
  auto document = NewNoiseDocument(size, 1, layout);
  // For an indexed image the noise serves as indices, and only the table is still to be filled.
  if (layout.mode != ImageMode::kIndexed) return document;
  IndexedColorTable& table = document->Properties().colorTable;
  std::mt19937 random;
  for (MapTable* values : {&table.red, &table.green, &table.blue})
    std::ranges::generate(*values, std::ref(random));
  return document;
}
