/*
 * Runs the life of one embedded photo as a small state machine. InitNew or Load leaves
 * kUninitialised; Save goes from kNormal to kNoScribble, and SaveCompleted leads back; after
 * HandsOffStorage, SaveCompleted must bring a storage. The application's document list owns the
 * document, and the object holds it weakly, so it can vanish while other code runs. Failures in
 * opening and saving are reported to the user here, and the container gets a ServerResult.
 */
#include "exchange/embedding/server_object.h"

#include "codes/app.h"
#include "codes/exchange/embedding.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_window.h"
#include "exchange/embedding/server_document.h"
#include "exchange/transfer/image_data_object.h"
#include "foundation/failure_report.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "platform/frame.h"

namespace {

constexpr LongPoint kExtentWithoutPhoto = {50, 50};

// The failure ends here: the caller gets false and can turn it into an answer for the container.
bool SucceedsOrIsReported(FailureMessage operation, auto work) {
  const auto failure = Protect([&] { WithFailureMessage(operation, work); });
  if (failure) ReportFailure(*failure);
  return !failure;
}

}  // namespace

TOleServerObject::~TOleServerObject() {
  // An exception must not leave a destructor, so a failure while closing is dropped.
  std::ignore = Protect([this] { Close(CloseOption::kNoSave); });
}

ServerResult TOleServerObject::InitNew(ObjectStorage& storage) {
  if (state_ != State::kUninitialised) return ServerResult::kUnexpected;
  // The stream is present but empty. Load and SaveCompleted insist on its presence, and its lack
  // of bytes makes a new photo at the first kOpen.
  storage = {kDocumentClassId, kDocumentUserType, {{kContentsStream, {}}}};
  storage_ = &storage;
  state_ = State::kNormal;
  return ServerResult::kOk;
}

ServerResult TOleServerObject::Load(ObjectStorage& storage) {
  if (state_ != State::kUninitialised) return ServerResult::kUnexpected;
  const auto stream = storage.streams.find(kContentsStream);
  if (stream == storage.streams.end() || !OpenDocument(stream->second)) return ServerResult::kReadFault;
  // Set after the photo has opened, so a storage that can't be read leaves the object
  // uninitialised.
  storage_ = &storage;
  state_ = State::kNormal;
  return ServerResult::kOk;
}

ServerResult TOleServerObject::Load(const std::filesystem::path& file) {
  if (state_ != State::kUninitialised) return ServerResult::kUnexpected;
  std::vector<uint8_t> contents;
  // An empty file has to be refused here, because TServerDocument would make a new photo from no
  // bytes.
  if (!SucceedsOrIsReported(kTextOpenOperation, [&] { contents = ReadFileContents(file); }) ||
      contents.empty() || !OpenDocument(contents)) {
    return ServerResult::kReadFault;
  }
  // Up to here IsEmbedded() is true, so OpenDocument has given the numbered title of an embedded
  // photo; the file's name now replaces it.
  state_ = State::kLoadedFromFile;
  document_->SetTitle(ReduceToFileName(file));
  document_->Safety().NeedsNoFile();
  dataChanged.Emit();
  return ServerResult::kOk;
}

bool TOleServerObject::OpenDocument(std::span<const uint8_t> contents) {
  return SucceedsOrIsReported(kTextOpenOperation, [&] {
    const auto noIdleTurn = Application().SuspendIdleTimer();
    // The local pointer owns the document until the hook has agreed, so a failure before that
    // destroys it and document_ stays null. document_ must be set before the move, which empties
    // the pointer.
    auto document = std::make_unique<TServerDocument>(*this, contents);
    MakeViews(*document);
    if (!GetOpenHooks().normalize(*document)) RaiseFailure(kErrSilent);
    document_ = document.get();
    Application().Documents().Add(std::move(document));
    RefreshEmbeddingTitle();
  });
}

bool TOleServerObject::IsDirty() const {
  return document_ && document_->IsChanged();
}

ServerResult TOleServerObject::Save(ObjectStorage& storage) {
  // This refuses a second Save before SaveCompleted, and one after HandsOffStorage. It also keeps
  // storage_ from being null below, since each way into kNormal sets or checks it.
  if (state_ != State::kNormal) return ServerResult::kUnexpected;
  // Built aside, because Contents() can fail halfway. Without an open photo the old stream is
  // copied, so the bytes must be read before `storage`, perhaps the same object, is overwritten.
  ObjectStorage written = {kDocumentClassId, kDocumentUserType, {}};
  if (!SucceedsOrIsReported(SaveOperationOf(SaveKind::kSave), [&] {
        written.streams[kContentsStream] =
            document_ ? document_->Contents() : storage_->streams[kContentsStream];
      })) {
    return ServerResult::kMediumFull;
  }
  storage = std::move(written);
  state_ = State::kNoScribble;
  // The object's own storage is told by its address. A save into another one leaves the document's
  // state alone.
  if (document_ && &storage == storage_) {
    document_->CommitLastCommand();
    document_->Safety().NeedsNoFile();
  }
  dataChanged.Emit();
  return ServerResult::kOk;
}

ServerResult TOleServerObject::SaveCompleted(ObjectStorage* storage) {
  // Without an argument the present storage stays in use, so there must be one.
  if (!IsEmbedded() || (!storage && !storage_)) return ServerResult::kUnexpected;
  if (storage && !storage->streams.contains(kContentsStream)) return ServerResult::kReadFault;
  if (storage) storage_ = storage;
  state_ = State::kNormal;
  saved.Emit();
  return ServerResult::kOk;
}

void TOleServerObject::HandsOffStorage() {
  // An object loaded from a file has no storage, so it keeps its state.
  if (!storage_) return;
  storage_ = nullptr;
  state_ = State::kHandsOff;
}

ServerResult TOleServerObject::Save(const std::filesystem::path& file) {
  // Dereferences document_, so it may run only after the check in the return statement.
  const auto write = [&] { ReplaceFileContents(file, document_->Contents()); };
  return document_ && SucceedsOrIsReported(SaveOperationOf(SaveKind::kCopy), write) ? ServerResult::kOk
                                                                                    : ServerResult::kFailed;
}

void TOleServerObject::SetHostNames(HostNames names) {
  names_ = std::move(names);
  RefreshEmbeddingTitle();
}

void TOleServerObject::RefreshEmbeddingTitle() {
  if (!document_ || !IsEmbedded()) return;
  const StringNumber title = names_.object.empty() ? kStringEmbeddedTitle : kStringEmbeddedTitleIn;
  document_->SetTitle(ExpandParamText(GetString(title), {std::to_string(number_), names_.object}));
  InvalidateMenuState();
}

ServerResult TOleServerObject::DoVerb(Verb verb) {
  if (verb == Verb::kOpen && !document_ && storage_ && !OpenDocument(storage_->streams[kContentsStream])) {
    // No document came into being that could report its own closing, so the signal is sent from
    // here.
    closed.Emit();
    return ServerResult::kFailed;
  }
  // The other verbs get here without a photo, and so does kOpen after the storage was handed off.
  if (!document_) return ServerResult::kUnexpected;
  ShowDocumentWindows(verb != Verb::kHide);
  return ServerResult::kOk;
}

void TOleServerObject::ShowDocumentWindows(bool shown) {
  if (shown) {
    platform::Frame::Current()->BringForward();
    document_->ShowWindows();
  } else {
    for (TWindow* window : document_->Windows()) window->SetShown(false);
  }
  if (site_) site_->OnShowWindow(shown);
}

ServerResult TOleServerObject::Close(CloseOption option) {
  if (!document_) return ServerResult::kOk;
  // kPromptSave saves even an unchanged photo, and puts no question.
  const bool saves = option == CloseOption::kPromptSave || (option == CloseOption::kSaveIfDirty && IsDirty());
  if (saves && !UpdateContainer()) return ServerResult::kFailed;
  // UpdateContainer runs the container's code, which may have closed the photo meanwhile.
  if (!document_) return ServerResult::kOk;
  document_->CloseUnasked();
  return ServerResult::kOk;
}

void TOleServerObject::DocumentCloses() {
  // Cleared first, so that the site and the listeners already find an object without a photo.
  document_ = nullptr;
  if (site_) site_->OnShowWindow(false);
  closed.Emit();
}

LongPoint TOleServerObject::GetExtent() const {
  return document_ ? document_->GetBounds().Size() : kExtentWithoutPhoto;
}

platform::TDataObject TOleServerObject::GetData() const {
  platform::TDataObject picture;
  // A failure leaves `picture` empty and, unlike one in saving, isn't reported.
  if (document_) std::ignore = Protect([&] { picture = OfferImage(*NewClipboardImageView(*document_)); });
  return picture;
}
