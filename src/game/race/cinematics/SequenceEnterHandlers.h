#pragma once
#include "engine/core/Colour.h"
#include "game/race/cinematics/ScriptedSequence.h"

namespace KovraEngine {

// The higher the player's car flies off, the longer the sequence.
class SequenceDurationFromJumpVelocity : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;

 private:
  float m_MinDuration = 2, m_VelocityModifier = .09f;  // s; s for each m/s
};

// A flash over the whole screen.
class SequenceExposureOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  float m_DurationIn = .1f, m_DurationOut = .25f;  // s
  engine::Colour m_Color{1, 1, 1, 1};
  float m_Strength = 1;
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// The camera stays where it was, or near it, and lets the car go on.
class SequenceFixPositionOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  engine::Vector3 m_OffsetA{0}, m_OffsetB{0};  // m, in the world: from there to here
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;
};

// The camera stands on that side of the car where the road is, and not at its wall.
class SequenceRoadSideOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  void OnSequenceEnter(ScriptedSequence& sequence) override;
};

// A whole car is in the picture, also where that is narrow.
class SequenceFieldOfViewOnEnter : public engine::Component, public IScriptedSequenceEnterHandler {
 public:
  void OnSequenceEnter(ScriptedSequence& sequence) override;
  void Declare(engine::Declaration& d) override;

  float m_Landscape = 55, m_Upright = 100;  // degrees, from top to bottom
};

}  // namespace KovraEngine
