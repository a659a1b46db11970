#pragma once
#include <vector>

namespace KovraEngine::Replays::Utils {

// Smooths a series of samples, such as a coordinate of keyframes over time, by local regression. Each sample is moved onto a line
// fitted to its neighbours, with more weight on near ones. Each further pass reduces the weight of outliers.
class LoessInterpolator {
 public:
  using Values = std::vector<float>;
  static constexpr float DefaultBandwidth = .3f;
  static constexpr int DefaultRobustnessIterations = 2;

  // Bandwidth is the share of all samples to which each line is fitted. Invalid arguments throw std::invalid_argument, also in
  // Smooth.
  explicit LoessInterpolator(float bandwidth = DefaultBandwidth, int robustnessIters = DefaultRobustnessIterations);
  // xval must increase, and all lists have the same length. weights: no neighbourhood after the first begins or ends at a sample of
  // weight 0. Inside a neighbourhood, all samples count alike.
  Values Smooth(const Values& xval, const Values& yval, const Values& weights) const;

 private:
  float mBandwidth;
  int mRobustnessIterations;  // passes after the first
};

}  // namespace KovraEngine::Replays::Utils
