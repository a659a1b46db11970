#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/DCopy.h"

class DEnvironmentAudio;

// A track. Its id is its name.
class DLevel : public DCopy {
 public:
  ENUM_IN_CLASS(eEnvironment, None = -1, Garage, LosAngeles, Siberia, Cuba, Tokyo)

  int uniqueID = 0;  // stored in replays, so it must never change
  eEnvironment environment = eEnvironment::Garage;

  static eEnvironment GetEnvironmentByName(const std::string& name);                     // from "_LA_" or "_SI_" in the name
  static std::string GetLevelLoadPath(const std::string& id, eEnvironment environment);  // "LosAngeles/LA_River"
  Row<DEnvironmentAudio> GetEnvironment() const;                                         // its music and ambience
  std::string GetLoadPath() const { return GetLevelLoadPath(id, environment); }

  // ---- not called by the game yet
  static Row<DLevel> GetLevelFromUniqueID(int uniqueID);        // may be null
  static int GetLevelIDFromName(const std::string& levelName);  // 0 if there is no such level
};
