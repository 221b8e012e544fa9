#pragma once

class TDiskFile;
class TImageDocument;

// The pages of a card, calendar or label, as they print on paper without margins. Fills the progress step
// that is open.
void WriteProjectPages(const TImageDocument& project, TDiskFile& file);
