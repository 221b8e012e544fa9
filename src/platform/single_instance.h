#pragma once

#include <chrono>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct CommandLine {
  std::filesystem::path workingFolder;  // relative paths among the arguments start here
  std::vector<std::string> arguments;   // without the program's name
  std::string startNotice = {};         // the desktop's name for this start; see StartNotice

  friend bool operator==(const CommandLine&, const CommandLine&) = default;
};

// What the desktop calls the start of this process, if it was asked to tell. Whoever shows a window for it
// may come forward.
std::string StartNotice();

// Sees to it that a user runs the program once: a later start hands its command line to the running one
// and ends. Only processes of the same user are heard, and a crash leaves nothing that blocks a new start.
class SingleInstance {
public:
  enum class Outcome {
    kOnlyInstance,  // go on, and keep this object to the very end
    kHandedOver,
    kLeftWaiting,  // another instance is busy, or hangs: it finds the command line when it goes on
    kNoAnswer,     // another instance neither listened nor ended in time
  };

  // Waits for an instance that is still starting or already ending. Where the folder is unusable there
  // is no telling, and the program starts.
  SingleInstance(const std::filesystem::path& folder, const CommandLine& commandLine,
                 std::chrono::milliseconds patience = std::chrono::seconds(25));
  SingleInstance(const SingleInstance&) = delete;
  SingleInstance& operator=(const SingleInstance&) = delete;
  ~SingleInstance();

  Outcome GetOutcome() const { return outcome_; }

  // For the event loop to watch: readable while a later start waits. -1 when nobody is listened to.
  int Descriptor() const { return listener_; }
  // The command line of the next start that waits, if one does.
  std::optional<CommandLine> TakeCommandLine();

  // The program is going to end. Starts that were not taken yet, and later ones, wait and then run by
  // themselves. Stop watching the descriptor first.
  void StopListening();

private:
  Outcome Claim(const CommandLine& commandLine, std::chrono::steady_clock::time_point deadline);

  int folder_ = -1;
  int lock_ = -1;
  int listener_ = -1;
  Outcome outcome_ = Outcome::kOnlyInstance;
};

}  // namespace platform
