#pragma once

// Lets the dialog of Colour Variations name its pictures.
void RegisterVariationClass();
