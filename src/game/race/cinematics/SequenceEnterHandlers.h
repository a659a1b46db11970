#pragma once
#include "engine/core/Color.h"
#include "game/race/cinematics/ScriptedSequence.h"

namespace KovraEngine {

// Prepares a sequence when it begins. Implemented by components on the sequence's object.
class IScriptedSequenceEnterHandler {
 public:
  virtual void OnSequenceEnter(ScriptedSequence& sequence) = 0;

 protected:
  ~IScriptedSequenceEnterHandler() = default;
};

// The faster the player's car rises at take-off, the longer the sequence lasts.
class SequenceDurationFromJumpVelocity : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  float m_MinDuration = 2;          // duration in s if the car doesn't rise
  float m_VelocityModifier = .09f;  // s that each m/s of upward speed adds
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// Flashes the whole screen.
class SequenceExposureOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  float m_DurationIn = .1f;    // s
  float m_DurationOut = .25f;  // s
  engine::Color m_Color{1, 1, 1, 1};
  float m_Strength = 1;  // opacity of the flash, 0 to 1
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// Moves the camera to the other side of the car if it would stand beside the road, where walls are.
class SequenceRoadSideOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  void OnSequenceEnter(ScriptedSequence& sequence) override;
};

// Sets the field of view for the screen's orientation. An upright picture needs a larger angle to show a whole car.
class SequenceFieldOfViewOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  float m_Landscape = 55;  // vertical angle in degrees
  float m_Upright = 100;   // vertical angle in degrees
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// ---- not used by the game yet

// Keeps the camera near its current position instead of following the car.
class SequenceFixPositionOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  // Positions of the camera at the start and at the end of the sequence, in m from the current one, in world space.
  engine::Vector3 m_OffsetA{0};
  engine::Vector3 m_OffsetB{0};
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
