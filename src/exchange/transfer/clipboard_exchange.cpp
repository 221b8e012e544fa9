/*
 * Fills in the clipboard's conversions: one function offers its view to other programs, as an
 * image or else as text, and another makes a view from offered image bytes.
 */
#include "exchange/transfer/clipboard_exchange.h"

#include "exchange/transfer/image_data_object.h"
#include "shell/preferences_record.h"

namespace {

platform::TDataObject OfferClipboardView(const TClipboardView& view) {
  // With the preference off, text is held back as well.
  if (!GetPreferences().exportClipboard) return {};
  if (const auto* image = dynamic_cast<const TClipboardImageView*>(&view)) return OfferImage(*image);
  if (const std::string text = view.Text(); !text.empty()) return {platform::OfferText(text)};
  return {};
}

ClipboardViewRef ImportSystemClipboardImage(const platform::TransferBytes& bytes) {
  return NewClipboardImageView(*ReadOfferedImage(bytes));
}

}  // namespace

void InstallClipboardExchange() {
  Clipboard().conversions = {OfferClipboardView, ExchangedImageTypes(), ImportSystemClipboardImage};
}
