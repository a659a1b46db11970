#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/DCopy.h"

class DEnvironmentAudio;

// A track. Its id is its name.
class DLevel : public DCopy {
 public:
  ENUM_IN_CLASS(eEnvironment, None = -1, Garage, LosAngeles, Siberia, Cuba, Tokyo)  // Cuba and Tokyo have no tracks yet

  int uniqueID = 0;  // stored in replays, so it must never change
  eEnvironment environment = eEnvironment::Garage;

  // These functions return the path of the track's art, such as "LosAngeles/track_LA_FWY_desertFreewayEndless".
  std::string GetLoadPath() const { return GetLevelLoadPath(id, environment); }
  static std::string GetLevelLoadPath(const std::string& id, eEnvironment environment);
  Row<DEnvironmentAudio> GetEnvironment() const;  // despite its name, the music and ambience for the field `environment`
  // For tracks without a row: finds "_LA_" or "_SI_" in the name. Returns Garage for other names.
  static eEnvironment GetEnvironmentByName(const std::string& name);

  // ---- not called by the game yet
  static Row<DLevel> GetLevelFromUniqueID(int uniqueID);        // null if there is none
  static int GetLevelIDFromName(const std::string& levelName);  // returns its uniqueID; 0 if there is no such level
};

// ---- not used by the game yet

// A level with all settings of a race on it. The game has them in the rows of races: see DRace.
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
