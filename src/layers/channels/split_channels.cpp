/*
 * Takes a flat photo apart into grey photos, one for each channel, and puts grey photos of one
 * size together. Both ways build their results through PhotoOfChannels, which clones the pixels,
 * and close the used photos last, when nothing more is read from them. Split writes the channel
 * into each title, and merge looks for it there to propose a mode and an order. Two dialogs then
 * edit one MergeRecord, and going back from the second returns to the first with the choices kept.
 */
#include "layers/channels/split_channels.h"

#include <algorithm>
#include <cctype>
#include <string_view>

#include "codes/foundation/files.h"
#include "codes/layers/channels.h"
#include "commands/layers/duplicate.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"

namespace {

using GreyPhotos = std::vector<TImageDocument*>;

// The first dialog sets the mode and count, the second the sources. All candidates stay in the
// list, not just the used ones, so that a larger count still finds a photo for each row.
struct MergeRecord {
  ImageMode mode = ImageMode::kMultichannel;
  int count = 0;
  GreyPhotos sources;  // the first `count` are used
};

// In the order of the dialog's list.
const std::vector<ImageMode> kMergeModes = {ImageMode::kRGB, ImageMode::kCMYK, ImageMode::kLab,
                                            ImageMode::kMultichannel};

// RGB slot 1 gives "_G". A slot past the letters gives its number counted from 1, so an alpha
// channel in slot 3 gives "_4", and modes without letters have numbers throughout.
std::string ChannelSuffix(ImageMode mode, int slot) {
  const std::string_view letters = mode == ImageMode::kRGB    ? "RGB"
                                   : mode == ImageMode::kCMYK ? "CMYK"
                                   : mode == ImageMode::kLab  ? "Lab"
                                                              : "";
  return "_" + (slot < std::ssize(letters) ? std::string(1, letters[slot]) : std::to_string(slot + 1));
}

std::string StemOf(const std::string& title) {
  return title.substr(0, title.rfind('.'));
}

// At most eight characters stand before the extension.
std::string InsertFileNameSuffix(const std::string& title, const std::string& suffix) {
  constexpr size_t kLongestStem = 8;
  const std::string stem = StemOf(title);
  // The suffix takes its room from the stem: "Landscape.tif" with "_R" becomes "Landsc_R.tif". It
  // must not be longer than eight characters, as the subtraction is unsigned.
  return FirstCharacters(stem, kLongestStem - suffix.size()) + suffix + title.substr(stem.size());
}

// The photos that they go into have no words, so these become pixels.
std::vector<PixelBufferRef> ChannelsWithWords(const TImageDocument& photo) {
  const auto painted = CopyWithWordsAsPixels(photo);
  std::vector<PixelBufferRef> channels;
  for (int slot = 0; slot < photo.CountChannels(); ++slot)
    channels.push_back((painted ? *painted : photo).GetChannelRef(slot));
  return channels;
}

bool CanSplitChannels(const ViewMenuState& state) {
  return state.isFlat && !state.hasQuickMask && state.depth == 8 && state.channelCount > 1;
}

void SplitChannels(const ViewMenuState& state) {
  // Checked before a window opens, so that a split doesn't stop half-way for want of windows. The
  // photo itself still counts, as it closes last.
  if (DocumentWindows().size() + state.channelCount > kMaxDocumentWindows) RaiseFailure(kErrTooManyFiles);
  const std::string title = state.document.GetTitle();
  for (int slot = 0; const PixelBufferRef& channel : ChannelsWithWords(state.document)) {
    ShowAsNewPhoto(PhotoOfChannels(state.document, ImageMode::kGreyscale, {channel}),
                   InsertFileNameSuffix(title, ChannelSuffix(state.mode, slot++)));
  }
  state.document.CloseUnasked();
}

bool IsOneGreyChannel(const TImageDocument& document) {
  // A grey photo with an alpha channel doesn't fit, as the count must be exactly 1.
  return document.IsFlat() && document.ImageData()->Layout() == ChannelLayout{ImageMode::kGreyscale, 8, 1};
}

GreyPhotos MergeCandidates(const TImageDocument& model) {
  GreyPhotos photos;
  for (const TImageView* view : OneViewOfEachPhoto()) {
    TImageDocument& photo = view->Document();
    const bool fits = IsOneGreyChannel(photo) && photo.GetBounds() == model.GetBounds();
    if (fits && std::ssize(photos) < kMaxChannelCount) photos.push_back(&photo);
  }
  return photos;
}

std::string InCapitals(std::string text) {
  // Works byte by byte, so the length stays the same, which the cutting in BaseBeforeChannel
  // relies on. Without the inner cast a negative char would be undefined for toupper.
  for (char& letter : text) letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
  return text;
}

// What stands before the channel's letter or name in the photo's title; nothing if that ends in neither.
std::optional<std::string> BaseBeforeChannel(const TImageDocument& photo, ImageMode mode, int slot) {
  const std::string stem = InCapitals(StemOf(photo.GetTitle()));
  for (const std::string& ending : {ChannelSuffix(mode, slot), GetDefaultChannelName(mode, slot)}) {
    // The base is in capitals, so "Beach_R.tif" and "BEACH_g.tif" both give "BEACH" for their
    // slots.
    if (stem.ends_with(InCapitals(ending))) return stem.substr(0, stem.size() - ending.size());
  }
  return std::nullopt;
}

// The photos that are named like the model, one for each colour of the mode; none unless all are there.
GreyPhotos MatchChannelNames(const GreyPhotos& photos, const TImageDocument& model, ImageMode mode) {
  const int count = ColorChannelCountForMode(mode);
  std::optional<std::string> base;
  // The model may be any one of the set: for "Beach_G.tif" in RGB, slot 0 gives nothing and slot 1
  // gives "BEACH". Then each slot looks for a photo with that base.
  for (int slot = 0; slot < count && !base; ++slot) base = BaseBeforeChannel(model, mode, slot);
  GreyPhotos matched;
  for (int slot = 0; slot < count && base; ++slot) {
    const auto found = std::ranges::find_if(
        photos, [&](auto* photo) { return BaseBeforeChannel(*photo, mode, slot) == base; });
    if (found == photos.end()) return {};
    matched.push_back(*found);
  }
  return matched;
}

MergeRecord ProposeMerge(const GreyPhotos& photos, const TImageDocument& model) {
  MergeRecord record = {ImageMode::kMultichannel, static_cast<int>(photos.size()), photos};
  for (const ImageMode mode : {ImageMode::kCMYK, ImageMode::kRGB, ImageMode::kLab}) {
    GreyPhotos matched = MatchChannelNames(photos, model, mode);
    if (matched.empty()) continue;
    // The photos that don't match follow behind, so the list stays complete when another mode is
    // chosen.
    for (TImageDocument* photo : photos) {
      if (std::ranges::count(matched, photo) == 0) matched.push_back(photo);
    }
    return {mode, ColorChannelCountForMode(mode), matched};
  }
  return record;
}

void RunMergeModeDialog(MergeRecord& record, TSettingsRecord& position) {
  const int most = static_cast<int>(record.sources.size());
  Form form(kViewMergeMode);
  for (int item = 1; const ImageMode mode : kMergeModes) {
    form.Get<TPopup>("mode"_code).EnableItem(item++, ColorChannelCountForMode(mode) <= most);
  }
  const auto isFree = [&] { return record.mode == ImageMode::kMultichannel; };
  form.Choice("mode"_code, record.mode, kMergeModes).OnChange([&] {
    // A colour mode fixes the count; multichannel keeps the last one, to be edited from 2 up to
    // the number of photos.
    if (!isFree()) record.count = ColorChannelCountForMode(record.mode);
  });
  form.Number("chan"_code, record.count, {.range = {2, most}}).EnabledIf(isFree);
  form.Run(position);
}

// All colours at once, or separate channels one after another. False for Back.
bool RunMergeSourceDialogs(MergeRecord& record, const GreyPhotos& photos, TSettingsRecord& position) {
  // For a colour mode the count equals the rows, so the loop shows one dialog. Multichannel has
  // one row and comes round once for each channel.
  const int rows = std::max(ColorChannelCountForMode(record.mode), 1);
  for (int first = 0; first < record.count; first += rows) {
    Form form(rows == 1 ? kViewMergeOne : rows == 3 ? kViewMergeThree : kViewMergeFour);
    for (int row = 0; row < rows; ++row) {
      const std::string name =
          rows == 1 ? ExpandParamText(GetIndexedString(kTextChannelNumber), {std::to_string(first + 1)})
                    : GetDefaultChannelName(record.mode, row);
      // Adding the row counts up the last digit of the code, "lab1" to "lab2". The label copies
      // the name, which is gone by the time the form is posed.
      form.Label("lab1"_code + row, [=] { return name + ":"; });
      for (const TImageDocument* photo : photos)
        form.Get<TPopup>("src1"_code + row).AppendItem(photo->GetTitle());
      form.Choice("src1"_code + row, record.sources[first + row], photos);
    }
    const FourCharCode answer = form.Pose(&position);
    if (answer == kCancelItem) RaiseFailure(kErrSilent);
    if (answer != kOkItem) return false;
  }
  return true;
}

void MergeChannels(const TImageDocument& model, TSettingsRecord& modePosition,
                   TSettingsRecord& sourcePosition) {
  const GreyPhotos photos = MergeCandidates(model);
  MergeRecord record = ProposeMerge(photos, model);
  do {
    RunMergeModeDialog(record, modePosition);
  } while (!RunMergeSourceDialogs(record, photos, sourcePosition));

  // Leaves just the chosen photos, as the closing below goes by this list.
  record.sources.resize(record.count);
  std::vector<PixelBufferRef> channels;
  for (const TImageDocument* source : record.sources) channels.push_back(ChannelsWithWords(*source).front());
  // The first source with a caption lends it and its print settings to the result; if none has
  // one, the first source serves.
  const auto described = std::ranges::find_if(
      record.sources, [](const TImageDocument* source) { return source->Properties().caption.has_value(); });
  const auto first = described == record.sources.end() ? record.sources.begin() : described;
  ShowAsNewPhoto(PhotoOfChannels(**first, record.mode, channels), "");
  // Goes through the candidates rather than the sources, since one photo may be chosen for several
  // channels and must be closed once.
  for (TImageDocument* photo : photos) {
    if (std::ranges::count(record.sources, photo) > 0) photo->CloseUnasked();
  }
}

}  // namespace

std::unique_ptr<TImageDocument> PhotoOfChannels(const TImageDocument& model, ImageMode mode,
                                                const std::vector<PixelBufferRef>& channels) {
  auto photo = std::make_unique<TImageDocument>();
  // The channel count comes from the list, so it has to suit the mode, and each buffer has to be
  // of the model's size.
  photo->SetFormat(model.GetBounds().Size(), {mode, 8, static_cast<int>(channels.size())}, kErrGeneral);
  for (int slot = 0; const PixelBufferRef& channel : channels)
    photo->ImageData()->SetChannelRef(slot++, channel->Clone());
  photo->Properties().printSettings = model.Properties().printSettings;
  photo->Properties().caption = model.Properties().caption;
  return photo;
}

void InstallSplitAndMerge(Features& features) {
  // The merge command keeps references to both sections, so they have to outlive it.
  auto& modePosition = features.Section<TSettingsRecord>("mgmL"_code);
  auto& sourcePosition = features.Section<TSettingsRecord>("mglL"_code);
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdSplitChannels, CanSplitChannels, SplitChannels);
  commands.Add(
      kCmdMergeChannels,
      [](const ViewMenuState& state) {
        return IsOneGreyChannel(state.document) && MergeCandidates(state.document).size() > 1;
      },
      [&](const ViewMenuState& state) { MergeChannels(state.document, modePosition, sourcePosition); });
}
