#pragma once
#include "game/race/session/LevelEndDelay.h"
#include "game/race/track/Triggers.h"

// Ends the race as won or lost when the player reaches a place of the level.
class TriggerRaceEnd : public Triggerable {
 public:
  bool m_WinRace = true;
  bool PlayStandardVictorySequence = false;    // false: the camera goes on following the car
  int FinishPlacement = 1;                     // place given to the player; 1 is first
  KovraEngine::LevelEndDelay m_LevelEndDelay;  // replaces the race's delay if its isOverride is set
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;

  // Ends the player's lap as a finish line does. The race's goals then decide whether it is won; a trigger decides that itself.
  static void FinishPlayer(int placement, bool playVictorySequence);
};
