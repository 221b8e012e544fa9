#pragma once

#include <chrono>
#include <future>
#include <optional>
#include <thread>
#include <utility>

// Does the work on a thread of its own, for which nothing waits when the program ends: for what may never
// come back, such as a question to a folder of a computer that is off. The work must own all that it uses.
template <typename Work>
auto RunDetached(Work work) {
  std::packaged_task<decltype(work())()> task(std::move(work));
  auto result = task.get_future();
  std::thread(std::move(task)).detach();
  return result;
}

// Nothing if the answer takes longer.
template <typename Question>
auto AskWithin(std::chrono::milliseconds patience, Question question) -> std::optional<decltype(question())> {
  auto answer = RunDetached(std::move(question));
  if (answer.wait_for(patience) != std::future_status::ready) return std::nullopt;
  return answer.get();
}
