// How the particles of a ParticleSystem move.
#include <algorithm>
#include <cmath>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"

namespace engine {

static bool IsAnySet(const ValueOverLife (&axes)[3]) {
  return std::ranges::any_of(axes, [](const ValueOverLife& value) { return !value.IsZero(); });
}

void ParticleSystem::PrepareMotion(const Matrix4& worldToSpace) {
  const glm::mat3 axes(worldToSpace);  // rotates and scales
  down = axes * Vector3(0, -pixelsPerUnit, 0);
  localPlanes.clear();
  for (const Ref<engine::Transform>& plane : planes) {
    if (!plane) continue;
    const Vector3 normal = Normalized(axes * plane->Up());
    const Vector3 position(worldToSpace * Vector4(plane->Position(), 1));
    localPlanes.push_back({.normal = normal, .distance = Dot(normal, position)});
  }
  hasVelocityCurves = IsAnySet(settings.velocity);
  hasForceCurves = IsAnySet(settings.force);
}

void ParticleSystem::MoveParticles(float seconds) {
  size_t count = 0;
  for (Particle& p : particles) {
    MoveParticle(p, seconds);
    if (settings.IsAroundViewer()) KeepAroundViewer(p);
    if (p.remainingLifetime > 0) particles[count++] = p;
  }
  particles.resize(count);
}

void ParticleSystem::MoveParticle(Particle& p, float seconds) {
  const ParticleSettings& s = settings;
  p.remainingLifetime -= seconds;
  const float age = p.Age();
  const float random = p.Random();

  p.velocity += down * (s.gravity * seconds);
  if (hasForceCurves)
    for (int axis = 0; axis < 3; ++axis) p.velocity[axis] += s.force[axis].At(age, random) * seconds;
  p.velocity *= 1 / (1 + s.drag * seconds);

  Vector3 velocity = p.velocity;  // includes velocity curves and swirl, which don't accumulate
  if (hasVelocityCurves)
    for (int axis = 0; axis < 3; ++axis) velocity[axis] += s.velocity[axis].At(age, random);
  if (s.swirl > 0) {
    const float phase = random * 40 + age * 5;  // arbitrary numbers, so that neither two particles nor two axes swing together
    velocity += Vector3(std::sin(phase + p.position.y), std::sin(phase * 1.3f) * 0.5f, std::sin(phase * 0.8f + 2)) * s.swirl;
  }
  p.position += velocity * seconds;

  p.rotation += p.spin * seconds;
  if (s.spinBySpeed.high != 0 || s.spinBySpeed.low != 0)
    p.rotation += LerpUnclamped(s.spinBySpeed.low, s.spinBySpeed.high, random) * Magnitude(p.velocity) * seconds;
  if (s.bounce) Bounce(p, *s.bounce);
}

void ParticleSystem::Bounce(Particle& p, float bounce) {
  constexpr float maxDepth = 1.5f;  // m; deeper particles came from the other side of the plane
  constexpr float keptSpin = .6f;
  constexpr float minKeptSpeed = .4f;  // along the plane; the less a particle bounces, the more it is also slowed down there
  const float keptSpeed = minKeptSpeed + (1 - minKeptSpeed) * bounce;
  for (const auto& [normal, distance] : localPlanes) {
    const float height = Dot(normal, p.position) - distance;
    const float approach = Dot(normal, p.velocity);  // below 0: towards the plane
    if (height >= 0 || height < -maxDepth || approach >= 0) continue;
    p.position -= normal * height;
    p.velocity = (p.velocity - normal * approach) * keptSpeed - normal * (approach * bounce);
    p.spin *= keptSpin;
    ++hitCount;
  }
}

// Moves a particle up or down onto a plane, unless that is vertical.
static void LayOnPlane(Vector3& position, Vector3 normal, float distance) {
  if (normal.y != 0) position.y = (distance - normal.x * position.x - normal.z * position.z) / normal.y;
}

// Keeps a particle, such as a raindrop, in the box around the camera: a particle that leaves the box comes in again on the opposite
// side, and an expired particle starts again.
void ParticleSystem::KeepAroundViewer(Particle& p) const {
  if (p.remainingLifetime <= 0 && state == State::Playing) p.remainingLifetime += p.startLifetime;

  const Ref<Camera> camera = Camera::Main();
  const Vector3 center = camera ? camera->object->Transform()->Position() : Vector3(emitter.Pose()[3]);
  const Vector3& halfSize = settings.aroundViewer;
  for (int axis = 0; axis < 3; ++axis) {
    if (halfSize[axis] <= 0) continue;
    const float size = 2 * halfSize[axis];
    const float boxesAway = std::floor((p.position[axis] - center[axis] + halfSize[axis]) / size);  // 0: inside the box
    p.position[axis] -= boxesAway * size;
  }

  const bool isFlat = halfSize.y == 0;
  if (isFlat && !localPlanes.empty()) LayOnPlane(p.position, localPlanes[0].normal, localPlanes[0].distance);
}

}  // namespace engine
