#pragma once

// For the tests of formats that other programs know, with GraphicsMagick as the second opinion on pixels.

#include <gtest/gtest.h>

#include <filesystem>
#include <optional>
#include <string>

#include "document/image/image_document.h"
#include "testing/temporary_folder.h"

class FormatFixture : public testing::Test {
protected:
  FormatFixture();

  // In the folder. Throws when the command fails; answers what it printed.
  std::string Shell(const std::string& command) const;
  // Writes "source.pam": noise with alpha, to be converted.
  void PutSource(LongPoint size, int depth = 8) const;

  std::unique_ptr<TImageDocument> Open(const std::string& name) const;
  std::optional<FailureCode> FailureOfOpening(const std::string& name) const;
  // As a copy, in the format that the name says unless one is given.
  void Save(TImageDocument& document, const std::string& name, const TFileFormat* format = nullptr) const;

  enum class Alpha { kTransparency, kIgnored };
  // Whether GraphicsMagick finds the document's merged pixels in the file, in the document's depth. What is
  // wholly see-through may have any colour.
  testing::AssertionResult HoldsPixelsOf(const std::string& name, const TImageDocument& document,
                                         Alpha alpha = Alpha::kTransparency) const;
  // The file is cut short and spoilt at many places. Each time it must open or be refused, without a program
  // error; cut before `wholeUpTo` bytes from its end, it must be refused.
  void ExpectDamageIsSurvived(const std::string& name, size_t wholeUpTo) const;

  TemporaryFolder folder;
};

// Noise in any mode; an indexed image has a table of colours.
std::unique_ptr<TImageDocument> NewPictureInMode(LongPoint size, const ChannelLayout& layout);
