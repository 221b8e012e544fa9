#pragma once

#include <chrono>
#include <functional>

class QWidget;

// The inside of platform/event_loop.h.
namespace platform::qt {

// From the Host, once Qt runs and before it ends.
void StartLoop();
void StopLoop();

// For the loop's own rounds, which dispatch.cpp puts in order. Answers whether there was one.
bool RunPostedCall();
// Then, if nobody has anything to do, timers have theirs, or all rest until something happens.
void GiveTurnToQt(bool mayRest);

// Keeps a desktop window that was just resized off the screen until the program has had its turn to lay it
// out and paint it, or polls.
void HoldDrawing(QWidget& topLevel);
// Puts all changed widgets on the screen.
void FlushDrawing();
// Lets Qt do what it has to: take input to the gate, paint widgets, post notices.
void FetchEvents();
// The same, after resting until something happens or the time is over.
void WaitForEvents(std::chrono::milliseconds longest);

// For a callback of Qt that needs the program's answer at once. The call is made only if Qt was entered by
// the loop itself, and not by a poll in the middle of the program's work.
void RunIfLoopRests(const std::function<void()>& call);

enum class Pause { kIdle, kDrag, kTracker, kWork };

// FetchEvents for a program that keeps the loop from running. Answers what the pause hook did.
bool Poll(Pause pause = Pause::kWork);

// How a test plays the user: called at every poll, and whenever the loop has only timers left. It answers
// whether it did anything. The hook that was there before is handed back.
using PauseHook = std::function<bool(Pause)>;
PauseHook SetPauseHook(PauseHook hook);
bool IsTimerDueBy(std::chrono::steady_clock::time_point time);

}  // namespace platform::qt
