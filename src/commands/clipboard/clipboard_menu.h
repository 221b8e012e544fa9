#pragma once

class Features;

// Cut, Copy, Paste and Paste Into, in the Edit menu, as buttons and for a picked layer.
void InstallClipboardCommands(Features& features);
