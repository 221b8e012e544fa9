#pragma once

class Features;

enum class MemoryDialog {
  kMemoryAndScratchDisks,
  kScratchDisks,     // the user held Ctrl and Alt at the start
  kScratchDiskFull,  // the program can't start with the disks as they are
};

// What the user chooses holds from the next StartVirtualMemory on.
void ShowMemoryDialog(MemoryDialog kind);

// With the memory and the scratch disks of the settings and preferences. If the disks have no room, the user
// may choose others; if those have none either, it fails with kErrScratchFull.
void StartVirtualMemory();

// If the disk with the settings has no room for them. The program works all the same.
void WarnIfNothingCanBeKept();

void InstallMemoryDialog(Features& features);
