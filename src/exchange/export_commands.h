#pragma once

class Features;

// Save a Copy in one format that is already chosen: for other people, whatever layers the photo has.
void InstallExportCommands(Features& features);
