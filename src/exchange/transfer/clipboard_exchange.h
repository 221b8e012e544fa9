#pragma once

// Lets the clipboard's pixels and words out, if the preferences allow it, and other programs' pictures in.
void InstallClipboardExchange();
