#pragma once

// Tells printing where the panels of a card lie, and draws artwork afresh at the printer's resolution.
void InstallProjectPrinting();
