#pragma once

class Features;

// Colour Table: changes the colours that the indexes of an indexed image stand for.
void InstallColorTable(Features& features);
