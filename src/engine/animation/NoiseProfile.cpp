#include "engine/animation/NoiseProfile.h"
#include "engine/core/Noise.h"

namespace engine {

// The noise has two dimensions. The time runs along x, and each wave has a y of its own, so that all waves differ. firstY: y of the
// first wave
static Vector3 SampleWaves(const NoiseProfile::Axes& axes, float time, float firstY) {
  constexpr float axisDistance = 17.3f, waveDistance = 5.1f;  // chosen so that no two waves get the same y
  Vector3 sum(0);
  for (int axis = 0; axis < 3; ++axis) {
    const std::vector<NoiseProfile::Wave>& waves = axes[size_t(axis)];
    for (size_t i = 0; i < waves.size(); ++i) {
      const float y = firstY + float(axis) * axisDistance + float(i) * waveDistance;
      sum[axis] += (PerlinNoise(time * waves[i].frequency, y) - .5f) * 2 * waves[i].amplitude;  // the noise is from 0 to 1
    }
  }
  return sum;
}

Vector3 NoiseProfile::PositionAt(float time) const { return SampleWaves(position, time, /*firstY=*/0); }
Vector3 NoiseProfile::RotationAt(float time) const { return SampleWaves(rotation, time, /*firstY=*/100); }

const NoiseProfile& NoiseProfile::Handheld() {
  static const NoiseProfile profile = [] {
    NoiseProfile p;
    p.position[0] = {{.frequency = .3f, .amplitude = .05f}, {.frequency = 1.1f, .amplitude = .02f}};
    p.position[1] = {{.frequency = .35f, .amplitude = .05f}, {.frequency = 1.3f, .amplitude = .02f}};
    p.position[2] = {{.frequency = .2f, .amplitude = .03f}};
    p.rotation[0] = {{.frequency = .4f, .amplitude = .8f}, {.frequency = 1.7f, .amplitude = .25f}};
    p.rotation[1] = {{.frequency = .3f, .amplitude = 1}, {.frequency = 1.4f, .amplitude = .3f}};
    p.rotation[2] = {{.frequency = .25f, .amplitude = .4f}};
    return p;
  }();
  return profile;
}

}  // namespace engine
