#include "jpeg/decoder.h"

#include <tbb/enumerable_thread_specific.h>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>
#include <tbb/task_group.h>

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/common/markers.h"
#include "jpeg/decoding/marker_reader.h"
#include "jpeg/decoding/pixel_maker.h"
#include "jpeg/decoding/row_finder.h"
#include "jpeg/decoding/scan_decoder.h"

namespace jpeg {
namespace {

// Finding the rows takes all bits to be read once more, and each core to make tables of its own.
constexpr int kCoresToFindRows = 4;
constexpr size_t kBytesToFindRows = 200'000;

// Every block takes at least one bit, so a small file cannot make anybody allocate much.
const Frame& FrameThatFitsItsData(const MarkerReader& markers) {
  const Frame& frame = markers.GetFrame();
  size_t blocks = 0;
  for (int index = 0; index < frame.ComponentCount(); ++index) {
    blocks += size_t{1} * frame.SampleColumns(index) * frame.SampleRows(index) / kBlockSize;
  }
  if (blocks > 8 * markers.ScanData().size()) RaiseFailure(kErrJpegCutShort);
  return frame;
}

// What is left of `data` behind its coded bytes and restart markers.
std::span<const uint8_t> SkipScan(std::span<const uint8_t> data) {
  for (;;) {
    const auto atMarker = SkipCodedData(data);
    data = atMarker;
    const uint8_t marker = TakeMarker(data);
    if (marker < kFirstRestart || marker > kLastRestart) return atMarker;
  }
}

}  // namespace

// Of an image in a single scan, each core decodes MCU rows of its own, while one task finds out where the
// next ones start. With few cores it streams through a ring of two chunks of rows instead: one task decodes
// the next chunk while the others make pixels of the current one. Any other image has its coefficients stored
// whole.
class Decoder::Pipeline {
public:
  Pipeline(std::span<const uint8_t> file, Scale scale, Poll poll)
      : markers_(file),
        frame_(FrameThatFitsItsData(markers_)),
        blockSide_(scale == Scale::kFull ? kBlockSide : 1),
        poll_(std::move(poll)),
        streams_(!frame_.IsProgressive() && markers_.GetScan().components.size() == frame_.components.size()),
        chunkRows_(kGoodBandRows / frame_.McuHeight()),
        store_(frame_, streams_ ? std::min(2 * chunkRows_, frame_.McuRows()) : frame_.McuRows(),
               blockSide_ * blockSide_),
        makers_([this] { return PixelMaker(frame_, blockSide_); }),
        rowDecoders_([this] { return std::make_unique<RowDecoder>(*this); }) {}

  ~Pipeline() { readAhead_.wait(); }

  const Header& GetHeader() const { return markers_.GetHeader(); }
  int Columns() const { return DivideRoundingUp(frame_.columns * blockSide_, kBlockSide); }
  int Rows() const { return DivideRoundingUp(frame_.rows * blockSide_, kBlockSide); }

  void Prepare() {
    if (streams_) {
      rowFinder_.emplace(markers_);
      while (readyRows_ < frame_.McuRows()) {
        if (poll_) poll_();
        TakeNextChunk();
      }
    } else {
      ReadAllScans();
    }
  }

  void ReadBand(std::span<const Tile> tiles, int rows) {
    if (rows < 0 || rows > Rows() - nextRow_ || !TilesSpan(tiles, Columns())) RaiseFailure(kErrBadParameter);
    if (!failure_) failure_ = Protect([&] { FillBand(tiles, nextRow_, nextRow_ + rows); });
    if (failure_) throw *failure_;
    nextRow_ += rows;
  }

private:
  // Reads single rows, each from a place of its own.
  struct RowDecoder {
    explicit RowDecoder(const Pipeline& of)
        : store(of.frame_, 1, of.blockSide_ * of.blockSide_), scan(of.markers_, store) {}

    const CoefficientStore& Read(int row, const ScanDecoder::Place& place) {
      store.Clear(row);
      scan.GoToRow(row, place);
      scan.DecodeRow();
      return store;
    }

    CoefficientStore store;
    ScanDecoder scan;
  };

  void FillBand(std::span<const Tile> tiles, int bandTop, int bandBottom) {
    if (tables_.empty()) Begin();
    const int height = frame_.maxV * blockSide_;
    for (int top = bandTop; top < bandBottom;) {
      while (top == readyRows_ * height) TakeNextChunk();
      const int bottom = std::min(bandBottom, readyRows_ * height);
      tbb::parallel_for(top / height, DivideRoundingUp(bottom, height), [&](int mcuRow) {
        const int first = std::max(top, mcuRow * height);
        const int end = std::min(bottom, (mcuRow + 1) * height);
        PixelMaker& maker = makers_.local();
        maker.Transform(rowFinder_ ? rowDecoders_.local()->Read(mcuRow, places_[mcuRow]) : store_, tables_,
                        mcuRow);
        maker.Put(first - mcuRow * height, end - first, tiles, first - bandTop);
      });
      top = bottom;
    }
  }

  void Begin() {
    if (readyRows_ == 0) {
      if (!streams_) {
        ReadAllScans();
      } else if (tbb::this_task_arena::max_concurrency() >= kCoresToFindRows &&
                 markers_.ScanData().size() >= kBytesToFindRows) {
        rowFinder_.emplace(markers_);
      } else {
        stream_.emplace(markers_, store_);
      }
    }
    for (const QuantisationTable& table : GetHeader().quantisation) tables_.emplace_back(table);
  }

  void ReadAllScans() {
    while (markers_.NextScan(ReadWholeScan())) continue;
    readyRows_ = frame_.McuRows();
  }

  void PollBefore(int mcuRow) const {
    if (poll_ && mcuRow % chunkRows_ == 0) poll_();
  }

  // Answers what is left of the file.
  std::span<const uint8_t> ReadWholeScan() {
    if (blockSide_ == 1 && markers_.GetScan().first > 0) return SkipScan(markers_.ScanData());
    ScanDecoder scan(markers_, store_);
    while (!scan.IsDone()) {
      PollBefore(scan.NextRow());
      scan.DecodeRow();
    }
    return scan.Unread();
  }

  void StartNextChunk() {
    readAhead_.run([this] {
      readAheadFailure_ = Protect([this] {
        if (rowFinder_) return rowFinder_->FindMore();
        for (int row = 0; row < chunkRows_ && !stream_->IsDone(); ++row) {
          store_.Clear(stream_->NextRow());
          stream_->DecodeRow();
        }
      });
    });
  }

  void TakeNextChunk() {
    readAhead_.wait();
    if (readAheadFailure_) throw *readAheadFailure_;
    const int nextRow = rowFinder_ ? rowFinder_->KnownRows() : stream_->NextRow();
    for (; readyRows_ < nextRow; ++readyRows_) {
      if (rowFinder_) places_.push_back(rowFinder_->PlaceBefore(readyRows_));
    }
    if (readyRows_ < frame_.McuRows()) StartNextChunk();
  }

  MarkerReader markers_;
  const Frame& frame_;
  const int blockSide_;  // in the pixels that are handed out
  const Poll poll_;
  const bool streams_;
  const int chunkRows_;  // of MCUs
  CoefficientStore store_;
  std::vector<DequantisingTable> tables_;
  tbb::enumerable_thread_specific<PixelMaker> makers_;
  std::vector<ScanDecoder::Place> places_;  // from `rowFinder_`, for each ready row
  tbb::enumerable_thread_specific<std::unique_ptr<RowDecoder>> rowDecoders_;
  int readyRows_ = 0;  // of MCUs
  int nextRow_ = 0;
  std::optional<Failure> failure_;

  // While `readAhead_` runs, these are its own. Only one of the first two is there.
  std::optional<RowFinder> rowFinder_;
  std::optional<ScanDecoder> stream_;
  std::optional<Failure> readAheadFailure_;
  tbb::task_group readAhead_;
};

Header ReadHeader(std::span<const uint8_t> file) {
  return MarkerReader(file).GetHeader();
}

Decoder::Decoder(std::span<const uint8_t> file, Scale scale, Poll poll)
    : pipeline_(std::make_unique<Pipeline>(file, scale, std::move(poll))) {}

Decoder::~Decoder() = default;

const Header& Decoder::GetHeader() const {
  return pipeline_->GetHeader();
}

int Decoder::Columns() const {
  return pipeline_->Columns();
}

int Decoder::Rows() const {
  return pipeline_->Rows();
}

void Decoder::Prepare() {
  pipeline_->Prepare();
}

void Decoder::ReadBand(std::span<const Tile> tiles, int rows) {
  pipeline_->ReadBand(tiles, rows);
}

}  // namespace jpeg
