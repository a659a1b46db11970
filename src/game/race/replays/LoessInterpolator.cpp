#include "game/race/replays/LoessInterpolator.h"
#include <algorithm>
#include <cmath>
#include <optional>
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

static void CheckSamples(const Values& xval, const Values& yval, const Values& weights) {
  if (xval.size() != yval.size())
    ThrowInvalidArgument("Loess expects the abscissa and ordinate arrays to be of the same size, but got ", xval.size(),
        " abscisssae and ", yval.size(), " ordinatae");
  if (xval.size() != weights.size())
    ThrowInvalidArgument("Loess expects a weight for each of the ", xval.size(), " points, but got ", weights.size());
  if (xval.empty()) ThrowInvalidArgument("Loess expects at least 1 point");
  CheckAllFiniteReal(xval, "abscissae");
  CheckAllFiniteReal(yval, "ordinatae");
  CheckStrictlyIncreasing(xval);
}

namespace {
struct Samples {
  const Values& x;
  const Values& y;
  const Values& weights;  // see Smooth
  Values robustness;      // 1: the sample counts fully; 0: it is an outlier, and doesn't count
};

// Indices of the first and the last neighbour of a sample.
struct Window {
  size_t left;
  size_t right;
};
}  // namespace

// ---- neighbours of a sample

// Returns the next sample with a weight, or the number of samples if there is none.
static size_t NextNonzero(const Values& weights, size_t i) {
  size_t next = i + 1;
  while (next < weights.size() && weights[next] == 0) ++next;
  return next;
}

// Moves the window to the right if its next sample is nearer to sample i than its leftmost one. It moves by one step at most, which
// is enough for samples at regular intervals; after a gap, the window lags behind.
static void UpdateBandwidthInterval(const Samples& samples, size_t i, Window& window) {
  const Values& x = samples.x;
  const size_t next = NextNonzero(samples.weights, window.right);
  const bool isNextNearer = next < x.size() && x[next] - x[i] < x[i] - x[window.left];
  if (isNextNearer) window = {NextNonzero(samples.weights, window.left), next};
}

// ---- regression

static float Tricube(float x) {
  const float base = 1 - x * x * std::abs(x);
  return base * base * base;
}

// Fits a line to the neighbours by weighted least squares. Returns its value at the i-th sample; empty if no neighbour counts.
static std::optional<float> FitLine(const Samples& samples, size_t i, Window window) {
  const Values &x = samples.x, &y = samples.y;
  const size_t farthest = x[i] - x[window.left] > x[window.right] - x[i] ? window.left : window.right;
  const float scale = std::abs(1 / (x[farthest] - x[i]));
  float sum = 0, sumX = 0, sumXX = 0, sumY = 0, sumXY = 0;
  for (size_t k = window.left; k <= window.right; ++k) {
    const float weight = Tricube(scale * std::abs(x[k] - x[i])) * samples.robustness[k];
    const float weightedX = weight * x[k];
    sum += weight;
    sumX += weightedX;
    sumXX += weightedX * x[k];
    sumY += weight * y[k];
    sumXY += weightedX * y[k];
  }
  if (sum == 0) return {};

  const float meanX = sumX / sum, meanXX = sumXX / sum, meanY = sumY / sum, meanXY = sumXY / sum;
  const bool isSinglePoint = meanXX == meanX * meanX;
  const float slope = isSinglePoint ? 0 : (meanXY - meanX * meanY) / (meanXX - meanX * meanX);
  return slope * x[i] + meanY - slope * meanX;
}

// Moves each sample onto the line of its neighbours. If none of them counts, the sample keeps its value.
static void SmoothOnce(const Samples& samples, size_t neighbors, Values& smoothed) {
  Window window{0, neighbors - 1};
  for (size_t i = 0; i < smoothed.size(); ++i) {
    if (i > 0) UpdateBandwidthInterval(samples, i, window);
    smoothed[i] = FitLine(samples, i, window).value_or(smoothed[i]);
  }
}

// Reduces the robustness of samples that are far from their lines. Returns false if more than half of the samples lie on their
// lines: then there is nothing left to improve.
static bool WeakenOutliers(Samples& samples, const Values& smoothed) {
  Values residuals(smoothed.size());
  for (size_t i = 0; i < residuals.size(); ++i) residuals[i] = std::abs(samples.y[i] - smoothed[i]);
  Values sorted = residuals;
  std::ranges::sort(sorted);
  const float median = sorted[sorted.size() / 2];
  if (median == 0) return false;

  constexpr float outlierFactor = 6;  // samples farther than 6 medians from their line don't count any more, as usual in LOESS
  for (size_t i = 0; i < residuals.size(); ++i) {
    const float scaledResidual = residuals[i] / (outlierFactor * median);
    const float base = 1 - scaledResidual * scaledResidual;
    samples.robustness[i] = scaledResidual >= 1 ? 0 : base * base;
  }
  return true;
}

Values LoessInterpolator::Smooth(const Values& xval, const Values& yval, const Values& weights) const {
  CheckSamples(xval, yval, weights);
  const size_t count = xval.size();
  if (count <= 2) return yval;
  constexpr float roundingError = 1e-3f;  // without it, a bandwidth of 9.f / count could mean 8 neighbours
  const auto neighbors = size_t(mBandwidth * float(count) + roundingError);
  if (neighbors < 2)
    ThrowInvalidArgument("the bandwidth must be large enough to accomodate at least 2 points. There are ", count,
        "  data points, and bandwidth must be at least ", 2. / double(count), " but it is only ", mBandwidth);

  Samples samples{.x = xval, .y = yval, .weights = weights, .robustness = Values(count, 1)};
  Values smoothed = yval;
  SmoothOnce(samples, neighbors, smoothed);
  for (int pass = 0; pass < mRobustnessIterations && WeakenOutliers(samples, smoothed); ++pass)
    SmoothOnce(samples, neighbors, smoothed);
  return smoothed;
}

}  // namespace KovraEngine::Replays::Utils
