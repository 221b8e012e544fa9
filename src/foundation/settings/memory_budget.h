#pragma once

#include <cstdint>

// The bytes that the program counts as its own: the machine's memory, or less where its control group
// has less, unless "APPLICATIONMEMORY" says otherwise.
int64_t GetApplicationMemory();
// What is kept back for everything but images.
int64_t GetBaseReserve(int64_t applicationMemory);

// The share of the rest that images get.
int GetMemoryUsagePercent();
void WriteMemoryUsagePercent(int percent);

// The bytes that images may take before they go to the scratch disk; at least one megabyte.
int64_t ComputeMemoryBudget();

// False, after an alert, if there is too little memory to start.
bool CheckMemoryAtStartup();
