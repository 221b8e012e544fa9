/*
 * Checks that a layer reshaped several times is still drawn from its first pixels, and that its
 * source goes when the layer is edited and returns with Undo. The fixture puts a layer of noise
 * into a small document and runs the real commands on it.
 */
#include "commands/transform/layer_source.h"

#include <gtest/gtest.h>

#include "commands/base/alternate_swap.h"
#include "commands/canvas/resize_commands.h"
#include "commands/transform/transform_content.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/testing/application_fixture.h"
#include "pixels/testing/test_pixels.h"

namespace {

// 40 high and 60 wide, in an image of 60 by 80.
constexpr LongRect kBeforeReshaping = {10, 10, 50, 70};

class LayerSourceTest : public ApplicationFixture {
protected:
  LayerSourceTest() {
    TLayer& layer = AddSolidLayer(*document, 0, kBeforeReshaping);
    // Noise shows a loss from scaling that a solid colour would hide.
    NewBufferOf(kBeforeReshaping, Noise(5))->CopyAllTo(*layer.channels[0]);
  }

  // Commands stay until the end, as for Undo.
  TImageCommand& Perform(std::unique_ptr<TImageCommand> command) {
    command->DoIt();
    return *commands.emplace_back(std::move(command));
  }
  TImageCommand& Reshape(const LongRect& rect) {
    return Perform(NewTransformLayerCommand(*view, Layer(), QuadFromRect(rect)));
  }
  LayerRef Layer() const { return document->ImageData()->GetLayerRef(1); }
  PixelBufferRef Pixels() const { return Layer()->GetFullPixels().channels[0]->CloneRect(kBeforeReshaping); }

  std::unique_ptr<TImageDocument> document = NewNoiseDocument({60, 80});
  std::unique_ptr<TImageView> view = std::make_unique<TImageView>(*document, ViewRole::kPreview);
  // Declared last, and so destroyed before the view and the document that the commands work on.
  std::vector<std::unique_ptr<TImageCommand>> commands;
};

TEST_F(LayerSourceTest, ALayerMadeSmallAndLargeAgainIsAsItWas) {
  const PixelBufferRef before = Pixels();
  // A tenth of the size: 4 by 6 pixels are too few to restore 40 by 60 from.
  Reshape({20, 20, 24, 26});
  Reshape({0, 60, 4, 66});
  ImageSize size = ImageSize::Of(*document);
  // Halving the image and doubling it again has to carry the source along with the layer.
  size.pixels = {30, 40};
  Perform(NewResizeCommand(*document, size));
  size.pixels = {60, 80};
  Perform(NewResizeCommand(*document, size));
  Reshape(kBeforeReshaping);
  EXPECT_TRUE(AreChannelsEqual(Pixels(), before));
}

TEST_F(LayerSourceTest, WhatIsPaintedOnASmallLayerIsKeptAndItsUndoBringsBackTheSource) {
  Reshape({20, 20, 24, 26});
  // Takes the part of painting here: it drops the alternate set, and the source with it.
  TImageCommand& edit = Perform(NewDropAlternateCommand(*view));
  EXPECT_FALSE(Layer()->alternate.source);
  edit.UndoIt();
  EXPECT_TRUE(Layer()->alternate.source);
}

}  // namespace
