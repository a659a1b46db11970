#pragma once
#include "game/race/modes/DGameMode.h"

// The races that every new player drives before the home screen. One mode serves them all.
class DTraining : public DGameMode {
 public:
  static Row<DTraining> Training();
  static int GetRaceIndex(Row<DRace> race);  // -1: it is none of them
  static void Start(Row<DRace> race);
  bool HideDialogue = false;  // the same race was started again: its track isn't shown once more

  eGameMode GameMode() const override { return eGameMode::Training; }
  void OnRaceStartedReturned(Row<DServerCall> item, int error) override;

 private:
  Row<DRace> previousRace;
};
