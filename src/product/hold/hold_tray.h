#pragma once

class Features;
class TImageDocument;

// Asks for a name and puts a copy into the tray. Fails, silently after Cancel, unless the copy is on the
// disk.
void SaveDocumentToHold(TImageDocument& document);

// The palette, which shows itself while the tray has photos, and its commands.
void InstallHoldTray(Features& features);
