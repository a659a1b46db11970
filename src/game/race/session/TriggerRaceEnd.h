#pragma once
#include "game/race/session/LevelEndDelay.h"
#include "game/race/track/Triggers.h"

// Ends the race as won or lost when the player reaches a place of the level.
class TriggerRaceEnd : public Triggerable {
 public:
  bool m_WinRace = true;
  bool PlayStandardVictorySequence = false;    // false: the camera keeps following the car
  int FinishPlacement = 1;                     // place given to the player; 1 is first
  KovraEngine::LevelEndDelay m_LevelEndDelay;  // replaces the race's delay if its isOverride is set
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;

  // Ends the player's lap as a finish line does. The race's goals then determine whether the race is won, whereas Trigger uses
  // m_WinRace.
  static void FinishPlayer(int placement, bool playVictorySequence);
};
