// Qt converts large images on threads of its own, and waits for them in a way that the sanitiser cannot see.
// This hides only the calls that those libraries make themselves, such as their memcpy; never an access of
// ours.
extern "C" const char* __tsan_default_suppressions() {
  return "called_from_lib:libQt6Core.so\n"
         "called_from_lib:libQt6Gui.so\n"
         "called_from_lib:libglib-2.0.so\n";
}
