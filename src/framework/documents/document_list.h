#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

class TDocument;

// Owns the documents that are open. The application has the one list.
class TDocumentList {
public:
  TDocumentList();
  ~TDocumentList();
  TDocumentList(const TDocumentList&) = delete;
  TDocumentList& operator=(const TDocumentList&) = delete;
  // Null while there is none.
  static TDocumentList* Instance();

  void Add(std::unique_ptr<TDocument> document);
  // Null when it is not in the list.
  std::unique_ptr<TDocument> Remove(const TDocument& document);
  // Frees them all without a question.
  void Clear();

  // Oldest first.
  std::vector<TDocument*> All() const;
  std::vector<std::string> Titles() const;
  // Under whatever name or link it was opened. Null when there is none.
  TDocument* FindOpenDocument(const std::filesystem::path& path) const;
  // Also one that has been detached from that file since it was read.
  TDocument* FindDocumentFrom(const std::filesystem::path& path) const;

private:
  std::vector<std::unique_ptr<TDocument>> documents_;
};
