#pragma once
#include <string>

// All parameters of a drive on a level in one record. Unused: races have these values in their rows, see DRace.
struct LevelData {
  std::string MissionPrompt, LevelTemplateID, EventID;
  int ProceduralDifficulty = 0;
  float BoostRefillRate = 1, SpeedModifier = 1, TractionModifier = 1;
  int MaxCivilianTrafic = 0;
  float CivilianSpawnRefquency = 0, TimeLimit = 0;  // s
  int RequiredPlacement = 0, RequiredItemCollectionCount = 0;
  std::string ItemCollectionID;
  int RequiredCarHealthAtEnd = 0;
  bool MustBeLastRemaining = false;
  int RequiredTakedowns = 0, NumPursuitVehicles = 0, RequiredDistanceReached = 0;
  std::string RequiredNodeReached, GhostCarTemplateID, GhostFile;
  float GhostHeadstart = 0;  // s
};
