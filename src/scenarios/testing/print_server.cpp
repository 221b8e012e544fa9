/*
 * Runs the print service as a child process and reads what it printed from files in its folder.
 */
#include "scenarios/testing/print_server.h"

#include <signal.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>

// address_ is declared before process_, so CUPS_SERVER is already set when the process starts.
PrintServer::PrintServer() : process_({folder_.Path()}, SCRIPTS_FOLDER "/print-server") {
  while (!std::filesystem::exists(folder_ / "socket")) {
    if (process_.HasEnded()) throw std::runtime_error("no print server: " + process_.ErrorOutput());
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
}

PrintServer::~PrintServer() {
  // So that it ends what it has started.
  process_.Signal(SIGCONT);
  // A process stopped by Freeze() handles this only after the SIGCONT above.
  process_.Signal(SIGTERM);
  process_.WaitForExit();
}

std::string PrintServer::JobOptions(int job) const {
  const std::vector<uint8_t> text = BytesOfFile(JobFile(job) += ".options");
  return {text.begin(), text.end()};
}

int PrintServer::CountJobs() const {
  // lpstat writes a line for each job, sent to the error output because that is what gets read
  // below.
  ProgramProcess listing({"-c", "lpstat -W all -o >&2"}, "/bin/sh");
  return static_cast<int>(std::ranges::count(listing.ErrorOutput(), '\n'));
}

void PrintServer::Freeze() {
  process_.Signal(SIGSTOP);
}
