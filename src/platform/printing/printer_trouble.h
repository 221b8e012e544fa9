#pragma once

#include "platform/printing/print_service.h"

namespace platform {

class CupsQueue;

// Asks the printer itself where it can, since its queue only hears of it while a job runs.
PrinterTrouble FindPrinterTrouble(const CupsQueue& queue);

}  // namespace platform
