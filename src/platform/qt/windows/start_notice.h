#pragma once

#include <string>

class QWidget;

namespace platform::qt {

// Asks the desktop for the keyboard on behalf of a start of the program, and ends the start's notice: the
// desktop would go on showing that something is being opened. An empty notice only asks.
void ActivateForStart(QWidget& topLevel, const std::string& notice);

}  // namespace platform::qt
