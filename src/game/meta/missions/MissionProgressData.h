#pragma once
#include "game/data/races/DRace.h"

class TakedownScores;
class UserCarData;

// What the player did for their missions: in which race and car, and how it went. Without a race: in the garage.
struct MissionProgressData {
  Row<DGameMode> GameMode;
  Row<DRace> Race;
  Row<DCar> Car;
  engine::Shared<::UserCarData> UserCarData;
  float DamageReceived = 0;  // points of 100
  bool DidWinRace = false;
  engine::Shared<::TakedownScores> TakedownScores;  // of an endless takedown race

  static MissionProgressData FromRace(Row<DRace> race);
  void SetValuesFromCurrentRaceIfRequired();  // what is still missing, from the race
};
