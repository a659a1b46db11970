// Smoothing of recorded drives by local regression (LOESS).
#include <gmock/gmock.h>
#include <cmath>
#include "game/race/replays/LoessInterpolator.h"

using KovraEngine::Replays::Utils::LoessInterpolator;
using Values = LoessInterpolator::Values;

// Returns the message of the std::invalid_argument that the function throws; empty if it throws none.
static std::string ErrorOf(auto&& function) {
  try {
    function();
  } catch (const std::invalid_argument& error) {
    return error.what();
  }
  return "";
}

TEST(LoessInterpolator, IgnoresOutliers) {
  Values x, line, noisy;
  for (int i = 0; i < 21; ++i) {
    x.push_back(float(i));
    line.push_back(3 + 2 * float(i));
    noisy.push_back(line.back() + (i % 2 ? .2f : -.2f));
  }
  const Values weights(21, 1);
  noisy[10] += 30;
  const float afterOnePass = LoessInterpolator(/*bandwidth=*/.5f, /*robustnessIters=*/0).Smooth(x, noisy, weights)[10];
  const float afterThreePasses = LoessInterpolator(/*bandwidth=*/.5f, /*robustnessIters=*/2).Smooth(x, noisy, weights)[10];
  EXPECT_GT(afterOnePass - line[10], 3);  // a single pass is still affected by the outlier
  EXPECT_NEAR(afterThreePasses, line[10], .2f);
}

TEST(LoessInterpolator, KeepsAStraightLine) {
  Values x, line;
  for (int i = 0; i < 21; ++i) {
    x.push_back(float(i));
    line.push_back(3 + 2 * float(i));
  }
  const Values smoothed = LoessInterpolator(.5f, 2).Smooth(x, line, Values(21, 1));
  EXPECT_THAT(smoothed, testing::Pointwise(testing::FloatNear(.01f), line));
}

TEST(LoessInterpolator, ReturnsFiniteValuesWithoutUsableNeighbors) {
  const Values x{0, 1, 2, 3, 4, 5, 6}, y{0, 1, 0, 1, 90, 1, 0};
  for (float value : LoessInterpolator(.45f, 3).Smooth(x, y, Values(7, 1))) EXPECT_TRUE(std::isfinite(value));
}

TEST(LoessInterpolator, ExplainsInvalidArguments) {
  EXPECT_EQ(ErrorOf([] { LoessInterpolator(1.5f, 2); }), "bandwidth must be in the interval [0,1], but got 1.5");
  EXPECT_EQ(ErrorOf([] { LoessInterpolator(.5f, -1); }), "the number of robustness iterations must be non-negative, but got -1");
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
      {{1, 2}, {7, 9}, ""},
  };
  for (const auto& c : cases) EXPECT_EQ(ErrorOf([&] { LoessInterpolator().Smooth(c.x, c.y, Values(c.x.size(), 1)); }), c.message);
}
