/*
 * Drives the encoding of one image, from bands of tiles to the bytes handed to the sink. The
 * constructor plans the scans and cuts them into stretches, which are coded in parallel but sent
 * in order. Whether `wholeImage_` holds a value selects the route through WriteBand and Finish. On
 * both routes `header_` must have received its Huffman tables before the first Emit, which sends
 * it. The sink and the poll are called between the parallel loops, on the thread that called the
 * encoder.
 */
#include "jpeg/encoder.h"

#include <tbb/enumerable_thread_specific.h>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <algorithm>
#include <optional>
#include <utility>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/common/markers.h"
#include "jpeg/encoding/block_maker.h"
#include "jpeg/encoding/huffman_tables.h"
#include "jpeg/encoding/marker_writer.h"
#include "jpeg/encoding/plan.h"
#include "jpeg/encoding/scan_coder.h"

namespace jpeg {
namespace {

void Add(const TableSet<SymbolCounts>& counts, TableSet<SymbolCounts>& total) {
  for (int number = 0; number < kMaxTables; ++number) {
    for (size_t symbol = 0; symbol < total.dc[number].size(); ++symbol) {
      total.dc[number][symbol] += counts.dc[number][symbol];
      total.ac[number][symbol] += counts.ac[number][symbol];
    }
  }
}

}  // namespace

// With tables that are known in advance, each core takes a row of MCUs all the way from pixels to bytes.
// Otherwise the blocks of the whole image are stored, and Finish counts their symbols and then codes them.
class Encoder::Pipeline {
public:
  // `plan_` is declared first because the other initialisers read it. The lambda runs when a
  // thread first asks for its worker, and the BlockMaker it builds keeps a reference into `plan_`.
  Pipeline(const JPEGCompressParams& params, ByteSink sink, Poll poll)
      : plan_(params),
        sink_(std::move(sink)),
        poll_(std::move(poll)),
        header_(FileHeader(params, plan_)),
        workers_([this] {
          return Worker{BlockMaker(plan_), BlockStore<QuantisedBlock>(plan_.frame, 1)};
        }) {
    CutIntoStretches();
    if (!plan_.optimise && PresetsAreComplete(plan_)) {
      UseTables(PresetTables(plan_));
    } else if (Protect([this] { wholeImage_.emplace(plan_.frame, plan_.frame.McuRows()); })) {
      RaiseFailure(plan_.optimise ? kErrJpegCannotHoldImage : kErrOutOfMemory);
    }
  }

  void WriteBand(std::span<const ConstTile> tiles, int rows) {
    const Frame& frame = plan_.frame;
    const int rowsLeft = frame.rows - nextRow_;
    // For an image of 40 rows, a band of 32 and then one of 8 fit, while a first band of 10 or 48
    // is refused. So a band starts where a row of MCUs starts, and the division below is exact.
    const bool fits = rows > 0 && (rows == rowsLeft || (rows < rowsLeft && rows % kRowMultiple == 0));
    if (!fits || !TilesSpan(tiles, frame.columns)) RaiseFailure(kErrBadParameter);

    const int first = nextRow_ / frame.McuHeight();
    const int count = DivideRoundingUp(rows, frame.McuHeight());
    if (!wholeImage_) coded_.resize(count);
    tbb::parallel_for(0, count, [&](int i) {
      Worker& worker = workers_.local();
      worker.maker.Make(tiles, i * frame.McuHeight(), first + i, wholeImage_ ? *wholeImage_ : worker.row);
      // Stretches are indexed by MCU row here, so this route relies on a plan with a single scan
      // and one stretch for each row.
      if (!wholeImage_) CodeStretch(stretches_[first + i], worker.row, codes_, coded_[i]);
    });
    if (!wholeImage_) Emit(first);
    nextRow_ += rows;
  }

  void Finish() {
    if (nextRow_ != plan_.frame.rows) RaiseFailure(kErrProgramError);
    if (wholeImage_) {
      const TableSet<SymbolCounts> counts = CountAllSymbols();
      UseTables(plan_.optimise ? counts.Map(OptimalTable) : PresetTablesFor(plan_, counts));
      InBatches([this](int first, int count) {
        coded_.resize(count);
        tbb::parallel_for(
            0, count, [&](int i) { CodeStretch(stretches_[first + i], *wholeImage_, codes_, coded_[i]); });
        Emit(first);
      });
    }
    sink_(Marker(kEndOfImage));
  }

private:
  struct Worker {
    BlockMaker maker;
    BlockStore<QuantisedBlock> row;
  };

  void CutIntoStretches() {
    // The stretches keep pointers into `layouts_`, which would dangle if the vector had to grow.
    layouts_.reserve(plan_.scans.size());
    for (const Scan& scan : plan_.scans) {
      const ScanLayout& layout = layouts_.emplace_back(plan_.frame, scan);
      // A restart makes a row of MCUs independent of the one before, so it can be a stretch of its
      // own. Without restarts a scan is one stretch.
      const int rows = plan_.restartInterval > 0 ? 1 : layout.mcuRows;
      for (int row = 0; row < layout.mcuRows; row += rows) stretches_.push_back({&scan, &layout, row, rows});
    }
  }

  void UseTables(const TableSet<HuffmanSpec>& tables) {
    codes_ = CodeTablesOf(tables);
    const std::vector<uint8_t> segment = HuffmanSegment(tables);
    header_.insert(header_.end(), segment.begin(), segment.end());
  }

  // Calls work(first, count) for all stretches, enough at a time for every core, and polls in between.
  template <typename Work>
  void InBatches(Work work) {
    constexpr int kRowsForEachCore = 8;
    // With 4 cores and restarts a batch is 32 stretches, so 100 of them go as 32, 32, 32 and 4.
    const int batch =
        tbb::this_task_arena::max_concurrency() * (plan_.restartInterval > 0 ? kRowsForEachCore : 1);
    const int total = static_cast<int>(stretches_.size());
    for (int first = 0; first < total; first += batch) {
      if (poll_) poll_();
      work(first, std::min(batch, total - first));
    }
  }

  // Each thread counts into its own tables, so no locks are needed, and the sums are the same
  // whichever thread counted a stretch.
  TableSet<SymbolCounts> CountAllSymbols() {
    tbb::enumerable_thread_specific<TableSet<SymbolCounts>> counts;
    InBatches([&](int first, int count) {
      tbb::parallel_for(0, count,
                        [&](int i) { CountSymbols(stretches_[first + i], *wholeImage_, counts.local()); });
    });
    TableSet<SymbolCounts> total;
    for (const TableSet<SymbolCounts>& share : counts) Add(share, total);
    return total;
  }

  // Hands `coded_`, which begins with stretch `first`, to the sink with the markers that belong in between.
  void Emit(int first) {
    if (first == 0) sink_(header_);
    for (size_t i = 0; i < coded_.size(); ++i) {
      const Stretch& stretch = stretches_[first + i];
      // A stretch at the top of a scan needs the scan's header, a later one a restart marker. Row
      // 1 gets the first marker; JPEG has eight, so row 9 gets the first again.
      sink_(stretch.firstRow == 0 ? ScanHeader(plan_.frame, *stretch.scan)
                                  : Marker(kFirstRestart + (stretch.firstRow - 1) % kRestartMarkers));
      sink_(coded_[i]);
    }
  }

  const EncoderPlan plan_;
  const ByteSink sink_;
  const Poll poll_;
  std::vector<uint8_t> header_;  // all before the first scan
  std::vector<ScanLayout> layouts_;
  std::vector<Stretch> stretches_;
  TableSet<CodeTable> codes_;
  std::optional<BlockStore<QuantisedBlock>> wholeImage_;
  tbb::enumerable_thread_specific<Worker> workers_;
  std::vector<std::vector<uint8_t>> coded_;
  int nextRow_ = 0;
};

Encoder::Encoder(const JPEGCompressParams& params, ByteSink sink, Poll poll)
    : pipeline_(std::make_unique<Pipeline>(params, std::move(sink), std::move(poll))) {}

// Defined here because unique_ptr needs the complete Pipeline to delete it, and the header only
// declares that class.
Encoder::~Encoder() = default;

void Encoder::WriteBand(std::span<const ConstTile> tiles, int rows) {
  pipeline_->WriteBand(tiles, rows);
}

void Encoder::Finish() {
  pipeline_->Finish();
}

}  // namespace jpeg
