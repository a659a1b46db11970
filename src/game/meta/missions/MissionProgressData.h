#pragma once
#include "game/data/races/DRace.h"

class TakedownScores;
class UserCarData;

// An activity of the player that counts for missions: the race, the car and the result. Without a race, it took place in the
// garage.
struct MissionProgressData {
  Row<DGameMode> GameMode;
  Row<DRace> Race;
  Row<DCar> Car;
  engine::Shared<::UserCarData> UserCarData;
  float DamageReceived = 0;  // % of the car's health
  bool DidWinRace = false;
  engine::Shared<::TakedownScores> TakedownScores;  // the player's scores in an endless takedown race

  static MissionProgressData FromRace(Row<DRace> race);  // fills in race, mode and car; the caller adds the result
  // Despite its name, fills in mode and car from the field Race, where they are missing.
  void SetValuesFromCurrentRaceIfRequired();
};
