#pragma once

#include <cstdint>

#include "core/four_char_code.h"

class TByteReader;
class TByteWriter;

// What one feature remembers between runs. One whose code is kBlankCode is not stored.
class TPreferenceSection {
public:
  // It reads the versions from `oldestReadable` to `version`; by default only its own.
  TPreferenceSection(FourCharCode code, int16_t version, int16_t oldestReadable = 0)
      : code_(code), version_(version), oldestReadable_(oldestReadable ? oldestReadable : version) {}
  TPreferenceSection(const TPreferenceSection&) = delete;
  TPreferenceSection& operator=(const TPreferenceSection&) = delete;
  virtual ~TPreferenceSection() = default;

  FourCharCode Code() const { return code_; }
  int16_t Version() const { return version_; }
  bool IsStored() const { return code_ != kBlankCode; }
  bool CanRead(int16_t version) const { return oldestReadable_ <= version && version <= version_; }

  // Reads a body of the given version. Without a reader, sets the defaults.
  void ReadFrom(TByteReader* reader, int16_t storedVersion = 0) {
    storedVersion_ = storedVersion;
    Read(reader);
  }

  // The reader ends where the body does. Any failure marks the file as damaged, and then every section is
  // read again, without a reader: the defaults must replace all that was read before.
  virtual void Read(TByteReader* /*reader*/) {}
  virtual void Write(TByteWriter& /*writer*/) {}

protected:
  // Of the body that Read is given.
  int16_t StoredVersion() const { return storedVersion_; }

private:
  FourCharCode code_;
  int16_t version_;
  int16_t oldestReadable_;
  int16_t storedVersion_ = 0;
};
