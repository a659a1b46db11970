#pragma once
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

// Components that continuously rotate or move an object.

ENUM(Space, World, Self)  // frame of reference of a rotation

// Rotates at a constant speed.
class Rotate : public engine::Component {
 public:
  engine::Vector3 axis{0, 1, 0};
  float speed = 0;  // degrees/s
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Rotates at a constant speed, which differs between copies.
class Rotator : public engine::Component {
 public:
  float speed = 10;                         // degrees/s
  float speedVariance = 10;                 // degrees/s; maximum random addition at the start
  engine::Vector3 rotationAmount{1, 1, 1};  // factor of the speed about each axis
  // true: uses Timers::GameDT, which limits long frames; false: the engine's time. Both follow the game's time scale.
  bool adhearToTimeScale = true;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};

// Moves at a constant speed.
class Mover : public engine::Component {
 public:
  float speed = 10;                          // m/s
  bool useForward = false;                   // along its own forward direction instead of movementAmount
  engine::Vector3 movementAmount{-1, 0, 0};  // direction
  bool useLocal = true;                      // movementAmount is relative to the parent
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Moves towards another object and stops there. Excludes its object and all descendants from culling.
class MoveTowards : public engine::Component {
 public:
  engine::Ref<engine::Transform> target1;
  float speed = 0;  // m/s
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};

namespace Kovra {

// Base of the two spinners below.
class Spinner : public engine::Component {
 public:
  ::Space Space() const { return m_Space; }
  float Speed() const { return m_Speed; }
  void SetSpeed(float to) { m_Speed = to; }
  bool UseUnscaledTime() const { return m_UseUnscaledTime; }
  void SetUseUnscaledTime(bool on) { m_UseUnscaledTime = on; }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetSpace(::Space to) { m_Space = to; }
  engine::Vector3 AxisSpeeds() const { return m_AxisSpeeds; }
  void SetAxisSpeeds(engine::Vector3 to) { m_AxisSpeeds = to; }

 protected:
  float DeltaTime() const;  // s
  ::Space m_Space = ::Space::World;
  engine::Vector3 m_AxisSpeeds{0, 1, 0};  // degrees/s per unit of speed
  float m_Speed = 10;
  bool m_UseUnscaledTime = false;
};

// Its speed around y follows a curve over its rotation: the y component of the quaternion, from -1 to 1.
class SpinObject : public Spinner {
 public:
  engine::Curve curve;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Its speed follows a sine with a period of 2π seconds.
class SineWaveSpinObject : public Spinner {
 public:
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not called by the game yet
  bool RemapZeroToOne() const { return m_RemapZeroToOne; }  // only rotates in one direction
  void SetRemapZeroToOne(bool on) { m_RemapZeroToOne = on; }

 private:
  float mTime = 0;  // s
  bool m_RemapZeroToOne = false;
};

}  // namespace Kovra
