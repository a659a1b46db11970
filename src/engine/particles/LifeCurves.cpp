#include "engine/particles/LifeCurves.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/FrameValues.h"

namespace engine {

// Interpolates between keys that are sorted by age; there is at least one. valueOf: returns the number or colour of a key
template <class Key, class F> static auto Interpolate(const std::vector<Key>& keys, float age, F valueOf) {
  const auto after = std::ranges::find_if(keys, [&](const Key& key) { return key.age >= age; });
  if (after == keys.begin()) return valueOf(keys.front());
  if (after == keys.end()) return valueOf(keys.back());
  const auto before = after - 1;
  return LerpUnclamped(valueOf(*before), valueOf(*after), (age - before->age) / (after->age - before->age));
}

LifeCurves::LifeCurves(const ParticleSettings& settings) {
  const auto value = [](const ParticleSettings::Key& key) { return key.value; };
  const auto light = [](const ParticleSettings::Tint& tint) {
    return LinearLight(Vector3(tint.color >> 16 & 255, tint.color >> 8 & 255, tint.color & 255) / 255.f);
  };
  for (int i = 0; i <= lastSample; ++i) {
    const float age = float(i) / lastSample;
    samples[size_t(i)] = {
        .color = Vector4(Interpolate(settings.tints, age, light) * settings.shine, Interpolate(settings.alphas, age, value)),
        .size = Interpolate(settings.sizes, age, value),
        .heat = Interpolate(settings.heats, age, value),
    };
  }
}

}  // namespace engine
