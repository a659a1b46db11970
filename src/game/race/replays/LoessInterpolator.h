#pragma once
#include <vector>

namespace KovraEngine::Replays::Utils {

// Smooths a series of samples by local regression (LOESS). Each sample is moved onto a line that is fitted to its neighbours. Near
// neighbours have more weight. Each further pass reduces the weight of outliers. A developers' tool smooths recordings with it.
class LoessInterpolator {
 public:
  using Values = std::vector<float>;
  static constexpr float DefaultBandwidth = .3f;
  static constexpr int DefaultRobustnessIterations = 2;

  // bandwidth: the share of all samples that are neighbours. robustnessIters: number of further passes. Invalid arguments throw
  // std::invalid_argument, also in Smooth.
  explicit LoessInterpolator(float bandwidth = DefaultBandwidth, int robustnessIters = DefaultRobustnessIterations);
  // xval must increase, and all lists have the same length. weights: 0 for samples that can't become the first or last neighbour of
  // others; all other values have the same effect.
  Values Smooth(const Values& xval, const Values& yval, const Values& weights) const;

 private:
  float mBandwidth;
  int mRobustnessIterations;
};

}  // namespace KovraEngine::Replays::Utils
