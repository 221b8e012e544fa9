#pragma once

#include <atomic>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "platform/input.h"
#include "platform/testing/monkey/dice.h"
#include "platform/testing/monkey/reachable.h"

namespace platform {

class Hands;
class Window;
namespace qt {
enum class Pause;
}

// Plays somebody who tries everything and has no plan, through the same gate as real input. It acts whenever
// the program pauses, whatever loop, drag or work that is in, and it alone moves the clock: the same seed
// does the same.
class RandomUser {
public:
  explicit RandomUser(uint64_t seed);
  ~RandomUser();

  // Runs `program` with this user in front of it, until it returns or the turns are used up; then all loops
  // end.
  void Play(int turns, const std::function<void()>& program);

  // Asked before each action while nothing is open and no button is down. It may take the turn for itself.
  std::function<bool(Dice& dice)> atRest = [](Dice&) { return false; };
  // Told in words of all that is done.
  std::function<void(const std::string& action)> note = [](auto&) {};
  // The program can no longer be used; must not return.
  std::function<void(const std::string& complaint)> giveUp;
  // For fields, besides numbers and nonsense.
  std::vector<std::string> words;

  // Somewhere in the work area, as from a file manager.
  void DropFiles(const std::vector<std::filesystem::path>& files);

  // In the active photo, with the tool in hand. False if there is no photo.
  bool DragOverPhoto();
  void ChooseFromMenuBar();
  // On something that the window names. False if nothing there is enabled.
  bool ClickIn(const Window& window);

  // Leaves the program alone for so many ticks.
  void Wait(int ticks) { ticksToPass_ = ticks; }

  int Turn() const { return turn_; }
  bool IsOver() const { return turn_ >= lastTurn_; }
  // Grows as long as the program lets the user do anything, or looks whether he wants to.
  const std::atomic<uint64_t>& Pulse() const { return pulse_; }

private:
  using Step = std::function<void()>;
  struct Chances {
    int taken = 0;
    int offered = 0;
    auto operator<=>(const Chances&) const = default;
  };

  bool OnPause(qt::Pause pause);
  bool LookOnAtWork();
  void TakeTurn(qt::Pause pause);
  void ActInMenu();
  void ActInDialog();
  void ActInFrame();
  void ActDuringTracker();
  void GetOutOfDialog();

  void ClickOn(const Reachable& target);
  void DragWithin(const LongRect& area, const std::string& name);
  void FillField(const Reachable& field);
  void PressSomeKey(bool isForDialog);
  void PlanText(const std::string& text);
  void Close();

  size_t ChooseRare(const std::vector<std::string>& names);
  std::string SomeText();
  Modifiers SomeModifiers(int percent);
  LongPoint PointIn(const LongRect& area);
  LongPoint MiddleOf(const LongRect& area);
  bool ChooseReachable(const std::vector<Reachable>& all, std::initializer_list<Reachable::Kind> kinds,
                       Reachable& chosen);

  const std::unique_ptr<Hands> hands_;
  Dice dice_;
  const uint64_t seed_;
  int turn_ = 0;
  int lastTurn_ = 0;
  std::deque<Step> plan_;
  std::map<std::string, Chances> chances_;
  int ticksToPass_ = 0;
  int timerTicks_ = 0;
  int turnsInDialogs_ = 0;
  int pollsWithoutButton_ = 0;
  int pollsOfWork_ = 0;
  std::atomic<uint64_t> pulse_ = 0;
};

}  // namespace platform
