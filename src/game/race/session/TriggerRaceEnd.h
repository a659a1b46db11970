#pragma once
#include "game/race/session/LevelEndDelay.h"
#include "game/race/track/Triggers.h"

// Ends the race at a place of the level, won or lost.
class TriggerRaceEnd : public Triggerable {
 public:
  bool m_WinRace = true;
  bool PlayStandardVictorySequence = false;
  int FinishPlacement = 1;                                            // of the player; 1: first
  KovraEngine::LevelEndDelay m_LevelEndDelay;                         // in place of the race's, where it says so
  static void FinishPlayer(int placement, bool playVictorySequence);  // as at a finish line; the goals say what it is worth
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
};
