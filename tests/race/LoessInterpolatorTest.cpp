// Smoothing of recorded drives by local regression (LOESS).
#include <gmock/gmock.h>
#include <cmath>
#include "game/race/replays/LoessInterpolator.h"

using KovraEngine::Replays::Utils::LoessInterpolator;
using Values = LoessInterpolator::Values;

namespace {
// Samples on the line y = 3 + 2x, with equal weights.
struct SmoothedLine : testing::Test {
  static constexpr size_t count = 21;
  Values x, y;
  const Values weights = Values(count, 1);

  SmoothedLine() {
    for (size_t i = 0; i < count; ++i) {
      x.push_back(float(i));
      y.push_back(3 + 2 * float(i));
    }
  }
};
}  // namespace

TEST_F(SmoothedLine, StaysStraight) {
  const Values smoothed = LoessInterpolator(/*bandwidth=*/.5f, /*robustnessIters=*/2).Smooth(x, y, weights);
  EXPECT_THAT(smoothed, testing::Pointwise(testing::FloatNear(.01f), y));
}

TEST_F(SmoothedLine, IgnoresAnOutlierAfterFurtherPasses) {
  constexpr size_t outlier = 10;
  Values noisy = y;
  for (size_t i = 0; i < count; ++i) noisy[i] += i % 2 ? .2f : -.2f;
  noisy[outlier] += 30;
  const auto errorAtOutlier = [&](int furtherPasses) {
    return LoessInterpolator(/*bandwidth=*/.5f, furtherPasses).Smooth(x, noisy, weights)[outlier] - y[outlier];
  };
  EXPECT_GT(errorAtOutlier(/*furtherPasses=*/0), 3);
  EXPECT_NEAR(errorAtOutlier(/*furtherPasses=*/2), 0, .2f);
}

TEST(LoessInterpolator, ReturnsFiniteValuesWithoutUsableNeighbors) {
  const Values x{0, 1, 2, 3, 4, 5, 6};
  // The samples beside the outlier are too far away to count, and further passes also ignore the outlier itself.
  const Values y{0, 1, 0, 1, 90, 1, 0};
  const Values smoothed = LoessInterpolator(/*bandwidth=*/.45f, /*robustnessIters=*/3).Smooth(x, y, Values(x.size(), 1));
  for (const float value : smoothed) EXPECT_TRUE(std::isfinite(value));
}

TEST(LoessInterpolator, KeepsTwoSamplesAsTheyAre) {
  const Values x{1, 2}, y{7, 9}, weights{1, 1};
  EXPECT_EQ(LoessInterpolator().Smooth(x, y, weights), y);
}

// Returns the message of the std::invalid_argument that the function throws; empty if it throws none.
static std::string ErrorOf(auto&& function) {
  try {
    function();
  } catch (const std::invalid_argument& error) {
    return error.what();
  }
  return "";
}

TEST(LoessInterpolator, ExplainsInvalidOptions) {
  EXPECT_EQ(ErrorOf([] { LoessInterpolator(/*bandwidth=*/1.5f); }), "bandwidth must be in the interval [0,1], but got 1.5");
  EXPECT_EQ(ErrorOf([] { LoessInterpolator(/*bandwidth=*/.5f, /*robustnessIters=*/-1); }),
      "the number of robustness iterations must be non-negative, but got -1");
}

TEST(LoessInterpolator, ExplainsInvalidSamples) {
  const float nan = std::nanf("");
  const struct {
    Values x;
    Values y;
    const char* message;
  } cases[] = {
      {{1, 2}, {1}, "Loess expects the abscissa and ordinate arrays to be of the same size, but got 2 abscisssae and 1 ordinatae"},
      {{}, {}, "Loess expects at least 1 point"},
      {{1, nan}, {1, 1}, "all abscissae must be finite real numbers, but 1-th is nan"},
      {{1, 2}, {nan, 1}, "all ordinatae must be finite real numbers, but 0-th is nan"},
      {{1, 1}, {1, 1},
          "the abscissae array must be sorted in a strictly increasing order, but the 0-th element is 1 whereas 1-th is 1"},
      {{1, 2, 3, 4}, {1, 2, 3, 4},
          "the bandwidth must be large enough to accomodate at least 2 points. There are 4  data points, and bandwidth must be at "
          "least 0.5 but it is only 0.3"},
  };
  for (const auto& [x, y, message] : cases) {
    const Values weights(x.size(), 1);
    EXPECT_EQ(ErrorOf([&] { LoessInterpolator().Smooth(x, y, weights); }), message);
  }
}
