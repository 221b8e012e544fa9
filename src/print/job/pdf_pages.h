#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "print/job/printer_device.h"
#include "print/job/printer_page.h"

class TDiskFile;
class TDeflateStream;

// How a page that is printed sideways lies in the file.
enum class SheetTurn { kAsLookedAt, kAsFed };

// Writes pages into an empty file as they come. The file is a PDF once the job has ended.
class PdfPages : public PrinterDevice {
public:
  PdfPages(TDiskFile& file, const PrinterPage& page, SheetTurn turn);
  ~PdfPages() override;

  void BeginPage() override;
  void Fill(const LongRect& rect, RGB8 color) override;
  void BeginMap(LongPoint size, int bytesPerPixel) override;
  void AddRows(std::span<uint8_t> rows) override;
  void EndMap(std::span<const MapPlace> places) override;
  void EndPage() override;
  void EndJob() override;

private:
  struct OpenMap {
    int object = 0;
    int32_t width = 0;
    int bytesPerPixel = 0;
    int64_t start = 0;
    std::unique_ptr<TDeflateStream> deflater;
  };

  void Write(std::span<const uint8_t> bytes);
  void Write(std::string_view text);
  // These answer the number of the object.
  int BeginObject();
  int AddObject(const std::string& body);
  std::string DotsToPoints() const;

  TDiskFile& file_;
  PrinterPage page_;
  bool isTurned_;
  int64_t position_ = 0;
  std::vector<int64_t> objectPositions_;
  std::vector<int> pageObjects_;
  std::string content_;  // of the open page
  std::string pictures_;
  OpenMap map_;
};
