// How ParticleSystem turns its particles into data for the graphics card.
#include <algorithm>
#include <bit>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/FrameValues.h"

namespace engine {

// Interpolates between keys that are sorted by age; there is at least one. value: returns the number or colour of a key
template <class K, class F> static auto Interpolate(const std::vector<K>& keys, float age, F value) {
  size_t i = 0;
  while (i < keys.size() && keys[i].age < age) ++i;
  if (i == 0) return value(keys.front());
  if (i == keys.size()) return value(keys.back());
  const K &before = keys[i - 1], &after = keys[i];
  return LerpUnclamped(value(before), value(after), (age - before.age) / (after.age - before.age));
}

void ParticleSystem::Bake() {
  auto value = [](const ParticleSettings::Key& key) { return key.value; };
  auto light = [](const ParticleSettings::Tint& t) {  // 0xRRGGBB, unlike a particle's colour
    return LinearLight(Vector3(t.color >> 16 & 255, t.color >> 8 & 255, t.color & 255) / 255.f);
  };
  for (int i = 0; i <= curveSteps; ++i) {
    const float age = float(i) / curveSteps;
    curves[size_t(i)] = {
        .color = Vector4(Interpolate(settings.tints, age, light) * settings.shine, Interpolate(settings.alphas, age, value)),
        .size = Interpolate(settings.sizes, age, value),
        .heat = Interpolate(settings.heats, age, value),
    };
  }
}

// Returns the particles in the order in which they are drawn: from far to near if their look hides what is behind; otherwise, the
// order doesn't matter.
const std::vector<uint64_t>& ParticleSystem::DrawingOrder(const Matrix4& space, Vector3 eye) const {
  // Each number has the index of a particle in its lower half. The upper half is only for sorting: the bits of a positive float
  // increase with its value, so those of the distance are inverted to bring the farthest particle to the front.
  static std::vector<uint64_t> order;
  order.clear();
  const bool isInWorld = settings.space == ParticleSpace::World;
  for (size_t i = 0; i < particles.size(); ++i) {
    const Vector3 position = isInWorld ? particles[i].position : Vector3(space * Vector4(particles[i].position, 1));
    const Vector3 offset = position - eye;
    order.push_back(uint64_t(~std::bit_cast<uint32_t>(Dot(offset, offset))) << 32 | i);
  }
  const bool coversOthers = settings.look == ParticleLook::Puff || settings.look == ParticleLook::Shard;
  if (coversOthers) std::sort(order.begin(), order.end());
  return order;
}

// Converts a colour, with red in the lowest byte and alpha in the highest, to linear light.
static Vector4 LinearColor(uint32_t color) {
  return {LinearLight(Vector3(color & 255, color >> 8 & 255, color >> 16 & 255) / 255.f), float(color >> 24) / 255};
}

void ParticleSystem::AppendVertices(std::vector<ParticleVertex>& out, const Viewer& viewer) {
  if (!isBaked) Bake();
  isBaked = true;
  const ParticleSettings& s = settings;
  const Matrix4 space = SpaceToWorld();
  const glm::mat3 axes(space);  // rotates and scales
  const bool isInWorld = s.space == ParticleSpace::World;
  const float scale = isInWorld ? 1 : Magnitude(axes[1]);  // scale of the object's height, since sizes need a single number
  const std::vector<uint64_t>& order = DrawingOrder(space, viewer.position);
  const size_t first = out.size();
  out.resize(first + particles.size());
  for (size_t i = 0; i < order.size(); ++i) {
    const Particle& p = particles[uint32_t(order[i])];  // the lower half is the index
    const float age = Clamp01(1 - p.remainingLifetime / p.startLifetime);
    const CurveSample& sample = curves[size_t(age * curveSteps)];
    Vector4 color = sample.color;
    if (p.color != 0xFFFFFFFF) color *= LinearColor(p.color);
    Vector3 position = p.position;
    Vector3 streak = (p.velocity - viewer.velocity) * s.stretch;
    if (!isInWorld) {  // these particles move with an object, so their streaks don't depend on the viewer's velocity
      position = Vector3(space * Vector4(position, 1));
      streak = axes * p.velocity * s.stretch;
    }
    out[first + i] = {
        .position = position,
        .size = p.size * sample.size * scale,
        .streak = streak,
        .rotation = p.rotation * Deg2Rad,
        .color = color,
        .age = age,
        .random = p.Random(),
        .heat = sample.heat,
    };
  }
}

}  // namespace engine
