#pragma once

#include <filesystem>
#include <functional>

#include "codes/product/types.h"
#include "core/weak_ref.h"
#include "product/sources/add_on/add_on_collection.h"

struct Section;

// Drives an add-on collection, and does what that asks for. The collection outlives it.
class BrackenfoldsLink : public TWeakTarget {
public:
  explicit BrackenfoldsLink(AddOnCollection& collection) : collection_(collection) {}

  // None of these does anything with a collection that cannot run.

  // Ends the activity that runs, and starts one without pages. `page` counts the section's tabs from 1.
  void OpenBrackenfolds(std::optional<int> page = {});
  // What it has opened goes too, if that is wanted or the user has gone to another section.
  enum class Tidying { kIfSectionChanged, kAlways };
  void CloseBrackenfolds(Tidying tidying);
  void PlaceBrackenfolds();
  // No smaller than its least size, and no larger than the frame has room for.
  void SizeBrackenfolds(LongPoint size);
  void ResetBrackenfoldsSize();

  // Its requests. Each waits until no dialog is up, and is dropped if the link ends first.

  void RequestButton(ButtonNumber button);
  // One that is greyed does nothing.
  void RequestMenuCommand(CommandNumber command);
  // These two need a photo. A name that fits nothing gives an alert.
  void RequestFilter(std::string name);
  void RequestExport(std::string formatName);
  void RequestAcquire(std::string sourceName);
  void RequestClose();
  // Puts down the selection and the galleries, and opens it anew.
  void RequestRestart();
  void RequestSize(LongPoint size);
  // In place of all other gallery windows.
  enum class Gallery { kPhotos, kSamples, kDecorations };
  void RequestGallery(Gallery gallery);
  void RequestGalleryFolder(std::filesystem::path folder);
  // Any but one of http or https is ignored.
  void RequestWebAddress(std::string address);

private:
  void Post(std::function<void()> work);

  AddOnCollection& collection_;
  const Section* section_ = nullptr;  // when it was opened
};
