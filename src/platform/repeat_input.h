#pragma once

namespace platform {

// For the judge of an InputFilter that takes an event because its window closes now: the event comes back at
// the loop's next turn, as if the user had only then done it. A key goes to the window that is in front by
// then.
void RepeatInput();

}  // namespace platform
