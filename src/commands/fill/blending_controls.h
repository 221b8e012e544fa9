#pragma once

#include "compositing/blend_settings.h"

class Form;
class TImageView;

// Binds a dialog's pop-up 'mode', whose menu shows `modes`, its number 'opac' and its check box 'clip', which
// keeps the transparency. Modes that the view's target does not allow are greyed, and such a one in the
// settings becomes the normal one.
void BindBlendingControls(Form& form, const TImageView& view, BlendModeList modes, BlendSettings& settings);
