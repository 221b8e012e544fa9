#pragma once

class Features;

// Photo Size and Add a Margin.
void InstallResize(Features& features);
