#pragma once
#include <string>

// All parameters of a drive on a level in one record. Unused: races have these values in their rows, see DRace.
struct LevelData {
  std::string MissionPrompt;
  std::string LevelTemplateID;
  std::string EventID;
  int ProceduralDifficulty = 0;
  float BoostRefillRate = 1;
  float SpeedModifier = 1;
  float TractionModifier = 1;
  int MaxCivilianTrafic = 0;
  float CivilianSpawnRefquency = 0;
  float TimeLimit = 0;  // s
  int RequiredPlacement = 0;
  int RequiredItemCollectionCount = 0;
  std::string ItemCollectionID;
  int RequiredCarHealthAtEnd = 0;
  bool MustBeLastRemaining = false;
  int RequiredTakedowns = 0;
  int NumPursuitVehicles = 0;
  int RequiredDistanceReached = 0;
  std::string RequiredNodeReached;
  std::string GhostCarTemplateID;
  std::string GhostFile;
  float GhostHeadstart = 0;  // s
};
