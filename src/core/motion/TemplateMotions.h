#pragma once
#include <string>
#include "engine/animation/Animator.h"
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

// Components for the templates of levels. No template uses them yet, but new templates may, so the names, namespaces and fields of
// these components are fixed. Components that templates already use are in separate files.

namespace engine {
class Camera;
}

ENUM(Space, World, Self)  // frame of reference of a rotation

// Rotates at a constant speed, which is a little different for each object.
class Rotator : public engine::Component {
 public:
  float speed = 10;                         // degrees/s
  float speedVariance = 10;                 // degrees/s; maximum random addition at the start
  engine::Vector3 rotationAmount{1, 1, 1};  // factor of the speed about each axis
  // true: follows Timers::GameDT, which shortens long frames; false: Clock::delta. In spite of the name, both follow the time
  // scale.
  bool adhearToTimeScale = true;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};

namespace Kovra {

// Base of the two spinners below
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
  engine::Vector3 m_AxisSpeeds{0, 1, 0};  // degrees/s per unit of speed
  float m_Speed = 10;
  bool m_UseUnscaledTime = false;
};

// Rotates around y at a speed that depends on its current rotation. `curve` gives the speed for each value of the quaternion's y
// component, from -1 to 1.
class SpinObject : public Spinner {
 public:
  engine::Curve curve;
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

// Moves at a constant speed.
class Mover : public engine::Component {
 public:
  float speed = 10;                          // m/s
  bool useForward = false;                   // along its own forward direction instead of movementAmount
  engine::Vector3 movementAmount{-1, 0, 0};  // direction; its length multiplies the speed
  bool useLocal = true;                      // movementAmount is relative to the parent
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Moves towards another object and stops there. Also marks its object as moving, so that the track neither merges its meshes with
// others nor hides it.
class MoveTowards : public engine::Component {
 public:
  engine::Ref<engine::Transform> target1;
  float speed = 0;  // m/s
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};

// Faces the camera.
class LookAtCamera : public engine::Component {
 public:
  engine::Ref<engine::Camera> cameraTarget;  // null: the main camera
  bool yOnly = false;                        // only turns about the vertical axis, and keeps its tilt
  // Degrees by which the object is turned further, once it faces the camera. With yOnly, only yoff has an effect.
  float xoff = 0;
  float yoff = 0;
  float zoff = 0;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Moves its object, without its children, to another layer once after a delay.
class LatentLayerSwitcher : public engine::Component {
 public:
  float switchAfterSeconds = 2;  // s of game time
  std::string switchToLayer;     // name of the layer
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool _didSwitch = false;
  float _switchTime = 0;  // time that has passed, in s; the switch follows after switchAfterSeconds
};

// Sets the weight of its object's animation when the animator enters or leaves a state.
class LayerWeightBehaviour : public engine::Component {
 public:
  ENUM_IN_CLASS(Event, StateEnter, StateExit)
  std::string m_State;                // the animator's state to react to
  Event m_Event = Event::StateEnter;  // whether to react when that state begins or ends
  int m_LayerIndex = 0;               // other layers than 0 don't exist, so they are ignored
  float m_Weight = 0;                 // 0: rest pose; 1: animation
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnStateChanged(const std::string& state, engine::Animator::StateChange change);
};
