#include "core/splines/SplineParticles.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"

using engine::Ref, engine::Vector3;

namespace Norv::Splines {

REGISTER(SplineParticles);
REGISTER(SplineParticleSettings);

void SplineParticles::OrbitModule::Declare(engine::Declaration& d) {
  FIELD(Enabled);
  FIELD(DistanceMin);
  FIELD(DistanceMax);
  FIELD(DistanceMultiplier);
  FIELD(AngleMin);
  FIELD(AngleMax);
  FIELD(AngleMultiplier);
}

void SplineParticles::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Spline);
  FIELD(m_PathStart);
  FIELD(m_PathEnd);
  FIELD(m_PathCurve);
  FIELD(m_InverseDirection);
  FIELD(m_ApplyToChildren);
  FIELD(m_Orbit);
}

void SplineParticles::AfterFrame() {
  if (!m_Spline) return;
  if (!m_ApplyToChildren) {
    if (const Ref<engine::ParticleSystem> own = object->Get<engine::ParticleSystem>()) UpdateSystem(*own);
    return;
  }
  for (const auto& system : object->All<engine::ParticleSystem>(engine::Scope::Descendants, engine::Inactive::Include))
    UpdateSystem(*system);
}

// Returns the transform that converts positions on the spline to the space of the particles. Null if both have the same space.
static const engine::Transform* TransformToParticles(const engine::ParticleSystem& system, const BezierSpline& spline) {
  switch (system.settings.space) {
    case engine::ParticleSpace::World: return spline.object->Transform().Get();
    case engine::ParticleSpace::Custom: return system.customSpace.Get();
    default: return nullptr;
  }
}

void SplineParticles::UpdateSystem(engine::ParticleSystem& system) {
  const Ref<SplineParticleSettings> settings = system.object->Get<SplineParticleSettings>();
  if (settings && settings->IgnoreSpline()) return;
  const engine::Transform* toParticles = TransformToParticles(system, *m_Spline);
  for (engine::Particle& particle : system.Particles()) {
    const float t = SplineTime(particle);
    Vector3 position = m_Spline->GetLocalPoint(t);
    Vector3 direction = m_Spline->GetLocalDirection(t);
    if (toParticles) {
      position = toParticles->TransformPoint(position);
      direction = toParticles->TransformDirection(direction);
    }
    position += Orbit(t, particle, direction);
    if (settings) settings->Apply(particle, direction);
    // The velocity serves as an offset in m, so that particles don't form a thin line.
    particle.position = position + particle.velocity;
  }
}

float SplineParticles::SplineTime(const engine::Particle& particle) const {
  const float remainingLife = engine::Clamp01(particle.remainingLifetime / particle.startLifetime);
  const float progress = m_InverseDirection ? remainingLife : 1 - remainingLife;
  const float start = engine::Clamp01(m_PathStart);
  const float end = engine::Clamp(m_PathEnd, start, 1);
  return m_PathCurve.Evaluate(start + (end - start) * progress);
}

// At an angle of 0 degrees the particle is ahead on the path, at 90 degrees beside it: the offset is turned about the z axis, which
// suits paths in the plane of the screen.
Vector3 SplineParticles::Orbit(float t, const engine::Particle& particle, Vector3 direction) const {
  if (!m_Orbit.Enabled) return engine::Vector3Zero;
  const auto valueOf = [&](const engine::Curve& min, const engine::Curve& max) {
    return engine::Lerp(min.Evaluate(t), max.Evaluate(t), particle.Random());
  };
  const float distance = valueOf(m_Orbit.DistanceMin, m_Orbit.DistanceMax) * m_Orbit.DistanceMultiplier;
  if (engine::Approximately(distance, 0)) return engine::Vector3Zero;
  const float angle = valueOf(m_Orbit.AngleMin, m_Orbit.AngleMax) * m_Orbit.AngleMultiplier;
  return engine::AngleAxis(angle, engine::Vector3Forward) * engine::LookRotation(direction) * Vector3(0, 0, distance);
}

// ---- settings of a particle system

void SplineParticleSettings::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_IgnoreSpline);
  FIELD(m_Orientation);
}

void SplineParticleSettings::OrientationModule::Declare(engine::Declaration& d) {
  FIELD(Enabled);
  FIELD(Axis);
}

void SplineParticleSettings::Apply(engine::Particle& particle, Vector3 splineDirection) const {
  // The particle's top points in the direction of the path; 0 degrees is up.
  if (m_Orientation.Enabled) particle.rotation = engine::Rad2Deg * std::atan2(-splineDirection.x, splineDirection.y);
}

}  // namespace Norv::Splines
