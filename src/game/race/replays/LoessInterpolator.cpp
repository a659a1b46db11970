#include "game/race/replays/LoessInterpolator.h"
#include <algorithm>
#include <cmath>
#include <stdexcept>
#include "core/SuperString.h"

namespace KovraEngine::Replays::Utils {

using Values = LoessInterpolator::Values;

template <class... V> [[noreturn]] static void ThrowInvalidArgument(const V&... message) {
  throw std::invalid_argument(StringCollider::SuperString::Format(message...));
}

LoessInterpolator::LoessInterpolator(float bandwidth, int robustnessIters)
    : mBandwidth(bandwidth), mRobustnessIterations(robustnessIters) {
  if (!(bandwidth >= 0 && bandwidth <= 1)) ThrowInvalidArgument("bandwidth must be in the interval [0,1], but got ", bandwidth);
  if (robustnessIters < 0)
    ThrowInvalidArgument("the number of robustness iterations must be non-negative, but got ", robustnessIters);
}

// ---- validation

static void CheckAllFiniteReal(const Values& values, const char* name) {
  for (size_t i = 0; i < values.size(); ++i)
    if (!std::isfinite(values[i]))
      ThrowInvalidArgument("all ", name, " must be finite real numbers, but ", i, "-th is ", values[i]);
}
static void CheckStrictlyIncreasing(const Values& xval) {
  for (size_t i = 1; i < xval.size(); ++i)
    if (xval[i - 1] >= xval[i])
      ThrowInvalidArgument("the abscissae array must be sorted in a strictly increasing order, but the ", i - 1, "-th element is ",
          xval[i - 1], " whereas ", i, "-th is ", xval[i]);
}

// ---- neighbours of a sample

namespace {
struct Window {
  size_t left;
  size_t right;
};
}  // namespace

// Returns the next sample with a weight, or the number of samples if there is none.
static size_t NextNonzero(const Values& weights, size_t i) {
  do {
    ++i;
  } while (i < weights.size() && weights[i] == 0);
  return i;
}
// Moves the window to the right if its next sample is nearer to sample i than its leftmost one. It moves by one step at most, which
// is enough for samples at regular intervals; after a gap, the window lags behind.
static void UpdateBandwidthInterval(const Values& xval, const Values& weights, size_t i, Window& window) {
  const size_t next = NextNonzero(weights, window.right);
  if (next < xval.size() && xval[next] - xval[i] < xval[i] - xval[window.left]) window = {NextNonzero(weights, window.left), next};
}

static float Tricube(float x) {
  const float base = 1 - x * x * std::abs(x);
  return base * base * base;
}

// Fits a line to the neighbours by weighted least squares. Returns its value at the i-th sample, or the fallback if all neighbours
// have a weight of 0.
static float FitLine(const Values& x, const Values& y, const Values& robustness, size_t i, Window window, float fallback) {
  const size_t farthest = x[i] - x[window.left] > x[window.right] - x[i] ? window.left : window.right;
  const float scale = std::abs(1 / (x[farthest] - x[i]));
  float sum = 0, sumX = 0, sumXX = 0, sumY = 0, sumXY = 0;
  for (size_t k = window.left; k <= window.right; ++k) {
    const float weight = Tricube(scale * std::abs(x[k] - x[i])) * robustness[k];
    const float weightedX = weight * x[k];
    sum += weight;
    sumX += weightedX;
    sumXX += weightedX * x[k];
    sumY += weight * y[k];
    sumXY += weightedX * y[k];
  }
  if (sum == 0) return fallback;

  const float meanX = sumX / sum, meanXX = sumXX / sum, meanY = sumY / sum, meanXY = sumXY / sum;
  const bool isSinglePoint = meanXX == meanX * meanX;
  const float slope = isSinglePoint ? 0 : (meanXY - meanX * meanY) / (meanXX - meanX * meanX);
  return slope * x[i] + meanY - slope * meanX;
}

// Reduces the weight of samples that are far from their lines. Returns false if more than half of the samples lie on their lines:
// then there is nothing left to improve.
static bool WeighByResiduals(const Values& residuals, Values& robustness) {
  Values sorted = residuals;
  std::ranges::sort(sorted);
  const float median = sorted[sorted.size() / 2];
  if (median == 0) return false;
  constexpr float outlierFactor = 6;  // samples farther than 6 medians from their line don't count any more, as usual in LOESS
  for (size_t i = 0; i < residuals.size(); ++i) {
    const float scaledResidual = residuals[i] / (outlierFactor * median);
    const float base = 1 - scaledResidual * scaledResidual;
    robustness[i] = scaledResidual >= 1 ? 0 : base * base;
  }
  return true;
}

Values LoessInterpolator::Smooth(const Values& xval, const Values& yval, const Values& weights) const {
  const size_t count = xval.size();
  if (count != yval.size())
    ThrowInvalidArgument("Loess expects the abscissa and ordinate arrays to be of the same size, but got ", count,
        " abscisssae and ", yval.size(), " ordinatae");
  if (count != weights.size())
    ThrowInvalidArgument("Loess expects a weight for each of the ", count, " points, but got ", weights.size());
  if (count == 0) ThrowInvalidArgument("Loess expects at least 1 point");
  CheckAllFiniteReal(xval, "abscissae");
  CheckAllFiniteReal(yval, "ordinatae");
  CheckStrictlyIncreasing(xval);
  if (count <= 2) return yval;
  constexpr float roundingError = 1e-3f;  // without it, a bandwidth of 9.f / count could mean 8 neighbours
  const auto neighbors = size_t(mBandwidth * float(count) + roundingError);
  if (neighbors < 2)
    ThrowInvalidArgument("the bandwidth must be large enough to accomodate at least 2 points. There are ", count,
        "  data points, and bandwidth must be at least ", 2. / double(count), " but it is only ", mBandwidth);

  // After the first pass, outliers have less weight.
  Values smoothed = yval, residuals(count), robustness(count, 1);
  for (int pass = 0; pass <= mRobustnessIterations; ++pass) {
    Window window{0, neighbors - 1};
    for (size_t i = 0; i < count; ++i) {
      if (i > 0) UpdateBandwidthInterval(xval, weights, i, window);
      smoothed[i] = FitLine(xval, yval, robustness, i, window, smoothed[i]);
      residuals[i] = std::abs(yval[i] - smoothed[i]);
    }
    if (!WeighByResiduals(residuals, robustness)) break;
  }
  return smoothed;
}

}  // namespace KovraEngine::Replays::Utils
