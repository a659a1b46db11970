#pragma once
#include "game/race/modes/DGameMode.h"

// The races that every new player drives before seeing the home screen. A single mode contains them all.
class DTraining : public DGameMode {
 public:
  static Row<DTraining> Training();
  static int GetRaceIndex(Row<DRace> race);  // -1 if it isn't a training race
  static void Start(Row<DRace> race);
  bool HideDialogue = false;  // in spite of its name, skips the showcase of the track; set when the same race is restarted

  eGameMode GameMode() const override { return eGameMode::Training; }
  void OnRaceStartedReturned(Row<DServerCall> item, int error) override;

 private:
  Row<DRace> previousRace;  // the race that was started last
};
