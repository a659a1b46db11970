#pragma once
#include "engine/core/Color.h"
#include "game/race/cinematics/ScriptedSequence.h"

namespace KovraEngine {

// The faster the player's car rises at take-off, the longer the sequence lasts.
class SequenceDurationFromJumpVelocity : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  float m_MinDuration = 2;          // duration in s if the car doesn't rise
  float m_VelocityModifier = .09f;  // s that each m/s of the car's rise adds to the duration
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// Flashes the whole screen.
class SequenceExposureOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  float m_DurationIn = .1f;    // s
  float m_DurationOut = .25f;  // s
  engine::Color m_Color{1, 1, 1, 1};
  float m_Strength = 1;
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// Places the camera on the side of the car where there is more road, not on the side of the wall.
class SequenceRoadSideOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  void OnSequenceEnter(ScriptedSequence& sequence) override;
};

// Sets the field of view so that a whole car fits into the picture, even in a narrow one.
class SequenceFieldOfViewOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  float m_Landscape = 55;  // vertical angle in degrees
  float m_Upright = 100;   // vertical angle in degrees
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// ---- not used by the game yet

// Keeps the camera near its current position while the car drives on.
class SequenceFixPositionOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  engine::Vector3 m_OffsetA{0};  // camera position at the start, in m from where the camera was before, in world space
  engine::Vector3 m_OffsetB{0};  // camera position at the end, likewise
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
