#pragma once

enum class SaveKind {
  kSave,    // into the document's file; asks for a name if that can't be
  kSaveAs,  // the new file becomes the document's
  kCopy,    // the document stays as it is
};
