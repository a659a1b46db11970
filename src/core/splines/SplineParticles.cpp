#include "core/splines/SplineParticles.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"

using engine::Clamp, engine::Lerp, engine::Ref, engine::Vector3;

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
    if (Ref<engine::ParticleSystem> own = object->Get<engine::ParticleSystem>()) UpdateSystem(*own);
    return;
  }
  for (auto& system : object->All<engine::ParticleSystem>(engine::Scope::Descendants, engine::Inactive::Include))
    UpdateSystem(*system);
}

// Returns a particle's offset from the path. At an angle of 0 degrees the particle is ahead on the path, at 90 degrees beside it:
// the offset is turned about the z axis, which suits paths in the plane of the screen.
Vector3 SplineParticles::Orbit(float t, const engine::Particle& particle, Vector3 direction) const {
  if (!m_Orbit.Enabled) return engine::Vector3Zero;
  const float share = particle.Random();  // where the particle is between the lower curves (0) and the upper ones (1)
  const float distance = Lerp(m_Orbit.DistanceMin.Evaluate(t), m_Orbit.DistanceMax.Evaluate(t), share) * m_Orbit.DistanceMultiplier;
  if (engine::Approximately(distance, 0)) return engine::Vector3Zero;
  const float angle = Lerp(m_Orbit.AngleMin.Evaluate(t), m_Orbit.AngleMax.Evaluate(t), share) * m_Orbit.AngleMultiplier;
  return engine::AngleAxis(angle, engine::Vector3Forward) * engine::LookRotation(direction) * Vector3(0, 0, distance);
}

void SplineParticles::UpdateSystem(engine::ParticleSystem& system) {
  const Ref<SplineParticleSettings> settings = system.object->Get<SplineParticleSettings>();
  if (settings && settings->IgnoreSpline()) return;
  const float start = engine::Clamp01(m_PathStart);
  const float end = Clamp(m_PathEnd, start, 1);
  const engine::Transform* space = nullptr;  // converts positions on the spline to those of particles; null: they are the same
  if (system.settings.space == engine::ParticleSpace::World) space = m_Spline->object->Transform().Get();
  else if (system.settings.space == engine::ParticleSpace::Custom) space = system.customSpace.Get();
  for (engine::Particle& particle : system.Particles()) {
    const float remainingLife = engine::Clamp01(particle.remainingLifetime / particle.startLifetime);
    const float progress = m_InverseDirection ? remainingLife : 1 - remainingLife;
    const float t = m_PathCurve.Evaluate(start + (end - start) * progress);
    Vector3 position = m_Spline->GetLocalPoint(t);
    Vector3 direction = m_Spline->GetLocalDirection(t);
    if (space) {
      position = space->TransformPoint(position);
      direction = space->TransformDirection(direction);
    }
    position += Orbit(t, particle, direction);
    if (settings) settings->Apply(particle, direction);
    particle.position =
        position + particle.velocity;  // the velocity serves as an offset in m, so that particles don't form a thin line
  }
}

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
