#pragma once
#include "game/race/modes/DGameMode.h"

// The races that every new player drives before seeing the home screen. A single mode contains them all.
class DTraining : public DGameMode {
 public:
  eGameMode GameMode() const override { return eGameMode::Training; }
  static Row<DTraining> Training();
  static int GetRaceIndex(Row<DRace> race);  // -1 if it isn't a training race
  static void Start(Row<DRace> race);        // makes the race current and starts it

  // True if the same race was started twice in a row. The shots of the track, with their dialogue, are then left out.
  bool HideDialogue = false;

 protected:
  void OnRaceStartedReturned(Row<DServerCall> call, int error) override;

 private:
  Row<DRace> previousRace;  // the race that was started last
};
