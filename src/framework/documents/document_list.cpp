/*
 * Holds the open documents in the order they were added and makes the one list reachable through
 * Instance(). Lookups lend plain pointers; only Remove hands over ownership.
 */
#include "framework/documents/document_list.h"

#include <algorithm>
#include <utility>

#include "framework/documents/document.h"

namespace {

TDocumentList* theDocuments = nullptr;

}  // namespace

TDocumentList* TDocumentList::Instance() {
  return theDocuments;
}

TDocumentList::TDocumentList() {
  // The latest list made is the one Instance() answers, until a list is destroyed.
  theDocuments = this;
}

TDocumentList::~TDocumentList() {
  theDocuments = nullptr;
}

void TDocumentList::Add(std::unique_ptr<TDocument> document) {
  documents_.push_back(std::move(document));
}

// The document is moved out before its slot is erased, so it is still alive on return, and the
// caller decides when it goes.
std::unique_ptr<TDocument> TDocumentList::Remove(const TDocument& document) {
  const auto found = std::ranges::find(documents_, &document, &std::unique_ptr<TDocument>::get);
  if (found == documents_.end()) return nullptr;
  std::unique_ptr<TDocument> removed = std::move(*found);
  documents_.erase(found);
  return removed;
}

// Newest first. Each document is destroyed as soon as Remove's result is dropped, when it is
// already out of the list.
void TDocumentList::Clear() {
  // One at a time, so that a destructor finds the list in order.
  while (!documents_.empty()) Remove(*documents_.back());
}

std::vector<TDocument*> TDocumentList::All() const {
  std::vector<TDocument*> all;
  for (const auto& document : documents_) all.push_back(document.get());
  return all;
}

std::vector<std::string> TDocumentList::Titles() const {
  std::vector<std::string> titles;
  for (const auto& document : documents_) titles.push_back(document->GetTitle());
  return titles;
}

TDocument* TDocumentList::FindOpenDocument(const std::filesystem::path& path) const {
  for (const auto& document : documents_) {
    if (document->IsForFile(path)) return document.get();
  }
  return nullptr;
}

TDocument* TDocumentList::FindDocumentFrom(const std::filesystem::path& path) const {
  for (const auto& document : documents_) {
    // Asks the document's safety record, where FindOpenDocument asks the document itself.
    if (document->Safety().IsHome(path)) return document.get();
  }
  return nullptr;
}
