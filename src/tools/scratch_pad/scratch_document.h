#pragma once

#include "document/image/image_document.h"

class TByteReader;
class TByteWriter;

// The small RGB image of the scratch pad. It is in no list of documents, so the application holds its Undo.
class TScratchDocument : public TImageDocument {
public:
  TScratchDocument();

  TUndoTarget* GetContext() override;
  // Ends Undo, deposits what floats and drops the selection. All the others begin with it.
  void Settle();

  void FillWithBackground();
  // The hues from left to right; white at the top, black at the bottom.
  void FillWithSpectrum();

  // After a failure the pixels are as they were.
  void ReadChannels(TByteReader& reader);
  // With what floats, as it is seen.
  void WriteChannels(TByteWriter& writer) const;

private:
  void ReplaceChannels(const ChannelSet& channels);
};
