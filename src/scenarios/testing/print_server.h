#pragma once

#include <filesystem>
#include <string>

#include "app/testing/private_home.h"
#include "app/testing/program_process.h"

// While it lives, this process prints to a service of its own, with the queues of scripts/print-server.
class PrintServer {
public:
  // Returns when it listens.
  PrintServer();
  ~PrintServer();

  // Jobs count from 1. The file is there once the printer has got all of it.
  std::filesystem::path JobFile(int job) const { return folder_ / "out" / std::to_string(job); }
  std::string JobOptions(int job) const;
  // Of all queues: those that wait, and those that are done.
  int CountJobs() const;
  // From now on it answers nobody.
  void Freeze();

private:
  TemporaryFolder folder_;
  ScopedEnvironment address_{"CUPS_SERVER", folder_ / "socket"};
  ProgramProcess process_;
};
