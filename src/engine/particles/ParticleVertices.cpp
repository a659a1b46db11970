// How ParticleSystem turns its particles into data for the graphics card.
#include <algorithm>
#include <bit>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/FrameValues.h"

namespace engine {

// Converts a particle's colour to linear light, with alpha.
static Vector4 LinearColor(uint32_t color) {
  constexpr uint32_t white = 0xFFFFFFFF;
  if (color == white) return Vector4(1);  // saves time, since most particles are white
  return {LinearLight(Vector3(color & 255, color >> 8 & 255, color >> 16 & 255) / 255.f), float(color >> 24) / 255};
}

static void SortFromFarToNear(std::span<ParticleVertex> vertices, Vector3 eye) {
  // Sorts numbers instead of vertices, which takes less time. The lower half of each number is the index of a vertex. The upper
  // half is the inverted distance: the bits of a positive float increase with its value.
  static std::vector<uint64_t> order;
  order.clear();
  for (size_t i = 0; i < vertices.size(); ++i) {
    const float squaredDistance = SqrMagnitude(vertices[i].position - eye);
    order.push_back(uint64_t(~std::bit_cast<uint32_t>(squaredDistance)) << 32 | i);
  }
  std::ranges::sort(order);

  static std::vector<ParticleVertex> sorted;
  sorted.clear();
  for (const uint64_t number : order) sorted.push_back(vertices[uint32_t(number)]);
  std::ranges::copy(sorted, vertices.begin());
}

void ParticleSystem::AppendVertices(std::vector<ParticleVertex>& out, const Viewer& viewer) {
  if (!curves) curves.emplace(settings);
  const bool isInWorld = settings.space == ParticleSpace::World;
  const Matrix4 toWorld = SpaceToWorld();
  const glm::mat3 axes(toWorld);           // rotates and scales
  const float scale = Magnitude(axes[1]);  // scale of the object's height, since sizes need a single number
  const size_t first = out.size();
  for (const Particle& p : particles) {
    const float age = Clamp01(p.Age());
    const LifeCurves::Sample& sample = curves->At(age);
    // The streaks of particles that move with an object don't depend on the viewer's velocity.
    const Vector3 velocity = isInWorld ? p.velocity - viewer.velocity : axes * p.velocity;
    out.push_back({
        .position = Vector3(toWorld * Vector4(p.position, 1)),
        .size = p.size * sample.size * scale,
        .streak = velocity * settings.stretch,
        .rotation = p.rotation * Deg2Rad,
        .color = sample.color * LinearColor(p.color),
        .age = age,
        .random = p.Random(),
        .heat = sample.heat,
    });
  }

  const bool coversOthers = settings.look == ParticleLook::Puff || settings.look == ParticleLook::Shard;
  if (coversOthers) SortFromFarToNear({out.begin() + long(first), out.end()}, viewer.position);
}

}  // namespace engine
