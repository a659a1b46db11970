#pragma once
#include <vector>

namespace KovraEngine::Replays::Utils {

// Smooths a series of samples, such as a coordinate of keyframes over time. Each is moved onto a line that is fitted to
// its neighbours, the near ones counting most; those far off their line count less from one pass to the next.
class LoessInterpolator {
 public:
  using Values = std::vector<float>;
  static constexpr float DefaultBandwidth = .3f;
  static constexpr int DefaultRobustnessIterations = 2;

  // bandwidth: the share of all samples that each line is fitted to. What can't be used is a std::invalid_argument, below too.
  explicit LoessInterpolator(float bandwidth = DefaultBandwidth, int robustnessIters = DefaultRobustnessIterations);
  Values Smooth(const Values& xval, const Values& yval, const Values& weights) const;  // samples of weight 0 are no new neighbours

 private:
  float mBandwidth;
  int mRobustnessIterations;  // passes after the first
};

}  // namespace KovraEngine::Replays::Utils
