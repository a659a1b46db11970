#pragma once
#include "core/splines/BezierSpline.h"
#include "engine/core/Curve.h"

namespace engine {
class ParticleSystem;
struct Particle;
}  // namespace engine

namespace Norv::Splines {

// Not used by the game yet: moves the particles of its object along a spline over their lifetime.
class SplineParticles : public engine::Component {
 public:
  // Keeps particles at a distance from the path. The distance and its angle lie between the curves Min and Max, which are defined
  // over the position on the spline. Each particle has a random place between the two curves.
  struct OrbitModule {
    bool Enabled = false;
    engine::Curve DistanceMin = engine::Curve::Constant(0);
    engine::Curve DistanceMax = engine::Curve::Constant(1);
    float DistanceMultiplier = 0;  // m; 0: the particles stay on the path
    engine::Curve AngleMin = engine::Curve::Constant(0);
    engine::Curve AngleMax = engine::Curve::Constant(1);
    float AngleMultiplier = 0;  // degrees
    void Declare(engine::Declaration& d);
  };

  engine::Ref<BezierSpline> m_Spline;
  float m_PathStart = 0;                                          // where particles are born: 0 to 1
  float m_PathEnd = 1;                                            // where they die
  engine::Curve m_PathCurve = engine::Curve::Linear(0, 0, 1, 1);  // maps the values from m_PathStart to m_PathEnd to the spline's t
  bool m_InverseDirection = false;                                // particles move from m_PathEnd to m_PathStart
  bool m_ApplyToChildren = false;                                 // also moves the particles of the systems below its object
  OrbitModule m_Orbit;

  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  void UpdateSystem(engine::ParticleSystem& system);
  float SplineTime(const engine::Particle& particle) const;  // the spline's t for a particle of this age
  // Returns the particle's offset from the path. direction: of the path at t
  engine::Vector3 Orbit(float t, const engine::Particle& particle, engine::Vector3 direction) const;
};

// Not used by the game yet: component of a particle system that excludes it from SplineParticles, or aligns its particles with the
// spline.
class SplineParticleSettings : public engine::Component {
 public:
  // Turns the particle's top towards the path's direction.
  struct OrientationModule {
    bool Enabled = false;
    engine::Vector3 Axis{0, 0, 1};  // has no effect, since particles always face the camera
    void Declare(engine::Declaration& d);
  };

  bool IgnoreSpline() const { return m_IgnoreSpline; }
  void SetIgnoreSpline(bool to) { m_IgnoreSpline = to; }
  void Apply(engine::Particle& particle, engine::Vector3 splineDirection) const;
  void Declare(engine::Declaration& d) override;

 private:
  bool m_IgnoreSpline = false;
  OrientationModule m_Orientation;
};

}  // namespace Norv::Splines
