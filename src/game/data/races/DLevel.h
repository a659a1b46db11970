#pragma once
#include "engine/core/EnumNames.h"
#include "game/data/DCopy.h"

class DEnvironmentAudio;

// A track. Its id is its name.
class DLevel : public DCopy {
 public:
  ENUM_IN_CLASS(eEnvironment, None = -1, Garage, LosAngeles, Siberia, Cuba, Tokyo)

  int uniqueID = 0;  // kept in replays: never changes
  eEnvironment environment = eEnvironment::Garage;

  static Row<DLevel> GetLevelFromUniqueID(int uniqueID);                                 // none
  static int GetLevelIDFromName(const std::string& levelName);                           // 0: no level is called so
  static eEnvironment GetEnvironmentByName(const std::string& name);                     // by its "_LA_" or "_SI_"
  static std::string GetLevelLoadPath(const std::string& id, eEnvironment environment);  // "LosAngeles/LA_River"
  Row<DEnvironmentAudio> GetEnvironment() const;                                         // its music and ambience
  std::string GetLoadPath() const { return GetLevelLoadPath(id, environment); }
};
