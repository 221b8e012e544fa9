#pragma once

class Features;

// Add Words, the tool that is current while words have handles, and the click that gives them some.
void InstallWordsTool(Features& features);
