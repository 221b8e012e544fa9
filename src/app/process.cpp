/*
 * Carries the process from its command line to its exit code. ProgramMain first deals with
 * registration and unknown switches, then finds out whether another instance is running, opens the
 * resources, checks for a display and calls RunProgram. That builds the host and the program, runs
 * the event loop once until the start has settled and again until the end, and saves the state.
 * Failures come back through Protect and are told on standard error and, if there is a display, in
 * a message box.
 */
#include "app/process.h"

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string>
#include <thread>

#include "app/startup.h"
#include "core/failure.h"
#include "formats/jpeg/jpeg_read_ahead.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "platform/desktop.h"
#include "platform/event_loop.h"
#include "platform/folders.h"
#include "platform/host.h"
#include "shell/command_line.h"
#include "shell/registration.h"

namespace {

// These are needed when there are no resources to take them from.
const platform::ProgramNames kNames = {.shown = "Quillamoren Brevanto", .file = "brevanto"};
constexpr char kMessageCaption[] = "Orvek Quillamoren";
constexpr char kUsage[] = R"(
  brevanto [PHOTO...]    opens the photos
  brevanto -u PHOTO...   opens them without guidance
  brevanto -p PHOTO...   opens and prints them
  brevanto -a SOURCE     gets a photo from the scanner or camera of that name
  brevanto -t            starts, and passes over all other arguments
  brevanto -regserver    puts the program into the desktop's menu, as every start does
  brevanto -unregserver  takes it out again)";

void Complain(const std::string& text) {
  std::fprintf(stderr, "%s: %s\n", kNames.file.c_str(), text.c_str());
}

// Call it without a Host.
ExitCode FailStart(const std::string& text, ExitCode code = ExitCode::kFailedStart) {
  Complain(text);
  if (platform::HasDisplay()) {
    // This Host exists just for the message box, which is why the caller must not have one.
    const platform::Host host(kNames);
    platform::ShowMessageBox(kMessageCaption, text);
  }
  return code;
}

std::string DescribeFailure(const Failure& failure) {
  // Without an entry in the table the failure's own text stands in; a missing recovery adds
  // nothing.
  return LookUpErrorText(failure.code, kErrorTableReasons).value_or(failure.what()) + " " +
         LookUpErrorText(failure.code, kErrorTableRecoveries).value_or("");
}

ExitCode ChangeRegistration(RegistrationRequest request) {
  // Comes first, because DescribeFailure looks its texts up in the resources. If they cannot be
  // opened, only the failure's detail is left to name.
  if (const auto failure = Protect(OpenResourceLibraries)) {
    Complain("Cannot Load " + UpperCase(failure->detail));
    return ExitCode::kFailedStart;
  }
  const auto failure = Protect([&] {
    request == RegistrationRequest::kRegister ? RegisterServer(platform::ProgramFile()) : UnregisterServer();
  });
  if (failure) Complain((failure->detail.empty() ? "" : failure->detail + ": ") + DescribeFailure(*failure));
  return failure ? ExitCode::kFailedStart : ExitCode::kEnded;
}

// Nobody has asked for it, so nobody is told of a failure.
void KeepRegistrationCurrent() {
  std::ignore = Protect([program = platform::ProgramFile()] {
    if (!IsServerRegistered(program)) RegisterServer(program);
  });
}

void AnnounceReadiness() {
  // Whoever starts the program can pass a descriptor's number here and gets one newline on it;
  // without the variable nothing is written.
  const char* text = std::getenv("BREVANTO_READY_FD");
  if (text && write(static_cast<int>(ParseLong(text)), "\n", 1) != 1)
    Complain("BREVANTO_READY_FD is not open.");
}

void RunProgram(platform::SingleInstance& instance, const platform::CommandLine& commandLine) {
  const StartRequest request = ParseCommandLine(commandLine);
  // Made before the host and the program, so that work on the first photo can overlap with their
  // setup. It is dropped once the start has settled.
  std::optional<JPEGReadAhead> readAhead;
  if (!request.paths.empty()) readAhead.emplace(request.paths.front());
  const platform::Host host(kNames);
  Program program;
  const platform::SessionWatch session(program.SessionHandlers());
  program.Start(commandLine);
  // Declared outside the block but after the program and the host: its destructor joins the
  // thread, so the state is saved without waiting for it, yet nothing declared above is destroyed
  // before it has finished.
  std::jthread registration;
  {
    // Several starts may have been handed over by the time this is called, so it takes command
    // lines until none is left.
    const platform::DescriptorWatch laterStarts(instance.Descriptor(), [&] {
      while (const auto handedOver = instance.TakeCommandLine()) program.TakeOver(*handedOver);
    });
    TEditorApplication& application = program.Editor();
    if (application.RunLoopUntil([&] { return application.IsSettled(); })) AnnounceReadiness();
    readAhead.reset();
    // Waits until the start has settled, so that it cannot hold up the first photo.
    registration = std::jthread(KeepRegistrationCurrent);
    // The condition is never met, so only the end of the loop itself leads on from here.
    application.RunLoopUntil([] { return false; });
  }
  // Nothing takes command lines any more once the watch is gone, so listening stops before the
  // state is saved.
  instance.StopListening();
  program.SaveState();
}

}  // namespace

ExitCode ProgramMain(const platform::CommandLine& commandLine) {
  // Registration and wrong switches are settled before the SingleInstance is made, so they never
  // reach a program that is already running.
  if (const auto request = FindRegistrationSwitch(commandLine)) return ChangeRegistration(*request);
  if (const auto unknown = FindUnknownSwitch(commandLine)) {
    Complain("There is no switch " + *unknown + ". The program is started like this:" + kUsage);
    return ExitCode::kFailedStart;
  }

  using Outcome = platform::SingleInstance::Outcome;
  platform::SingleInstance instance(platform::RuntimeFolder(), commandLine);
  switch (instance.GetOutcome()) {
    case Outcome::kOnlyInstance: break;
    case Outcome::kHandedOver: return ExitCode::kEnded;
    case Outcome::kLeftWaiting:
      return FailStart(
          "The program is already running, but busy. What you open appears there when it is done.",
          ExitCode::kNoAnswer);
    case Outcome::kNoAnswer:
      return FailStart("The program is already running, but does not answer.", ExitCode::kNoAnswer);
  }

  // Comes before the test for a display, so a missing library is named even where no window could
  // be shown.
  if (const auto failure = Protect(OpenResourceLibraries)) {
    return FailStart("Cannot Load " + UpperCase(failure->detail));
  }
  if (!platform::HasDisplay()) return FailStart("There is no display to open a window on.");

  // RunProgram's Host is gone when Protect returns, as FailStart requires. A cancelled start gets
  // the exit code of a failed one, but no message.
  const auto failure = Protect([&] { RunProgram(instance, commandLine); });
  if (!failure) return ExitCode::kEnded;
  return failure->IsCancel() ? ExitCode::kFailedStart
                             : FailStart("The program could not start. " + DescribeFailure(*failure));
}
