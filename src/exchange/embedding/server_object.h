#pragma once

#include <filesystem>
#include <span>

#include "core/geometry.h"
#include "core/signal.h"
#include "core/weak_ref.h"
#include "exchange/embedding/container.h"
#include "platform/transfer/data_object.h"

class TServerDocument;

enum class ServerResult { kOk, kUnexpected, kReadFault, kMediumFull, kFailed };

// One embedded photo, as its container sees it. Storage and site are the container's, and must stay until
// others are given or the object ends. The photo's windows close with the object.
class TOleServerObject : public TWeakTarget {
public:
  enum class Verb { kPrimary = 0, kOpen = -1, kShow = -2, kHide = -3 };
  enum class CloseOption { kSaveIfDirty, kNoSave, kPromptSave };

  // `number` tells its title from those of the others.
  explicit TOleServerObject(int number) : number_(number) {}
  ~TOleServerObject();

  // One of these three comes first, and once.
  ServerResult InitNew(ObjectStorage& storage);
  ServerResult Load(ObjectStorage& storage);
  ServerResult Load(const std::filesystem::path& file);

  bool IsDirty() const;
  // Into its own storage or another. A failure leaves that as it was. SaveCompleted must follow.
  ServerResult Save(ObjectStorage& storage);
  // With a storage, that is its own from now on.
  ServerResult SaveCompleted(ObjectStorage* storage = nullptr);
  void HandsOffStorage();
  ServerResult Save(const std::filesystem::path& file);

  void SetClientSite(ClientSite* site) { site_ = site; }
  void SetHostNames(HostNames names);
  // kOpen also makes the photo if there is none.
  ServerResult DoVerb(Verb verb);
  // If the container does not take the changes, the photo stays open.
  ServerResult Close(CloseOption option);

  // In pixels.
  LongPoint GetExtent() const;
  // The photo as it looks, for the container to show; no format without a photo.
  platform::TDataObject GetData() const;

  Signal<> dataChanged;
  Signal<> saved;
  Signal<> closed;

  // For the document and the menus

  bool IsEmbedded() const { return state_ != State::kLoadedFromFile; }
  const HostNames& Names() const { return names_; }
  bool UpdateContainer() { return site_ && site_->SaveObject(); }
  void DocumentCloses();

private:
  enum class State { kUninitialised, kNormal, kNoScribble, kHandsOff, kLoadedFromFile };

  bool OpenDocument(std::span<const uint8_t> contents);
  void RefreshEmbeddingTitle();
  void ShowDocumentWindows(bool shown);

  int number_;
  State state_ = State::kUninitialised;
  ObjectStorage* storage_ = nullptr;
  ClientSite* site_ = nullptr;
  HostNames names_;
  TWeakRef<TServerDocument> document_;
};
