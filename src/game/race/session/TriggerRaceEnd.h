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
  // Ends the player's lap as a finish line does. Unlike a trigger, it leaves it to the goals whether the race is won.
  static void FinishPlayer(int placement, bool playVictorySequence);
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
};
