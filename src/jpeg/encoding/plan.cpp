/*
 * Derives all that the encoder must know before it handles a pixel. The constructor checks the
 * parameters, then settles scale and sampling, lays out the frame's components, picks quantisers
 * and finally lists the scans. That order counts, since the scans are made from the components
 * already in the frame. A progressive file follows one of the constant scripts below, in grey or
 * in colour; other files get one scan of all components, with a restart interval.
 */
#include "jpeg/encoding/plan.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "core/failure.h"

namespace jpeg {
namespace {

// In 16.16, as 0.4 * 65536 = 26214.4.
constexpr int kFractionsBelowScale16 = 26214;  // 0.4

// Whom a step of a script is for. The fourth component has a scan right behind each of the luminance.
enum Who { kAll, kY, kCb, kCr };
// A listed step has its last scan entered in the plan's directory.
enum Mark { kUnlisted, kListed };

// One line of a script. `first` to `last` is a band in zigzag order. `previousShift` is 0 in the
// first pass over a band; in a refining pass `shift` is one less than it, so one more bit is sent.
// Steps for kAll ignore `acTable` and take the tables of the components.
struct Step {
  Who who;
  int first, last;
  int previousShift, shift;
  int acTable;
  Mark mark = kUnlisted;
};

// clang-format off
constexpr Step kGreyScript1[] = {
    {kAll, 0, 0, 0, 0, 0, kListed}, {kY, 1, 5, 0, 0, 0, kListed}, {kY, 6, 63, 0, 0, 1, kListed}};
constexpr Step kGreyScript2[] = {
    {kAll, 0, 0, 0, 0, 0},
    {kY, 1, 5, 0, 1, 0, kListed}, {kY, 6, 63, 0, 1, 1, kListed}, {kY, 1, 63, 1, 0, 2, kListed}};
// The AC values come in three passes. A coefficient of 13 is sent as 13 >> 2 = 3, then its bit 1,
// which is 0, then its bit 0, which is 1: 3 * 4 + 0 + 1 = 13.
constexpr Step kGreyScript3[] = {
    {kAll, 0, 0, 0, 1, 0},
    {kY, 1, 5, 0, 2, 0, kListed}, {kY, 6, 63, 0, 2, 1, kListed}, {kY, 1, 63, 2, 1, 2},
    {kAll, 0, 0, 1, 0, 0, kListed},
    {kY, 1, 63, 1, 0, 2, kListed}};
constexpr Step kGreyScript4[] = {
    {kAll, 0, 0, 0, 0, 0},
    {kY, 1, 2, 0, 0, 0, kListed}, {kY, 3, 5, 0, 0, 1, kListed},
    {kY, 6, 14, 0, 0, 2, kListed}, {kY, 15, 63, 0, 0, 3, kListed}};

constexpr Step kColourScript1[] = {
    {kAll, 0, 0, 0, 0, 0},
    {kCb, 1, 5, 0, 0, 0},  {kCr, 1, 5, 0, 0, 0, kListed}, {kY, 1, 5, 0, 0, 0, kListed},
    {kCb, 6, 63, 0, 0, 2}, {kCr, 6, 63, 0, 0, 2},         {kY, 6, 63, 0, 0, 1, kListed}};
constexpr Step kColourScript2[] = {
    {kAll, 0, 0, 0, 0, 0},
    {kCb, 1, 5, 0, 1, 0},  {kCr, 1, 5, 0, 1, 0},  {kY, 1, 5, 0, 1, 0, kListed},
    {kCb, 6, 63, 0, 1, 2}, {kCr, 6, 63, 0, 1, 2}, {kY, 6, 63, 0, 1, 1, kListed},
    {kCb, 1, 63, 1, 0, 3}, {kCr, 1, 63, 1, 0, 3}, {kY, 1, 63, 1, 0, 3, kListed}};
constexpr Step kColourScript3[] = {
    {kAll, 0, 0, 0, 1, 0},
    {kY, 1, 5, 0, 2, 0},   {kCb, 1, 5, 0, 2, 0},  {kCr, 1, 5, 0, 2, 0, kListed},
    {kCb, 6, 63, 0, 2, 2}, {kCr, 6, 63, 0, 2, 2}, {kY, 6, 63, 0, 2, 1, kListed},
    {kY, 1, 63, 2, 1, 3},  {kCb, 1, 63, 2, 1, 3}, {kCr, 1, 63, 2, 1, 3},
    {kAll, 0, 0, 1, 0, 0, kListed},
    {kY, 1, 63, 1, 0, 3},  {kCb, 1, 63, 1, 0, 3}, {kCr, 1, 63, 1, 0, 3, kListed}};
// Splits the spectrum into four bands at full precision, each with an AC table of its own, so
// nothing is refined.
constexpr Step kColourScript4[] = {
    {kAll, 0, 0, 0, 0, 0},
    {kCb, 1, 2, 0, 0, 0},   {kCr, 1, 2, 0, 0, 0},   {kY, 1, 2, 0, 0, 0, kListed},
    {kCb, 3, 5, 0, 0, 1},   {kCr, 3, 5, 0, 0, 1},   {kY, 3, 5, 0, 0, 1, kListed},
    {kCb, 6, 14, 0, 0, 2},  {kCr, 6, 14, 0, 0, 2},  {kY, 6, 14, 0, 0, 2, kListed},
    {kCb, 15, 63, 0, 0, 3}, {kCr, 15, 63, 0, 0, 3}, {kY, 15, 63, 0, 0, 3, kListed}};
// clang-format on

constexpr std::span<const Step> kGreyScripts[] = {kGreyScript1, kGreyScript2, kGreyScript3, kGreyScript4};
constexpr std::span<const Step> kColourScripts[] = {kColourScript1, kColourScript2, kColourScript3,
                                                    kColourScript4};

// The script number counts in progressive mode only, where the constructor uses it as an index
// without another check.
bool IsValid(const JPEGCompressParams& params) {
  const auto isSide = [](int side) { return side >= 1 && side <= kMaxSide; };
  const auto isWritable = [](const Segment& segment) {
    return segment.data.size() <= Segment::kMaxSize &&
           (segment.marker == kComment || (segment.marker >= kApp0 && segment.marker <= kApp15));
  };
  const bool hasScript = params.scanScript >= 1 && params.scanScript <= std::ssize(kGreyScripts);
  return isSide(params.columns) && isSide(params.rows) &&
         (params.components == 1 || params.components == 3 || params.components == 4) &&
         (params.codingMode != CodingMode::kProgressive || hasScript) &&
         std::all_of(params.segments.begin(), params.segments.end(), isWritable);
}

std::vector<ScanComponent> AllComponents(const Frame& frame) {
  std::vector<ScanComponent> all;
  for (int index = 0; index < frame.ComponentCount(); ++index) {
    all.push_back({index, frame.components[index].table, frame.components[index].table});
  }
  return all;
}

// Needs a frame that has its components already. Scans are appended in script order, which the
// decoder depends on: a refining scan makes sense only behind the one it refines.
void FollowScript(std::span<const Step> script, EncoderPlan& plan) {
  for (const Step& step : script) {
    const auto add = [&](std::vector<ScanComponent> components) {
      plan.scans.push_back({std::move(components), step.first, step.last, step.previousShift, step.shift});
    };
    const auto addAlone = [&](int index) {
      add({{index, plan.frame.components[index].table, step.acTable}});
    };
    if (step.who == kAll) {
      add(AllComponents(plan.frame));
    } else {
      // kY, kCb and kCr become the component indices 0, 1 and 2. The grey scripts name only kAll
      // and kY, so they stay within a single component.
      addAlone(step.who - kY);
      if (step.who == kY && plan.frame.ComponentCount() == 4) addAlone(3);
    }
    // Taken after the step's scans are in, so with four components a kY step lists the scan of the
    // fourth. kColourScript1 gives the directory 2, 3, 6 for three components and 2, 4, 8 for
    // four.
    if (step.mark == kListed) plan.directory.push_back(static_cast<uint8_t>(plan.scans.size() - 1));
  }
}

}  // namespace

EncoderPlan::EncoderPlan(const JPEGCompressParams& params) {
  if (!IsValid(params)) RaiseFailure(kErrBadParameter);
  const QualityLevel level = LevelOfQuality(params.quality);
  // Plain inks have no chroma: all four components share table 0, full sampling and the luminance
  // quantisers.
  const bool hasPlainInks = params.plainInks && params.components == 4;
  const bool isColour = params.components > 1 && !hasPlainInks;
  scale16 = level.scale16;
  subsampled = isColour && level.subsample;
  keepsFractions = isColour && scale16 < kFractionsBelowScale16;

  frame = {params.columns, params.rows, params.codingMode,
           hasPlainInks ? ColourTransform::kNone : TransformFor(params.components)};
  for (int index = 0; index < params.components; ++index) {
    const bool isChroma = isColour && (index == 1 || index == 2);
    // With subsampling, luminance and a fourth component get 2 x 2 blocks in an MCU and each
    // chroma component gets one.
    const int factor = subsampled && !isChroma ? 2 : 1;
    frame.AddComponent({static_cast<uint8_t>(index + 1), factor, factor, isChroma ? 1 : 0});
  }
  // The order must match the table numbers given to the components above: luminance is 0, chroma
  // 1.
  quantisers.push_back(QuantisersFor(params.quality, TableKind::kLuminance, frame.columns, frame.rows));
  if (isColour)
    quantisers.push_back(QuantisersFor(params.quality, TableKind::kChroma, frame.columns, frame.rows));

  // No preset table has the symbols that end several blocks at once.
  optimise = params.optimise || frame.IsProgressive();
  if (frame.IsProgressive()) {
    FollowScript((params.components > 1 ? kColourScripts : kGreyScripts)[params.scanScript - 1], *this);
  } else {
    scans.push_back({AllComponents(frame)});
    restartInterval = frame.McuColumns();
  }
}

}  // namespace jpeg
