#pragma once
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

// Parts that keep an object turning or moving.

ENUM(Space, World, Self)  // the frame in which something turns

// Turns at a steady speed.
class Rotate : public engine::Component {
 public:
  engine::Vector3 axis{0, 1, 0};
  float speed = 0;  // degrees/s
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// The same, each copy at a speed of its own.
class Rotator : public engine::Component {
 public:
  float speed = 10, speedVariance = 10;  // degrees/s; up to so much is added at the start
  engine::Vector3 rotationAmount{1, 1, 1};
  bool adhearToTimeScale = true;  // turns by the game's time
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};

// Moves at a steady speed.
class Mover : public engine::Component {
 public:
  float speed = 10;         // m/s
  bool useForward = false;  // its own forward way; else movementAmount
  engine::Vector3 movementAmount{-1, 0, 0};
  bool useLocal = true;  // movementAmount is in the frame of the one above
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Moves towards another object and stops on it.
class MoveTowards : public engine::Component {
 public:
  engine::Ref<engine::Transform> target1;
  float speed = 0;  // m/s
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};

namespace Kovra {

// What the two spinners below share.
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
  float DeltaTime() const;  // s
  ::Space m_Space = ::Space::World;
  engine::Vector3 m_AxisSpeeds{0, 1, 0};  // degrees/s for each unit of speed
  float m_Speed = 10;
  bool m_UseUnscaledTime = false;
};

// Its speed about y follows a curve over how far it has turned.
class SpinObject : public Spinner {
 public:
  engine::Curve curve;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Its speed swings with a sine of one beat in 2π seconds.
class SineWaveSpinObject : public Spinner {
 public:
  bool RemapZeroToOne() const { return m_RemapZeroToOne; }  // turns one way only
  void SetRemapZeroToOne(bool on) { m_RemapZeroToOne = on; }
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  float mTime = 0;  // s
  bool m_RemapZeroToOne = false;
};

}  // namespace Kovra
