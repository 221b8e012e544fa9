#pragma once

#include "core/signal.h"

class TCommand;

// How a test counts commands, also those that change nothing.
Signal<const TCommand&>& CommandStarts();
