#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "document/image/image_document.h"

class TOleServerObject;

// The photo of a server object. Saving and closing hand it to the container, without a question.
class TServerDocument : public TImageDocument {
public:
  // From the bytes of one of our own files; a new photo if there are none.
  TServerDocument(TOleServerObject& server, std::span<const uint8_t> contents);

  std::vector<uint8_t> Contents();
  // Null once the container has let go.
  TOleServerObject* Server() const;

  void SaveDocument(SaveKind kind) override;
  void WindowWantsToClose(TWindow& window) override;

protected:
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;
  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;

private:
  bool IsEmbedded() const;
  void UpdateBeforeClosing();

  TWeakRef<TOleServerObject> server_;
};
