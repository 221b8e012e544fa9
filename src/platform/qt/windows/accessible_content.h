#pragma once

namespace platform::qt {

// From now on a screen reader finds Window::NamedParts among the controls of each window, and can press them.
// It hears the names of fields, and can set sliders.
void InstallAccessibleContent();

}  // namespace platform::qt
