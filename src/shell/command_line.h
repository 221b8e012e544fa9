#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "platform/single_instance.h"

// What a start of the program asks for.
struct StartRequest {
  std::vector<std::filesystem::path> paths;  // to be opened
  bool print = false;                        // each of them, once it is open
  bool skipsGuidance = false;  // they are opened as they are, without the questions of the guided pages
  std::string acquireSource;   // the scanner or camera to get a photo from

  friend bool operator==(const StartRequest&, const StartRequest&) = default;
};

// A switch is a whole argument. "-Embedding" and all after it are passed over. With "-t" nothing is asked
// for; else the first there is of "-p" (print),
// "-u" (open without guidance) and "-a" (acquire) counts, with the arguments after it.
StartRequest ParseCommandLine(const platform::CommandLine& commandLine);

enum class RegistrationRequest { kRegister, kUnregister };
// "-REGSERVER" or "-UNREGSERVER", in any case: the program does that and nothing else.
std::optional<RegistrationRequest> FindRegistrationSwitch(const platform::CommandLine& commandLine);

// The first argument that starts with "-" and is neither a switch, nor a file, nor part of a source's name.
std::optional<std::string> FindUnknownSwitch(const platform::CommandLine& commandLine);
