#pragma once

#include <string>

// Shows a page in the user's browser, or tells them that there is none. Any address but one of http or https
// fails, for the desktop would also run programs and open files.
void OpenInBrowser(const std::string& address);
