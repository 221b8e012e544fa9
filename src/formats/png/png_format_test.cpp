/*
 * Checks PNG reading and writing against files made by GraphicsMagick and ExifTool, and by round
 * trips through the application's own writer. Most tests make a file in the fixture's folder, open
 * it and compare pixels with HoldsPixelsOf. Others look at the bytes, at what may be saved, or at
 * previews.
 */
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/png/chunks.h"
#include "formats/png/png_codec.h"
#include "formats/testing/format_fixture.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

using PngFormat = FormatFixture;

TEST_F(PngFormat, OpensEveryKindPlainOrInterlaced) {
  // Each row pairs the converter's options with the bit depth and colour type expected in the
  // file, and the mode expected in the document.
  const struct {
    const char* options;
    int bits, colorType;
    ImageMode mode;
  } kinds[] = {
      {"", 8, 6, ImageMode::kRGB},
      {"+matte", 8, 2, ImageMode::kRGB},
      {"-colorspace gray -type GrayscaleMatte", 8, 4, ImageMode::kGreyscale},
      {"+matte -colorspace gray -type Grayscale", 8, 0, ImageMode::kGreyscale},
      {"+matte -monochrome", 1, 0, ImageMode::kBitmap},
      {"+matte -colors 4 -type Palette", 2, 3, ImageMode::kIndexed},
      {"+matte -colors 16 -type Palette", 4, 3, ImageMode::kIndexed},
      {"+matte -colors 200 -type Palette", 8, 3, ImageMode::kIndexed},
  };
  // The second is more than one row of tiles, and the first leaves passes empty.
  for (const LongPoint size : {LongPoint{3, 2}, {261, 259}}) {
    PutSource(size);
    for (const auto& kind : kinds) {
      for (const std::string interlacing : {" -interlace None", " -interlace Line"}) {
        SCOPED_TRACE(kind.options + interlacing);
        Shell("gm convert source.pam +dither " + (kind.options + interlacing) + " a.png");
        const auto photo = Open("a.png");
        EXPECT_TRUE(HoldsPixelsOf("a.png", *photo));
        // Six pixels cannot hold 16 or 200 colours, so the depths listed above need not come out
        // for the small picture.
        if (size.v < 10) continue;
        const std::vector<uint8_t> file = BytesOfFile(folder / "a.png");
        // The signature takes 8 bytes, the first chunk's length and type 8, width and height 8; so
        // depth is byte 24 and colour type byte 25. The plus signs make them ints.
        EXPECT_EQ(std::pair(+file[24], +file[25]), std::pair(kind.bits, kind.colorType));
        EXPECT_EQ(photo->Mode(), kind.mode);
      }
    }
  }
}

TEST_F(PngFormat, ASeeThroughColourBecomesALayer) {
  PutSource({20, 30});
  // The bytes mean something else for each kind: one 16-bit colour, here black; one opacity per
  // palette entry, here none and about half; one 16-bit grey, here 1, which is white at one bit.
  const std::pair<std::string, std::vector<uint8_t>> kinds[] = {
      {"-fill black -draw 'rectangle 0,0 9,9' -type TrueColor", {0, 0, 0, 0, 0, 0}},
      {"-colors 16 -type Palette", {0, 128}},
      {"-monochrome", {0, 1}},
  };
  for (const auto& [options, seeThrough] : kinds) {
    Shell("gm convert source.pam +matte " + options + " -strip a.png");
    std::vector<uint8_t> file = BytesOfFile(folder / "a.png"), chunk;
    TByteWriter writer(chunk);
    png::WriteChunk(writer, "tRNS"_code, seeThrough);
    // The name stands behind a length of 4 bytes, so the chunk goes in 4 bytes before it. It has
    // to come after the palette and before the image data.
    file.insert(std::ranges::search(file, std::string_view("IDAT")).begin() - 4, chunk.begin(), chunk.end());
    PutFile(folder / "a.png", file);

    const auto photo = Open("a.png");
    EXPECT_FALSE(photo->IsFlat()) << options;
    EXPECT_TRUE(HoldsPixelsOf("a.png", *photo)) << options;
    // The layer made on opening must not count as a change by the user.
    EXPECT_FALSE(photo->NeedsSaving());
  }
}

TEST_F(PngFormat, SixteenBitsStayUnlessSomethingIsSeeThrough) {
  PutSource({20, 30}, 16);
  Shell("gm convert source.pam +matte -interlace Line a.png; gm convert source.pam b.png");
  EXPECT_EQ(Open("a.png")->Depth(), 16);
  EXPECT_TRUE(HoldsPixelsOf("a.png", *Open("a.png")));
  // The file has 16 bits here as well, but with transparency it opens as a layer of 8 bits.
  EXPECT_EQ(Open("b.png")->Depth(), 8);
  EXPECT_FALSE(Open("b.png")->IsFlat());
}

TEST_F(PngFormat, EveryModeComesBackWithResolutionAndDescription) {
  using enum ImageMode;
  for (const ChannelLayout& layout : {ChannelLayout{kBitmap, 1, 1},
                                      {kGreyscale, 8, 1},
                                      {kGreyscale, 16, 1},
                                      {kIndexed, 8, 1},
                                      {kRGB, 16, 3}}) {
    // Of several pieces, for the deepest.
    const auto photo = NewPictureInMode({layout.mode == kRGB ? 1200 : 20, 301}, layout);
    photo->SetResolution(IntToFixed(300));
    // Some of these letters lie outside Latin-1, so a text path limited to that set would fail the
    // comparison below.
    photo->Properties().caption.emplace().text = "Łódź";
    Save(*photo, "a.png");
    EXPECT_TRUE(HoldsPixelsOf("a.png", *photo));
    const auto again = Open("a.png");
    EXPECT_TRUE(AreDocumentsEqual(*again, *photo));
    EXPECT_EQ(again->Properties().caption, photo->Properties().caption);
  }
}

TEST_F(PngFormat, ACopyOfLayersKeepsWhatIsSeeThroughAndHidesWhatWasErased) {
  const auto photo = NewLayeredDocument();
  // With the background hidden, parts of the merged picture become see-through.
  photo->ImageData()->GetLayerRef(kBackgroundLayer)->visible = false;
  // The layers rule out a plain save, yet the file written next must still show the same pixels.
  EXPECT_FALSE(FileFormatForName("a.png")->CanSaveDocument(*photo, SaveKind::kSave));
  Save(*photo, "a.png");
  EXPECT_TRUE(HoldsPixelsOf("a.png", *photo));

  Raster raster = Raster::Flattened(*NewNoiseDocument({4, 4}));
  // Noise under zero opacity everywhere: if its colours reached the file, the channel read back
  // would not be all 255.
  raster.SetTransparency(NewConstantPixelBuffer(raster.Bounds(), 8, 0));
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes);
  WritePNG(raster, writer);
  TByteReader reader(bytes);
  EXPECT_TRUE(ReadPNG(reader).channels[1]->IsFilledWith(255));
}

TEST_F(PngFormat, APartThatFloatsOverTheEdgeTakesAFormatWithLayers) {
  for (const int beyond : {0, 5}) {
    const auto photo = NewNoiseDocument({20, 30});
    AddSolidLayer(*photo, 0, photo->GetBounds());
    // Only the added layer is left, so without the floating part a plain save would be allowed.
    photo->ImageData()->RemoveLayerAt(0);
    ChannelSet pixels;
    // The part is 9 rows high and starts at the left edge. At 30 columns it just fits the picture,
    // at 35 it sticks out by 5.
    for (const int slot : {0, 1, 2}) pixels[slot] = NewConstantPixelBuffer({0, 0, 9, 30 + beyond}, 8, 50);
    FloatingImageRef floating = MakeCounted<TFloatingImage>(pixels);
    photo->Selection().SwapFloating(floating);
    EXPECT_EQ(FileFormatForName("a.png")->CanSaveDocument(*photo, SaveKind::kSave), beyond == 0);
  }
}

TEST_F(PngFormat, ThePreviewIsThePictureMadeSmall) {
  Shell("gm convert -size 200x100 xc:red a.png");
  TDiskFile file(folder / "a.png");
  const auto preview = DetectFileFormat(file)->ReadDocumentPreview(file, {40, 40});
  ASSERT_TRUE(preview);
  // Points are rows first: 200 wide by 100 high is {100, 200}. Fitted into 40 by 40 that gives 20
  // rows of 40.
  EXPECT_EQ(preview->imageSize, (LongPoint{100, 200}));
  EXPECT_EQ(preview->thumbnail, platform::Image({20, 40}, 1, 0xFFFF0000));
}

TEST_F(PngFormat, OpensUprightAndKeepsPackedTexts) {
  // A long run of one letter, which -z lets ExifTool store compressed.
  const std::string title(500, 't');
  Shell("gm convert -size 20x10 xc:red -fill blue -draw 'rectangle 0,0 9,9' a.png");
  Exiftool("-overwrite_original -n -z -Orientation=6 -PNG:Title=" + title, folder / "a.png");
  const auto photo = Open("a.png");
  EXPECT_EQ(photo->GetBounds(), LongRect(0, 0, 20, 10));
  // Orientation 6 asks for a quarter turn clockwise, so the blue left half becomes the top: row 0
  // is blue, row 19 red.
  EXPECT_EQ(photo->GetChannelRef(2)->GetPixel({0, 9}), 255);
  EXPECT_EQ(photo->GetChannelRef(2)->GetPixel({19, 0}), 0);
  Save(*photo, "b.png");
  // The pixels were turned on opening, so the saved file must say 1; a leftover 6 would turn them
  // twice.
  EXPECT_EQ(Exiftool("-n -s3 -Orientation -PNG:Title", folder / "b.png"), "1\n" + title + "\n");
}

TEST_F(PngFormat, DamageIsSurvived) {
  PutSource({7, 9});
  // Interlaced, so that the damaged files also go through the decoding of passes.
  Shell("gm convert source.pam -strip -interlace Line a.png");
  ExpectDamageIsSurvived("a.png", 12);
}

}  // namespace
