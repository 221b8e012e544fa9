#pragma once

#include <filesystem>
#include <string>

#include "app/testing/private_home.h"
#include "app/testing/program_process.h"

// Printers and scanners as people have them today, on the network and without a driver of their own. A test
// asks first whether the machine has what they need:
//
//   if (const std::string missing = DriverlessPrinter::Missing(); !missing.empty()) GTEST_SKIP() << missing;

// The queue "Driverless" of the print service that this process uses. Unless a job says otherwise, it prints
// on both sides.
class DriverlessPrinter {
public:
  static std::string Missing();
  // Returns when it can be printed to.
  DriverlessPrinter();

  // What came out, once it is whole. Jobs count from 1.
  std::filesystem::path JobFile(int job) const { return folder_ / std::to_string(job); }
  // "one-sided", as the printer was told.
  std::string SidesOfJob(int job) const;

private:
  TemporaryFolder folder_;
  std::string port_;
  ProgramProcess bus_;
  ProgramProcess printer_;
};

// "Acme Scan 5" is the only scanner that is found. All its scans are this JPEG.
class NetworkScanner {
public:
  static std::string Missing();
  NetworkScanner(const std::filesystem::path& home, const std::filesystem::path& page);

private:
  ProgramProcess process_;
};
