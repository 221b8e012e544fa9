#pragma once

class Features;
class TImageView;

// Add Words, the tool that is current while words have handles, and the click that gives them some.
void InstallWordsTool(Features& features);

// Opens the dialog for the words that are picked by then.
void PostRetyping(TImageView& view);
