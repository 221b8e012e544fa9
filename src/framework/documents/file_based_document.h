#pragma once

#include <filesystem>

#include "framework/documents/document.h"
#include "framework/documents/file_handler.h"

// A document that is read from a file and saved to one.
class TFileBasedDocument : public TDocument {
public:
  virtual TFileHandler& GetFileHandler() = 0;
  virtual const TFileHandler& GetFileHandler() const = 0;

  // All or nothing; a failure names the file. The file's name becomes the title.
  void ReadDocument(const std::filesystem::path& path);

  bool IsChanged() const override;
  bool IsForFile(const std::filesystem::path& path) const override;
  void SaveDocument(SaveKind kind) override;
  void Revert() override;

protected:
  void DoSetupMenus() override;
};
