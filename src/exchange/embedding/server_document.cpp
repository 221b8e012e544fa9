/*
 * Carries a photo between the container's bytes and an open document, both ways through a scratch
 * file, since the file format reads and writes files. While the photo is embedded, Save, the
 * closing of its last window and the Close command end in the server object's UpdateContainer, and
 * the container then calls back for Contents. Once the document announces its closing, the link to
 * the server object is cut.
 */
#include "exchange/embedding/server_document.h"

#include "codes/exchange/embedding.h"
#include "document/formats/format_list.h"
#include "document/new_image/new_image.h"
#include "document/saving/file_events.h"
#include "exchange/embedding/server_object.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/volumes.h"
#include "framework/menus/menu_commands.h"

TServerDocument::TServerDocument(TOleServerObject& server, std::span<const uint8_t> contents)
    : TImageDocument(GetFileFormatAt(kNativeFormatId)->CloneFormat()), server_(&server) {
  if (contents.empty()) {
    // InitNew leaves an empty stream, so the first kOpen on a new object comes here.
    SetupNewDocument(*this, GetDocumentPreferences().newImage);
    return;
  }
  TDiskFile file = TDiskFile::NewScratchFile(GetScratchFolder());
  file.WriteData(0, contents);
  FileFormat()->ReadDocument(*this, file);
  GetFileEvents().read.Emit(*this);
}

std::vector<uint8_t> TServerDocument::Contents() {
  TDiskFile file = TDiskFile::NewScratchFile(GetScratchFolder());
  GetFileFormatAt(kNativeFormatId)->CloneFormat()->WriteDocument(*this, file);
  std::vector<uint8_t> contents(file.GetDataSize());
  file.ReadData(0, contents);
  return contents;
}

TOleServerObject* TServerDocument::Server() const {
  return server_.Get();
}

bool TServerDocument::IsEmbedded() const {
  return server_ && server_->IsEmbedded();
}

// The container keeps the photo, so a file is only ever a copy.
void TServerDocument::SaveDocument(SaveKind kind) {
  if (!IsEmbedded()) return TImageDocument::SaveDocument(kind);
  if (kind != SaveKind::kSave) return TImageDocument::SaveDocument(SaveKind::kCopy);
  // Without a client site UpdateContainer is false as well, so that counts as a refusal, too.
  if (!server_->UpdateContainer()) RaiseFailure(kErrContainerRefused, SaveOperationOf(kind), GetTitle());
}

void TServerDocument::UpdateBeforeClosing() {
  // If the container refuses, SaveDocument raises, and the callers don't reach the base class's
  // closing.
  if (IsEmbedded() && IsChanged()) SaveDocument(SaveKind::kSave);
}

void TServerDocument::WindowWantsToClose(TWindow& window) {
  // With two windows open, closing one hands nothing over.
  if (Windows().size() == 1) UpdateBeforeClosing();
  TImageDocument::WindowWantsToClose(window);
}

void TServerDocument::DoCommand(CommandNumber number) {
  if (number == kCmdClose) UpdateBeforeClosing();
  TImageDocument::DoCommand(number);
}

void TServerDocument::DoSetupMenus() {
  TImageDocument::DoSetupMenus();
  if (IsEmbedded()) EnableCommand(kCmdRevert, false);
}

void TServerDocument::Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) {
  TImageDocument::Changed(change, sender, cause);
  if (change != kChangeClosing || &sender != this) return;
  // The link is cut before the call, so whatever DocumentCloses sets off finds IsEmbedded()
  // already false.
  if (const auto server = std::exchange(server_, nullptr)) server->DocumentCloses();
}
