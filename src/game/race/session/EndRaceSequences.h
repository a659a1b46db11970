#pragma once
#include "engine/core/Declaration.h"
#include "game/race/cinematics/ScriptedSequenceSelector.h"

namespace KovraEngine {

// The camera sequences that can end a race. The race scene has a set, and a track piece can have its own for races that end on it.
struct EndRaceSequences {
  SequenceSetup outroSequence;           // victory
  SequenceSetup outroSequenceTakedownA;  // victory in a takedown race: the last wreck
  SequenceSetup outroSequenceTakedownB;  // victory in a takedown race, after the last wreck: the player's car
  SequenceSetup failSequenceGeneral;     // defeat
  SequenceSetup failSequenceCloseRace;   // defeat with a rival near

  void Declare(engine::Declaration& d) {
    FIELD(outroSequence);
    FIELD(outroSequenceTakedownA);
    FIELD(outroSequenceTakedownB);
    FIELD(failSequenceGeneral);
    FIELD(failSequenceCloseRace);
  }
};

}  // namespace KovraEngine
