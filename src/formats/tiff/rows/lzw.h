#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// LZW as TIFF has it: codes of 9 to 12 bits, the top bit first.
namespace tif {

constexpr size_t MostLZWBytes(size_t plainBytes) {
  return 2 * plainBytes + 16;
}

// One whole strip. `to` needs room for MostLZWBytes; answers how much of it was used.
size_t EncodeLZW(std::span<const uint8_t> bytes, uint8_t* to);

// Takes a strip in as many helpings as its caller likes, so that one of any size needs little memory.
class LZWDecoder {
public:
  LZWDecoder();

  void StartStrip();
  // Fills all of `to`, and answers how many of the packed bytes that took: the next call goes on behind them.
  // Nothing if they are damaged or end too early.
  std::optional<size_t> DecodeLZW(std::span<const uint8_t> packed, std::span<uint8_t> to);

private:
  // Every string was put out before, so it is a place in the history.
  struct String {
    uint32_t start;
    uint32_t length;
  };
  struct State {
    uint64_t bits = 0;
    int bitCount = 0;
    int width = 9;
    uint32_t nextCode = 258;
    uint32_t previousLength = 0;  // 0 right after a clear code
  };

  void ForgetWhatIsOver();
  bool DecodeStrings(std::span<const uint8_t>& packed, size_t wanted);

  std::array<String, 4096> strings_;
  std::vector<uint8_t> history_;  // the single bytes, then all since the last clear code
  size_t taken_ = 0;
  size_t filled_ = 0;
  State state_;
};

}  // namespace tif
