#pragma once
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

// Not used by templates yet: components that rotate their object at a speed that changes, or that differs between objects. See
// Rotate for a constant speed.

ENUM(Space, World, Self)  // the axes about which an object rotates: those of the world, or its own

// Rotates at a constant speed, which is a little different for each object.
class Rotator : public engine::Component {
 public:
  float speed = 10;                         // degrees/s
  float speedVariance = 10;                 // degrees/s; maximum of the random speed that is added at the start
  engine::Vector3 rotationAmount{1, 1, 1};  // factors of the speed about the object's own x, y and z axes
  // true: follows Timers::GameDT, which shortens long frames; false: Clock::delta. In spite of the name, both follow the time
  // scale.
  bool adhearToTimeScale = true;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};

namespace Kovra {

// Base of the two spinners below.
class Spinner : public engine::Component {
 public:
  ::Space Space() const { return m_Space; }
  void SetSpace(::Space to) { m_Space = to; }
  engine::Vector3 AxisSpeeds() const { return m_AxisSpeeds; }
  void SetAxisSpeeds(engine::Vector3 to) { m_AxisSpeeds = to; }
  float Speed() const { return m_Speed; }
  void SetSpeed(float to) { m_Speed = to; }
  bool UseUnscaledTime() const { return m_UseUnscaledTime; }
  void SetUseUnscaledTime(bool on) { m_UseUnscaledTime = on; }

  void Declare(engine::Declaration& d) override;

 protected:
  float DeltaTime() const;  // duration of the last frame, in s
  void Spin(float speed);   // rotates the object for one frame, at `speed` times m_AxisSpeeds

  ::Space m_Space = ::Space::World;
  engine::Vector3 m_AxisSpeeds{0, 1, 0};  // degrees/s about x, y and z, at a speed of 1
  float m_Speed = 10;
  bool m_UseUnscaledTime = false;
};

// Rotates around y at a speed that depends on its current rotation.
class SpinObject : public Spinner {
 public:
  engine::Curve curve;  // maps y of the rotation's quaternion (-1 to 1) to y of m_AxisSpeeds

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Rotates at a speed that follows a sine with a period of 2π seconds.
class SineWaveSpinObject : public Spinner {
 public:
  bool RemapZeroToOne() const { return m_RemapZeroToOne; }  // true: the speed is never negative
  void SetRemapZeroToOne(bool on) { m_RemapZeroToOne = on; }

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  float mTime = 0;  // s
  bool m_RemapZeroToOne = false;
};

}  // namespace Kovra
