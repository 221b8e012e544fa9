/*
 * Checks the blending of planes, bits and colours against results worked out a second way and
 * against fixed figures. Twin picks the form that the kind of operand calls for and leaves the
 * rest to General. The BlendTwin tests run each mode over all pairs of samples, then over mixes of
 * layout, constant, mask and opacity. Fixed figures also cover what both computations share, such
 * as the tone tables.
 */
#include "pixels/rows/blend_rows.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/color_blend_rows.h"
#include "pixels/rows/tone_tables.h"
#include "pixels/testing/test_block.h"

namespace rows {
namespace {

using enum Blend;
using testing::ElementsAre;

// Takes mask and opacity as one coverage `m`. Many cases are written as a rounded step away from
// d, where the formulas under test round the whole result. Both agree to the last bit: 255 is odd,
// so no quotient by 255 falls halfway between two whole numbers.
int General(Blend blend, int s, int d, int m) {
  const int darkening = kMidtoneDarkening[d];
  const int lightening = kMidtoneLightening[d];
  switch (blend) {
    case kNormal: return PlainApproach(d, s, m);
    case kDarken: return s < d ? d - P(m, d - s) : d;
    case kLighten: return s > d ? d + P(m, s - d) : d;
    case kMultiply: return d - P(m, P(255 - s, d));
    case kScreen: return d + P(m, P(s, 255 - d));
    case kOverlay: return PlainApproach(d, d < 128 ? P(s, 2 * d) : 255 - P(255 - s, 2 * (255 - d)), m);
    case kHardLight: return s < 128 ? d - P(m, P(255 - 2 * s, d)) : d + P(m, P(2 * s - 256, 255 - d));
    case kSoftLight:
      return s < 128 ? d - P(m, P(255 - 2 * s, darkening)) : d + P(m, P(2 * s - 256, lightening));
    case kDifference: return std::abs(d - P(m, s));
    case kDissolve: return m >= 128 ? s : d;
    case kDodgeHighlights: return std::min(255, kDodgeGain[m] * d >> 15);
    case kDodgeMidtones: return d + P(m, lightening);
    case kBurnMidtones: return d - P(m, darkening);
    case kBurnShadows: return 255 - std::min(255, kDodgeGain[m] * (255 - d) >> 15);
    case kDesaturate: return d < 128 ? d + P(m, (128 - d) >> 1) : d - P(m, (d - 128) >> 1);
    // Twin rewrites the remaining modes before they get here. No byte equals -1, so one that
    // slipped through would fail the test.
    default: return -1;
  }
}

struct Operands {
  bool isConstant = false;
  bool isUnitStep = true;
  int opacity = 255;
  std::optional<int> mask;
};

// Follows the choices of BlendRows. Modes with a source of their own first become screen, multiply
// or hard light, and a constant hard light becomes multiply or screen. The branches after that are
// the cases in which opacity is rounded at another point.
int Twin(Blend blend, int s, int d, Operands how) {
  Operands constant = how;
  constant.isConstant = true;
  if (blend == kDodgeShadows) return Twin(kScreen, 128, d, constant);
  if (blend == kBurnHighlights) return Twin(kMultiply, 127, d, constant);
  if (blend == kSaturate) return Twin(kHardLight, d, d, {false, how.isUnitStep, how.opacity, how.mask});
  if (blend == kHardLight && how.isConstant) return Twin(s < 128 ? kMultiply : kScreen, 2 * s % 256, d, how);

  const int mask = how.mask.value_or(255);
  if (how.isUnitStep && how.isConstant) {
    // The opacity is already in the constant: 255 - P(255 - s, opacity) is s moved toward 255, and
    // only the mask is left as coverage.
    if (blend == kMultiply) return d - P(mask, d - P(255 - P(255 - s, how.opacity), d));
    if (blend == kScreen && how.mask) return d + P(mask, 255 - P(255 - P(s, how.opacity), 255 - d) - d);
  } else if (how.isUnitStep) {
    if (blend == kNormal && !how.mask) return P(255 - how.opacity, d) + P(how.opacity, s);
    if (blend == kHardLight && how.opacity == 255) {
      return PlainApproach(d, s < 128 ? P(2 * s, d) : 255 - P(2 * (255 - s), 255 - d), mask);
    }
  }
  return General(blend, s, d, P(how.opacity, mask));
}

// Runs through all 65536 pairs, including b = 0, where Quotient divides by 1 instead.
TEST(Arithmetic, IsExactForAllValues) {
  for (int a = 0; a < 256; ++a) {
    for (int b = 0; b < 256; ++b) {
      ASSERT_EQ(Product(a, b), P(a, b));
      ASSERT_EQ(Quotient(a, b), PlainQuotient(a, b));
    }
  }
}

class BlendTwin : public testing::TestWithParam<int> {
protected:
  const Blend blend = static_cast<Blend>(GetParam());
};
// Counts up to kSaturate, so a mode added after it in the enum would go untested.
INSTANTIATE_TEST_SUITE_P(Every, BlendTwin, testing::Range(0, static_cast<int>(kSaturate) + 1));

TEST_P(BlendTwin, AgreesOnEverySourceDestinationAndMask) {
  // The row gives the source and the column the destination, so one block holds all pairs for a
  // mask value.
  const TestBlock source(kAllPairs, RowNumber);
  const TestBlock before(kAllPairs, ColumnNumber);
  for (int m = 0; m < 256; ++m) {
    const std::vector<uint8_t> mask(256, m);
    TestBlock block = before;
    BlendRows(blend, {.size = kAllPairs,
                      .source = source.Samples(),
                      .destination = block.Samples(),
                      .mask = {mask.data()}});
    ASSERT_TRUE(block.Shows([&](LongPoint at) { return Twin(blend, at.v, at.h, {.mask = m}); }))
        << "mask " << m;
  }
}

// 9 * 259 is 2331 samples, which a packed block splits into runs of 2048 and 283. The second
// leaves 27 after four groups of 64.
TEST_P(BlendTwin, AgreesOnEveryKindOfOperand) {
  // More than one run when packed, and a ragged end.
  constexpr LongPoint kSize{9, 259};
  const PixelRule sourceAt = Noise(1);
  const PixelRule maskAt = Noise(2);
  for (const Layout layout : kLayouts) {
    const TestBlock source(kSize, sourceAt, layout);
    const TestBlock mask(kSize, maskAt, layout);
    // -1 means a source plane, and the constant is then not used. 127 and 128 lie on either side
    // of the switch from multiply to screen.
    for (const int constant : {-1, 0, 90, 127, 128, 200, 255}) {
      for (const int opacity : {0, 1, 127, 128, 200, 255}) {
        for (const bool hasMask : {false, true}) {
          TestBlock block(kSize, ColumnNumber, layout);
          BlendRows(blend, {kSize, constant < 0 ? source.Samples() : ConstPlane{},
                            static_cast<uint8_t>(constant), block.Samples(),
                            hasMask ? mask.Samples() : ConstPlane{}, static_cast<uint8_t>(opacity)});
          ASSERT_TRUE(block.Shows([&](LongPoint at) {
            return Twin(blend, constant < 0 ? sourceAt(at) : constant, ColumnNumber(at),
                        {constant >= 0, layout != Layout::kEveryThirdByte, opacity,
                         hasMask ? std::optional<int>(maskAt(at)) : std::nullopt});
          })) << "constant "
              << constant << ", opacity " << opacity << ", mask " << hasMask;
        }
      }
    }
  }
}

// Hard light of 128 on black gives 1 at opacity 255 and 0 at 254, because the two opacities lead
// to different formulas.
TEST(BlendRows, KnownFigures) {
  const struct {
    Blend blend;
    uint8_t source, destination, opacity, result;
  } cases[] = {{kMultiply, 0, 200, 128, 100},   {kDodgeHighlights, 0, 100, 255, 199},
               {kBurnShadows, 0, 155, 255, 56}, {kHardLight, 128, 0, 255, 1},
               {kHardLight, 128, 0, 254, 0},    {kSoftLight, 0, 120, 255, 56},
               {kSoftLight, 255, 60, 255, 123}};
  // Each case is copied, since the blend writes its result into known.destination.
  for (auto known : cases) {
    BlendRows(known.blend, {.size = {1, 1},
                            .source = {&known.source},
                            .destination = {&known.destination},
                            .opacity = known.opacity});
    EXPECT_EQ(known.destination, known.result) << static_cast<int>(known.blend);
  }
  EXPECT_THAT((std::array{kDodgeGain[0], kDodgeGain[1], kDodgeGain[2], kDodgeGain[64], kDodgeGain[128],
                          kDodgeGain[192]}),
              ElementsAre(32768, 32832, 32897, 37470, 43748, 52552));
  EXPECT_THAT((std::array{Luminosity(200, 0, 0), Luminosity(0, 200, 0), Luminosity(0, 0, 200)}),
              ElementsAre(60, 118, 22));
  // Gray 216 counts as 217, and 216 + 60 - 217 is the 59 that the second colour case below
  // expects.
  for (int gray = 0; gray < 256; ++gray) EXPECT_EQ(Luminosity(gray, gray, gray), gray == 216 ? 217 : gray);
}

TEST(BlendRows, AddsAndSubtractsWithScaleAndOffset) {
  const TestBlock source({201, 10, 100});
  TestBlock block({100, 20, 100});
  AddRows(source.Samples(), block.Samples(), block.Size(), 2000, 0);
  EXPECT_THAT(block.FirstRow(), ElementsAre(150, 15, 100));
  // Works on the results of the addition: 150 - 201 gives -102 + 101 = -1, which ends as 0.
  SubtractRows(source.Samples(), block.Samples(), block.Size(), 500, 101);
  EXPECT_THAT(block.FirstRow(), ElementsAre(0, 111, 101));
}

TEST(BlendRows, ATableMakesAnyOtherMode) {
  std::array<uint8_t, 65536> table;
  // The mode is 3 * s + d with the overflow cut off: 100 on 50 gives 350, kept as 94. Mask 128
  // then lets 22 of the step of 44 through.
  for (int i = 0; i < 65536; ++i) table[i] = static_cast<uint8_t>(3 * (i >> 8) + (i & 255));
  const TestBlock source({0, 10, 10, 100});
  const TestBlock mask({255, 255, 0, 128});
  TestBlock block({7, 20, 20, 50});
  BlendRowsThroughTable({.size = block.Size(),
                         .source = source.Samples(),
                         .destination = block.Samples(),
                         .mask = mask.Samples()},
                        table);
  EXPECT_THAT(block.FirstRow(), ElementsAre(7, 50, 20, 50 + P(128, 94 - 50)));
  // The constant 5 would add 15 to each sample, and opacity 51 is a fifth, so all four rise by 3
  // from where the first call left them.
  BlendRowsThroughTable({.size = block.Size(), .constant = 5, .destination = block.Samples(), .opacity = 51},
                        table);
  EXPECT_THAT(block.FirstRow(), ElementsAre(10, 53, 23, 75));
}

TEST(BlendRows, BitsChangeOnlyUnderTheMask) {
  // The source starts at bit 1 and the destination at bit 3, so the pixels cross a byte boundary
  // in both. The first four have a mask of at least 128; the other four keep their 1010. The three
  // bits before and five after lie outside the block and must stay set.
  const uint8_t source[] = {0b0'1100110, 0b0'0000000};
  const TestBlock mask({128, 255, 128, 255, 127, 0, 127, 0});
  const std::pair<BitBlend, int> cases[] = {{BitBlend::kReplace, 0b111'1100'1010'11111},
                                            {BitBlend::kDarken, 0b111'1110'1010'11111},
                                            {BitBlend::kLighten, 0b111'1000'1010'11111}};
  for (const auto& [blend, result] : cases) {
    uint8_t bits[] = {0b111'10101, 0b010'11111};
    BlendBitRows(blend, {source, 0, 1}, {bits, 0, 3}, mask.Samples(), mask.Size());
    EXPECT_EQ(bits[0] << 8 | bits[1], result);
  }
}

using Color = std::array<uint8_t, 3>;

Color Blended(ColorBlend blend, Color s, Color d, uint8_t mask = 255) {
  BlendRGB(blend, {{{&s[0]}, {&s[1]}, {&s[2]}}}, {{{&d[0]}, {&d[1]}, {&d[2]}}}, {&mask}, {1, 1});
  return d;
}

TEST(ColorBlendRows, KnownFigures) {
  using enum ColorBlend;
  // At mask 128, 200 goes 128/255 of the way to 60 and gives 130. Saturating doubles the distance
  // from a luminosity of 83: 128 becomes 83 + 90 = 173, and 64 becomes 83 - 38 = 45.
  const struct {
    ColorBlend blend;
    Color source, destination, result;
    uint8_t mask = 255;
  } cases[] = {
      {kColor, {50, 50, 50}, {200, 0, 0}, {60, 60, 60}},
      {kColor, {216, 216, 216}, {200, 0, 0}, {59, 59, 59}},
      {kColor, {50, 50, 50}, {200, 0, 0}, {130, 30, 30}, 128},
      // (260, 60, 60) is too light and (200, -56, -56) too dark.
      {kLuminosity, {120, 120, 120}, {200, 0, 0}, {255, 63, 63}},
      {kLuminosity, {21, 21, 21}, {255, 0, 0}, {69, 0, 0}},
      {kHue, {255, 10, 0}, {90, 90, 90}, {90, 90, 90}},
      {kHue, {0, 0, 9}, {200, 0, 0}, {38, 38, 238}},
      {kSaturation, {0, 64, 0}, {200, 0, 0}, {105, 41, 41}},
      {kDesaturate, {}, {128, 0, 0}, {83, 19, 19}},
      {kSaturate, {}, {128, 64, 64}, {173, 45, 45}},
      {kSaturate, {}, {128, 64, 64}, {128, 64, 64}, 0},
  };
  for (const auto& known : cases) {
    EXPECT_EQ(Blended(known.blend, known.source, known.destination, known.mask), known.result)
        << "case " << &known - cases;
  }
}

TEST(ColorBlendRows, EveryModeKeepsTheRightLuminosity) {
  const auto colorAt = [](int i, int seed) {
    return Color{Noise(seed)({i, 0}), Noise(seed)({i, 1}), Noise(seed)({i, 2})};
  };
  const auto luminosity = [](Color color) { return Luminosity(color[0], color[1], color[2]); };
  for (int mode = 0; mode <= static_cast<int>(ColorBlend::kSaturate); ++mode) {
    const auto blend = static_cast<ColorBlend>(mode);
    for (int i = 0; i < 20000; ++i) {
      const Color source = colorAt(i, 1);
      const Color destination = colorAt(i, 2);
      // kLuminosity takes over the luminosity of the source, and the other modes keep that of the
      // destination. The margin of 4 leaves room for rounding.
      ASSERT_NEAR(luminosity(Blended(blend, source, destination)),
                  luminosity(blend == ColorBlend::kLuminosity ? source : destination), 4);
    }
  }
}

TEST(ColorBlendRows, LabFigures) {
  using Chroma = std::array<uint8_t, 2>;
  // The figures are offsets from 128. The hue of (10, -5) at a size of 128 gives (128, -64), and
  // 256 is held at 255. An offset too long for a byte shrinks as a whole: (70, -100) doubled is
  // (140, -200) and becomes (90, -128).
  const struct {
    ColorBlend blend;
    Chroma source, destination, result;
  } cases[] = {{ColorBlend::kHue, {128, 128}, {10, 200}, {128, 128}},
               {ColorBlend::kHue, {138, 123}, {128, 0}, {255, 64}},
               {ColorBlend::kSaturation, {128, 148}, {28, 178}, {108, 138}},
               {ColorBlend::kSaturate, {}, {138, 98}, {148, 68}},
               {ColorBlend::kSaturate, {}, {228, 78}, {255, 64}},
               {ColorBlend::kSaturate, {}, {198, 28}, {218, 0}}};
  for (auto [blend, s, d, result] : cases) {
    BlendLabChroma(blend, {{{&s[0]}, {&s[1]}}}, {{{&d[0]}, {&d[1]}}}, {}, {1, 1});
    EXPECT_EQ(d, result);
  }
}

}  // namespace
}  // namespace rows
