#pragma once
#include "game/data/races/DRace.h"

class TakedownScores;
class UserCarData;

// An activity of the player that counts for missions: a race with its result, or something outside of races, such as the upgrade of
// a car. Fields that don't apply stay empty.
struct MissionProgressData {
  Row<DGameMode> GameMode;
  Row<DRace> Race;
  Row<DCar> Car;
  engine::Shared<::UserCarData> UserCarData;  // the player's own car of this model; null if there is none
  float DamageReceived = 0;                   // % of the car's health
  bool DidWinRace = false;
  engine::Shared<::TakedownScores> TakedownScores;  // the player's scores in an endless takedown race

  static MissionProgressData FromRace(Row<DRace> race);  // fills in race, mode and car; the caller adds the result
  void SetValuesFromCurrentRaceIfRequired();             // derives mode and car from the field Race, unless they are set
};
