#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>

namespace resource_compiler {

struct Location {
  std::filesystem::path file;
  int line = 0;

  std::string Text() const { return file.string() + ":" + std::to_string(line); }
};

// One or more refusals, a line for each, in the form that editors understand.
class SourceError : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};

// `problem` says what is wrong, then what would be right.
[[noreturn]] inline void Refuse(const Location& where, const std::string& problem) {
  throw SourceError(where.Text() + ": error: " + problem + "\n");
}

// Runs `step` for each of `things`, also after a refusal, so that one build shows all mistakes.
template <typename Things, typename Step>
void ForEachGatheringErrors(const Things& things, Step step) {
  std::string errors;
  for (const auto& thing : things) {
    try {
      step(thing);
    } catch (const SourceError& error) {
      errors += error.what();
    }
  }
  if (!errors.empty()) throw SourceError(errors);
}

}  // namespace resource_compiler
