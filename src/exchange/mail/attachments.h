#pragma once

// The mail program reads an attachment after we have handed it over, perhaps after we have ended. So each
// lies in a folder of its own in the user's cache, until a later start.

#include <filesystem>
#include <string>
#include <string_view>

class TImageDocument;

// "Tom & Ann.kqd" gives "Tom_Ann.jpg". The desktop's scripts and mail programs put the name into command
// lines and addresses, so nothing is left in it that could mean something there.
std::string AttachmentNameFor(std::string_view title);

// A JPEG of the photo as it looks: its own file if that is one, and the photo is as it came. Shows progress,
// and Escape cancels.
std::filesystem::path WriteAttachment(TImageDocument& photo);

// Spares those of the last days, which a draft may still need.
void RemoveOldAttachments();
