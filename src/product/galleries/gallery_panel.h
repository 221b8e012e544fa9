#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "product/galleries/gallery_folder.h"
#include "product/galleries/thumbnails/file_thumb_panel.h"

class TPopup;

// The window of the user's galleries: it shows one of them, and a list to choose another.
class TPhotoGalleryPanel : public TQLFileThumbPanel {
public:
  using TQLFileThumbPanel::TQLFileThumbPanel;

  // As of the last look at the disk, and empty before the first.
  const std::string& GalleryName() const { return gallery_; }
  size_t NumGalleries() const { return names_.size(); }

  // Reads the galleries again and shows this one; the first, if there is no such. Where there is none at all,
  // the usual one is made.
  void SelectGallery(std::string gallery);
  void Reload() { SelectGallery(gallery_); }
  // Nothing if it is not listed.
  void SelectPhoto(const std::filesystem::path& file);
  // From the gallery; its file stays. The next one is selected.
  void DeleteSelectedPhoto();

  void DoPostCreate() override;
  void PanelShownChanged() override;

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

private:
  void AskForPhotosToAdd();

  std::vector<std::string> names_;
  std::string gallery_;
};

GalleryFolder UserGalleries();

// With item 1 where there is no such name.
void FillGalleryPopup(TPopup& popup, const std::vector<std::string>& names, const std::string& selected);
