/*
 * Records the calls of a print job by page, to be looked at afterwards. Calls have to come in a
 * printer's order, since rows and places go to the latest map of the latest page, and back() needs
 * one to be there.
 */
#pragma once

#include <optional>
#include <vector>

#include "print/job/printer_device.h"

// Keeps all that it is sent.
class RecordingPrinter final : public PrinterDevice {
public:
  struct Map {
    RGB8 At(LongPoint pixel) const {
      const uint8_t* first = &bytes.at(size_t((pixel.v * size.h + pixel.h) * bytesPerPixel));
      // Pixels are interleaved: 3 bytes give offsets 0, 1 and 2, while 1 byte gives 0 three times
      // and so a grey.
      return {first[0], first[bytesPerPixel / 3], first[bytesPerPixel / 3 * 2]};
    }

    LongPoint size;
    int bytesPerPixel = 0;
    std::vector<uint8_t> bytes = {};
    std::vector<MapPlace> places = {};
  };
  struct Page {
    std::optional<RGB8> background;
    std::vector<Map> maps;
    bool hasEnded = false;
  };

  void BeginPage() override { pages.emplace_back(); }
  // The rectangle is dropped, and a later fill of the same page replaces the colour.
  void Fill(const LongRect&, RGB8 color) override { pages.back().background = color; }
  void BeginMap(LongPoint size, int bytesPerPixel) override {
    pages.back().maps.push_back({size, bytesPerPixel});
  }
  void AddRows(std::span<uint8_t> rows) override {
    std::vector<uint8_t>& bytes = pages.back().maps.back().bytes;
    bytes.insert(bytes.end(), rows.begin(), rows.end());
  }
  void EndMap(std::span<const MapPlace> places) override {
    pages.back().maps.back().places.assign(places.begin(), places.end());
  }
  void EndPage() override { pages.back().hasEnded = true; }
  void EndJob() override { hasEnded = true; }

  std::vector<Page> pages;
  bool hasEnded = false;
};
