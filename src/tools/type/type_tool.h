#pragma once

class Features;

// The tool, and Painted Lettering, which does without the click.
void InstallTypeTool(Features& features);
