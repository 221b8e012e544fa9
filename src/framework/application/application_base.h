#pragma once

#include <memory>

#include "foundation/services.h"
#include "framework/documents/document_list.h"
#include "framework/events/event_loop.h"

class Features;

// The one application: the loop with the documents and the features.
class TApplicationBase : public TEventLoop {
public:
  // The frame must outlive the application. Foundation's services are the application's meanwhile.
  TApplicationBase(platform::Frame& frame, MenuBarNumber menuBar);
  ~TApplicationBase() override;

  TDocumentList& Documents() { return documents_; }

  // Ends the loops, unless a document stays open or work from outside has come meanwhile.
  void Quit();

protected:
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;
  void TargetActiveDocument() override;
  void CommandsPerformed() override;

  // Whether opening a document may be offered now.
  bool HasRoomForDocument();

private:
  enum class ClosingOrder { kOldestFirst, kActiveFirst };

  platform::Verdict LookAtInput(const platform::InputEvent& event, const platform::InputTarget& target);
  bool CloseDocumentWindows(ClosingOrder order);
  void InstallServices();

  ScopedValue<Services> services_;
  std::unique_ptr<Features> features_;
  TDocumentList documents_;
  platform::InputFilter inputFilter_;
};

TApplicationBase& Application();
