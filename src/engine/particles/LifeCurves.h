#pragma once
#include <array>
#include "engine/core/Maths.h"

namespace engine {

struct ParticleSettings;

// How colour, size and heat of particles change over their life: the lists of keys in ParticleSettings, computed for many ages in
// advance.
class LifeCurves {
 public:
  struct Sample {
    Vector4 color;  // linear, with alpha
    float size;     // factor
    float heat;     // 1: burning; 0: only lit
  };
  explicit LifeCurves(const ParticleSettings& settings);
  const Sample& At(float age) const { return samples[size_t(age * lastSample)]; }  // age: from 0 to 1

 private:
  static constexpr int lastSample = 64;
  std::array<Sample, lastSample + 1> samples;
};

}  // namespace engine
