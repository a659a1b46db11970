#pragma once
#include "engine/core/Declaration.h"
#include "game/race/cinematics/ScriptedSequenceSelector.h"

namespace KovraEngine {

// The camera sequences that can close a race; of the race scene, and of a track piece for races that end on it.
struct EndRaceSequences {
  SequenceSetup outroSequence;                                   // won
  SequenceSetup outroSequenceTakedownA, outroSequenceTakedownB;  // won by takedowns
  SequenceSetup failSequenceGeneral, failSequenceCloseRace;      // lost; the second with a rival near
  void Declare(engine::Declaration& d) {
    FIELD(outroSequence);
    FIELD(outroSequenceTakedownA);
    FIELD(outroSequenceTakedownB);
    FIELD(failSequenceGeneral);
    FIELD(failSequenceCloseRace);
  }
};

// Holds while the player's car stands on its wheels.
class PlayerCarUprightCondition : public engine::Component, public ISelectorCondition {
 public:
  bool Test(const ScriptedSequence& sequence) const override;
  float m_UprightThreshold = 0;  // cosine of how far it may lean
  bool m_Invert = false;         // holds while it does not
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
