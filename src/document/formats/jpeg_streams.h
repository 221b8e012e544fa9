#pragma once

// Between the codec and the tiles of channels. The channels are the first of their set, one for each
// component, of 8 bits and with equal bounds. Progress is shown and Escape cancels.

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "jpeg/ascii85.h"
#include "jpeg/decoder.h"
#include "jpeg/encoder.h"
#include "pixels/channel_set.h"
#include "pixels/flat_buffer.h"
#include "pixels/transform/flip.h"

class TByteWriter;

// PostScript and PDF hold their JPEG data as text.
enum class JPEGWrapping { kNone, kAscii85 };

class TJPEGInputStream {
public:
  // Reads the header. `file` must outlive the stream.
  explicit TJPEGInputStream(std::span<const uint8_t> file, JPEGWrapping wrapping = JPEGWrapping::kNone);

  const jpeg::Header& GetHeader() const { return decoder_.GetHeader(); }
  LongPoint StoredSize() const { return {decoder_.Rows(), decoder_.Columns()}; }

  // For a thread that has time before there are channels: see jpeg::Decoder.
  void Prepare() { decoder_.Prepare(); }
  // The channels are new, and have the size of the upright image.
  void ReadImage(const ChannelSet& channels, Flips flips);

private:
  void ReadIntoTiles(const ChannelSet& channels);
  void ReadAndTurn(const ChannelSet& channels, Flips flips);
  int Components() const { return GetHeader().info.components; }

  std::vector<uint8_t> unwrapped_;
  jpeg::Decoder decoder_;
};

class TJPEGOutputStream {
public:
  // The writer must outlive the stream, and is flushed by its owner.
  TJPEGOutputStream(TByteWriter& writer, const jpeg::JPEGCompressParams& params,
                    JPEGWrapping wrapping = JPEGWrapping::kNone);

  // All of it, up to the end mark.
  void WriteImage(const ChannelSet& channels);

private:
  jpeg::ByteSink OpenSink(TByteWriter& writer, JPEGWrapping wrapping);
  bool WriteFromTiles(const ChannelSet& channels, const LongRect& band);
  void WriteFromCopy(const ChannelSet& channels, const LongRect& band);

  int components_;
  std::optional<jpeg::Ascii85Encoder> ascii85_;
  jpeg::Encoder encoder_;
};

// Rows for the codec that lie outside any channel.
class TJPEGBand {
public:
  TJPEGBand(LongPoint size, int components);

  Plane PlaneOf(int component) const;

  // The band as the one tile that the decoder or the encoder takes.
  template <typename Tile>
  Tile As() const {
    Tile tile{.rowBytes = size_.h, .columns = size_.h};
    for (int component = 0; component < components_; ++component)
      tile.planes[component] = PlaneOf(component).data;
    return tile;
  }

private:
  LongPoint size_;
  int components_;
  TTempBuffer memory_;
};
