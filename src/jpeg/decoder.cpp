#include "jpeg/decoder.h"

#include <tbb/enumerable_thread_specific.h>
#include <tbb/parallel_for.h>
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
#include "jpeg/decoding/scan_decoder.h"

namespace jpeg {
namespace {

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

// An image in a single scan streams through a ring of two chunks of MCU rows: one task decodes the next chunk
// while all other cores make pixels of the current one. Once it was prepared, each core decodes rows of its
// own. Any other image has its coefficients stored whole.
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
      CoefficientStore averages(frame_, 1);
      ScanDecoder scan(markers_, averages);
      while (!scan.IsDone()) {
        PollBefore(scan.NextRow());
        places_.push_back(scan.GetPlace());
        scan.DecodeRow();
      }
      readyRows_ = frame_.McuRows();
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
  // Reads single rows of a prepared image.
  struct RowDecoder {
    explicit RowDecoder(const Pipeline& of)
        : store(of.frame_, 1, of.blockSide_ * of.blockSide_), scan(of.markers_, store) {}

    const CoefficientStore& Read(const ScanDecoder::Place& place) {
      store.Clear(place.row);
      scan.GoTo(place);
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
      if (top == readyRows_ * height) TakeNextChunk();
      const int bottom = std::min(bandBottom, readyRows_ * height);
      tbb::parallel_for(top / height, DivideRoundingUp(bottom, height), [&](int mcuRow) {
        const int first = std::max(top, mcuRow * height);
        const int end = std::min(bottom, (mcuRow + 1) * height);
        PixelMaker& maker = makers_.local();
        maker.Transform(places_.empty() ? store_ : rowDecoders_.local()->Read(places_[mcuRow]), tables_,
                        mcuRow);
        maker.Put(first - mcuRow * height, end - first, tiles, first - bandTop);
      });
      top = bottom;
    }
  }

  void Begin() {
    if (readyRows_ == 0 && streams_) {
      stream_.emplace(markers_, store_);
      StartNextChunk();
    } else if (readyRows_ == 0) {
      ReadAllScans();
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
    readyRows_ = stream_->NextRow();
    if (!stream_->IsDone()) StartNextChunk();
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
  std::vector<ScanDecoder::Place> places_;  // of each row of MCUs, once the image was prepared
  tbb::enumerable_thread_specific<std::unique_ptr<RowDecoder>> rowDecoders_;
  int readyRows_ = 0;  // of MCUs
  int nextRow_ = 0;
  std::optional<Failure> failure_;

  // While `readAhead_` runs, these two are its own.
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
