#pragma once

#include <memory>

#include "app/editor_application.h"
#include "platform/session.h"
#include "platform/single_instance.h"
#include "shell/main_frame.h"

// All that stands on the platform's Host, made in the order of start-up and ended in the opposite one.
class Program {
public:
  // Fails silently when the user has been told why there will be no start.
  Program();
  ~Program();
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;

  TMainFrame& Frame() { return *frame_; }
  TEditorApplication& Editor() { return *application_; }

  // Shows the frame. What the command line asks for is done as soon as the application's loop runs.
  void Start(const platform::CommandLine& commandLine);
  // The same for the command line of a later start.
  void TakeOver(const platform::CommandLine& commandLine);
  // The preferences, and the frame's place.
  void SaveState();
  platform::SessionHandlers SessionHandlers();

private:
  std::unique_ptr<TMainFrame> frame_;
  std::unique_ptr<TEditorApplication> application_;
};
