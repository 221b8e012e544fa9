#pragma once

#include <string>

// Shows a page in the user's browser; if none can be started, an alert follows from the loop. The address is
// one of http or https, or the whole path of a page in the program's folder. Any other fails, for the desktop
// would also run programs and open files.
void OpenInBrowser(const std::string& address);
