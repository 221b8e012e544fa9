#pragma once

namespace platform {

class Window;

// For the judge of an InputFilter that takes an event because its window closes now: the event comes back at
// the loop's next turn, as if the user had only then done it. A key that was typed into the closed window
// goes to the one that is in front by then.
void RepeatInput();
// For one that takes a key which belongs to this window: it comes back as if it had been typed there.
void RepeatKeyIn(Window& window);

}  // namespace platform
