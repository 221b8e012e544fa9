#pragma once

#include <functional>

class Form;

// Binds the check box 'merg', with which a tool takes its pixels from all layers that are seen.
void BindSampleMerged(
    Form& form, bool& samplesMerged, std::function<bool()> applies = [] { return true; });
