#pragma once

#include <string>

#include "document/image/document_preferences.h"
#include "document/image/image_data.h"

class TSettingsRecord;

LongPoint SizeOfNewImage(const NewImageSettings& settings);
ChannelLayout LayoutOfNewImage(const NewImageSettings& settings);
// Whether the dialog would accept them.
bool IsNewImageValid(const NewImageSettings& settings);

// Cancel fails silently.
void RunNewImageDialog(NewImageSettings& settings, std::string& title, TSettingsRecord& position);
