#pragma once

#include <memory>
#include <string>
#include <vector>

#include "commands/clipboard/clipboard_image.h"
#include "platform/transfer/data_object.h"

// Those that we give and take, the best first.
std::vector<std::string> ExchangedImageTypes();

// As PNG, with the mask as its transparency, and as BMP, laid on white. Nothing is computed before somebody
// asks.
platform::TDataObject OfferImage(const TClipboardImageView& image);

// A photo without a title, of whichever of the two formats the bytes turn out to be. Fills the progress step
// that is open, and Escape cancels.
std::unique_ptr<TImageDocument> ReadOfferedImage(const platform::TransferBytes& bytes);
