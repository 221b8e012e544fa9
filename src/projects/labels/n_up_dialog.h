#pragma once

class Features;
class TImageDocument;

// Asks how many copies go on the sheet, which is the current paper at first, and prints them. Cancel is a
// silent failure.
void RunNUpDialog(TImageDocument& document);

// Reads the sheets anew, and makes the one current that the project in front is meant for.
void StartWithPaperOfFrontDocument();

void InstallNUp(Features& features);
