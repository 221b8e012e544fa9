/*
 * Compares the coverage routines with plain twins that restate each result as integer arithmetic.
 * AgreesOnAllPairs feeds a routine the row number and the column number as its two operands, in
 * each of the layouts, and checks both planes afterwards. The matte compositing tests need four
 * operands, so they take colour and coverage from the row and column and the destination and mask
 * from noise. The last two tests cover the brightness table and the noise that dissolves a mask.
 */
#include "pixels/rows/coverage_rows.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <numeric>

#include "pixels/testing/test_block.h"

namespace rows {
namespace {

using testing::ElementsAre;
using Pair = std::pair<int, int>;

constexpr auto Q = PlainQuotient;

// The twin gives the new values of both planes.
testing::AssertionResult AgreesOnAllPairs(const std::function<void(Plane, Plane, LongPoint)>& routine,
                                          const std::function<Pair(int, int)>& twin) {
  // The blocks are built anew for each layout because the routines overwrite them.
  for (const Layout layout : kLayouts) {
    TestBlock a(kAllPairs, RowNumber, layout);
    TestBlock b(kAllPairs, ColumnNumber, layout);
    routine(a.Samples(), b.Samples(), kAllPairs);
    // Both planes are compared even if the routine should change just one, so a stray write to an
    // operand shows up too.
    if (auto result = a.Shows([&](LongPoint at) { return twin(at.v, at.h).first; }); !result) return result;
    if (auto result = b.Shows([&](LongPoint at) { return twin(at.v, at.h).second; }); !result) return result;
  }
  return testing::AssertionSuccess();
}

int United(int a, int b) {
  return 255 - P(255 - a, 255 - b);
}

TEST(CoverageRows, PaintingChangesMaskAndCoverage) {
  EXPECT_TRUE(AgreesOnAllPairs(UniteCoverage, [](int m, int t) { return Pair{m, United(m, t)}; }));
  EXPECT_TRUE(AgreesOnAllPairs(PaintCoverage, [](int m, int t) {
    return Pair{Q(m, United(m, t)), United(m, t)};
  }));
  EXPECT_TRUE(AgreesOnAllPairs(PaintCoverageBehind, [](int m, int t) {
    return Pair{Q(United(m, t) - t, United(m, t)), United(m, t)};
  }));
  EXPECT_TRUE(AgreesOnAllPairs(EraseCoverage, [](int m, int t) {
    if (m == 255) return Pair{255, 0};
    // An empty mask changes nothing, and a pixel that was empty before does not count as
    // vanishing.
    if (m == 0 || t == 0) return Pair{0, t};
    return Pair{P(t, 255 - m) == 0 ? 255 : 0, P(t, 255 - m)};
  }));
  for (const uint8_t source : {0, 1, 140, 255}) {
    const auto revert = [&](Plane m, Plane t, LongPoint size) {
      // With both steps 0 the single byte serves as the source coverage of every pixel.
      RevertCoverage({&source, 0, 0}, m, t, size);
    };
    EXPECT_TRUE(AgreesOnAllPairs(revert, [&](int m, int t) {
      const int total = P(source, m) + P(255 - m, t);
      // Under a full mask the source's coverage is taken over as it is, and the mask stays 255
      // even for source 0.
      return m == 255 ? Pair{255, source} : Pair{Q(P(source, m), total), total};
    }));
  }
}

TEST(CoverageRows, LightIsSharedOut) {
  EXPECT_TRUE(AgreesOnAllPairs(ShareOfLight, [](int dark, int light) {
    const int sum = dark + light;
    if (sum == 0) return Pair{0, 255};
    if (sum >= 254 && sum <= 256) return Pair{dark, light};
    // Rounds to the nearest in integers by adding half the divisor: 50 and 50 give (25500 + 100) /
    // 200 = 128.
    return Pair{dark, (255 * light * 2 + sum) / (2 * sum)};
  }));
}

TEST(CoverageRows, MasksCombineInPlace) {
  const auto with = [](Inversions inversions) {
    // The first operand is also the destination, which the routines have to allow.
    return [=](Plane a, Plane b, LongPoint size) { MultiplyMasks(a, b, a, size, inversions); };
  };
  EXPECT_TRUE(AgreesOnAllPairs(with({.second = true}), [](int a, int b) { return Pair{P(a, 255 - b), b}; }));
  EXPECT_TRUE(AgreesOnAllPairs(with({true, true, true}), [](int a, int b) { return Pair{United(a, b), b}; }));
}

TEST(CoverageRows, ColorsGoOntoMattesAndBack) {
  const struct {
    Matte matte;
    int (*applied)(int color, int covered);
    int (*removed)(int color, int covered);
  } cases[] = {
      {Matte::kBlack, P, Q},
      {Matte::kWhite, [](int a, int b) { return 255 - P(255 - a, b); },
       [](int a, int b) { return 255 - Q(255 - a, b); }},
      {Matte::kGray, [](int a, int b) { return a < 128 ? a + P(128 - a, 255 - b) : 128 + P(b, a - 128); },
       [](int a, int b) {
         // The limits differ because the matte lies 128 above black but 127 below white.
         return a < 128 ? 128 - std::min(Q(128 - a, b), 128) : 128 + std::min(Q(a - 128, b), 127);
       }}};
  for (const auto& on : cases) {
    EXPECT_TRUE(
        AgreesOnAllPairs([&](Plane a, Plane b, LongPoint size) { ApplyMatte(on.matte, a, b, a, size); },
                         [&](int a, int b) {
                           return Pair{on.applied(a, b), b};
                         }));
    EXPECT_TRUE(
        AgreesOnAllPairs([&](Plane a, Plane b, LongPoint size) { RemoveMatte(on.matte, a, b, a, size); },
                         [&](int a, int b) {
                           return Pair{on.removed(a, b), b};
                         }));
  }
}

TEST(CoverageRows, MattedColorsAreLaidOverADestination) {
  // Light grows with the square of the sample.
  std::array<uint16_t, 256> forward;
  // The largest amount is 255 * 255 / 16 = 4064, and it needs an entry of its own, hence the 1.
  std::vector<uint8_t> inverse(255 * 255 / 16 + 1);
  for (int i = 0; i < 256; ++i) {
    forward[i] = static_cast<uint16_t>(i * i / 16);
    // Each sample overwrites the table from its own amount upward, so an amount ends up with the
    // largest sample that does not exceed it. Samples 0 to 3 all have amount 0, which therefore
    // comes back as 3.
    std::fill(inverse.begin() + forward[i], inverse.end(), i);
  }

  const PixelRule under = Noise(1);
  const PixelRule maskAt = Noise(2);
  const TestBlock colors(kAllPairs, RowNumber);
  const TestBlock coverage(kAllPairs, ColumnNumber);
  const TestBlock mask(kAllPairs, maskAt);
  for (const Matte matte : {Matte::kBlack, Matte::kGray, Matte::kWhite}) {
    const int back = static_cast<int>(matte);
    // Where the coverage is 0 the destination must stay as it was. The twin is not asked there, as
    // `plain` would divide by 0.
    const auto agrees = [&](auto routine, auto twin) {
      TestBlock block(kAllPairs, under);
      routine({matte, colors.Samples(), coverage.Samples()}, block.Samples(), mask.Samples(), kAllPairs);
      return block.Shows(
          [&](LongPoint at) { return at.h == 0 ? under(at) : twin(at.v, at.h, under(at), maskAt(at)); });
    };
    const auto plain = [&](int color, int alpha) {
      // The division cuts toward 0 before the matte is added, so the result is cut toward the
      // matte from either side.
      return std::clamp((color - back) * 255 / alpha + back, 0, 255);
    };

    EXPECT_TRUE(agrees(CompositeMatted, [&](int color, int alpha, int d, int m) {
      const int seen = d < back ? color - P(255 - alpha, back - d) : color + P(255 - alpha, d - back);
      return PlainApproach(d, std::clamp(seen, 0, 255), m);
    }));
    EXPECT_TRUE(agrees(BlendUnmatted, [&](int color, int alpha, int d, int m) {
      return PlainApproach(d, plain(color, alpha), m);
    }));
    // Binds the tables, so that the linear routine can be called with the same arguments as the
    // other two.
    const auto linear = [&](const MattedColors& from, Plane to, ConstPlane through, LongPoint size) {
      CompositeMattedLinear(from, to, through, size, {forward, inverse});
    };
    EXPECT_TRUE(agrees(linear, [&](int color, int alpha, int d, int m) {
      const int weight = P(alpha, m);
      // The ends bypass the tables, which do not return each sample unchanged. A weight of 255
      // takes both coverage and mask at 255, and there the plain colour is the colour itself.
      if (weight == 0 || weight == 255) return weight == 0 ? d : color;
      return int{inverse[forward[d] + (forward[plain(color, alpha)] - forward[d]) * weight / 255]};
    }));
  }
}

TEST(CoverageRows, ATableOfBrightnessScalesTheCoverage) {
  MapTable identity;
  std::iota(identity.begin(), identity.end(), 0);
  const uint8_t inks[] = {200, 0, 0, 128};
  const ConstPlane planes[] = {{&inks[0], 0, 0}, {&inks[1], 0, 0}, {&inks[2], 0, 0}, {&inks[3], 0, 0}};
  const TestBlock mask({255, 0, 100});
  // One plane gives its own value, 200; three give the luminosity 60 of that much red; the fourth
  // scales this to 60 * 128 / 255 = 30.
  for (const auto& [count, brightness] : {Pair{1, 200}, Pair{3, 60}, Pair{4, 30}}) {
    TestBlock coverage({255, 255, 90});
    ScaleCoverageByTable(std::span(planes, count), coverage.Samples(), mask.Samples(), mask.Size(), identity);
    EXPECT_THAT(coverage.FirstRow(), ElementsAre(brightness, 255, 90 - P(100, P(90, 255 - brightness))));
  }
}

TEST(CoverageRows, DissolvingIsFixedToTheImage) {
  // The product with 16807 outgrows 32 bits before the remainder is taken.
  int64_t random = 4;
  std::vector<uint8_t> thresholds;
  // Starting at -2 drops the first two numbers of the sequence.
  for (int i = -2; i < 128 * 128; ++i) {
    random = random * 16807 % 2147483647;
    if (i >= 0) thresholds.push_back(static_cast<uint8_t>(random >> 8));
  }

  TestBlock mask(kAllPairs, RowNumber);
  DissolveMask(mask.Samples(), kAllPairs, {-3, 300}, StandardNoise());
  EXPECT_TRUE(mask.Shows([&](LongPoint at) {
    // The noise repeats after 128 rows and columns. Row -3 is the same as 125, which keeps the
    // remainder from going negative. Row 0 holds mask 0 and must stay 0 even where the threshold
    // is 0.
    return at.v > 0 && at.v >= thresholds[(at.v + 125) % 128 * 128 + (at.h + 300) % 128] ? 255 : 0;
  }));
}

}  // namespace
}  // namespace rows
