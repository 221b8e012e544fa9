/*
 * Runs a built binary as a child process and watches it from outside. The child reports that it is
 * ready with a byte through a pipe, and its error output goes to a file in memory. The exit code
 * is recorded in one place, Reap, on which waiting, asking and signalling rely.
 */
#include "app/testing/program_process.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

#include "core/scope_guard.h"
#include "platform/folders.h"

namespace {

constexpr int kReadyDescriptor = 100;

void Check(int error) {
  if (error != 0) throw std::system_error(error, std::generic_category(), "starting a program");
}

}  // namespace

std::filesystem::path BuiltProgram(const std::string& name) {
  return platform::ProgramFolder() / name;
}

ProgramProcess::ProgramProcess(std::vector<std::string> arguments, const std::filesystem::path& binary) {
  int readyPipe[2];
  if (pipe2(readyPipe, O_CLOEXEC) != 0) Check(errno);
  // Only the child may keep a writing end. Otherwise the read in WaitUntilReady would not end if
  // the child died early.
  const ScopeExit closeChildsEnd([&] { close(readyPipe[1]); });
  ready_ = readyPipe[0];
  errors_ = memfd_create("errors", MFD_CLOEXEC);

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  const ScopeExit destroyActions([&] { posix_spawn_file_actions_destroy(&actions); });
  // The duplicate lacks the close-on-exec flag and so stays open in the new program, while the
  // original is closed.
  posix_spawn_file_actions_adddup2(&actions, readyPipe[1], kReadyDescriptor);
  posix_spawn_file_actions_adddup2(&actions, errors_, STDERR_FILENO);

  // Our own environment must not change: other threads read it.
  std::string announce = "BREVANTO_READY_FD=" + std::to_string(kReadyDescriptor);
  std::vector<char*> environment = {announce.data()};
  for (char** entry = environ; *entry; ++entry) environment.push_back(*entry);
  environment.push_back(nullptr);

  // Comes before the pointers are taken, since inserting moves the strings.
  arguments.insert(arguments.begin(), binary);
  std::vector<char*> words;
  for (std::string& argument : arguments) words.push_back(argument.data());
  words.push_back(nullptr);
  Check(posix_spawn(&id_, binary.c_str(), &actions, nullptr, words.data(), environment.data()));
}

ProgramProcess::~ProgramProcess() {
  Signal(SIGKILL);
  WaitForExit();
  close(ready_);
  close(errors_);
}

bool ProgramProcess::WaitUntilReady() {
  char byte = 0;
  return TEMP_FAILURE_RETRY(read(ready_, &byte, 1)) == 1;
}

void ProgramProcess::Signal(int number) {
  // Once the child is reaped, its id may belong to another process.
  if (!exitCode_) kill(id_, number);
}

bool ProgramProcess::HasEnded() {
  Reap(WNOHANG);
  return exitCode_.has_value();
}

int ProgramProcess::WaitForExit() {
  Reap(0);
  return exitCode_.value_or(-1);
}

std::string ProgramProcess::ErrorOutput() {
  WaitForExit();
  std::string text(lseek(errors_, 0, SEEK_END), '\0');
  if (pread(errors_, text.data(), text.size(), 0) < 0) Check(errno);
  return text;
}

void ProgramProcess::Reap(int options) {
  int status = 0;
  // With WNOHANG a running child gives 0 and not its id, so nothing is recorded yet.
  if (exitCode_ || TEMP_FAILURE_RETRY(waitpid(id_, &status, options)) != id_) return;
  // An end by a signal has no exit status and counts as -1.
  exitCode_ = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
