/*
 * Finds tracks by name or number, and derives the path of their art and the row of their audio
 * from the environment. The names of the enum's values serve as folder names, so renaming one
 * changes the paths.
 */
#include "game/data/races/DLevel.h"
#include "core/extensions/EnumHelpers.h"
#include "game/data/sheets/audio/environment.h"
#include "game/data/sheets/gameplay/Level.h"

std::string DLevel::GetLevelLoadPath(const std::string& id, eEnvironment environment) {
  return std::string(engine::EnumNames<eEnvironment>::Of(environment)) + "/" + id;
}

Row<DEnvironmentAudio> DLevel::GetEnvironment() const {
  return Data_Audio::environment().Item(EnumHelpers::GetName(environment, eEnvironment::LosAngeles));
}

// The underscores on both sides are part of the search, so a name that begins with "LA_" isn't
// recognised by that. A name with both marks counts as LosAngeles, which is tested first.
DLevel::eEnvironment DLevel::GetEnvironmentByName(const std::string& name) {
  if (name.find("_LA_") != name.npos) return eEnvironment::LosAngeles;
  if (name.find("_SI_") != name.npos) return eEnvironment::Siberia;
  return eEnvironment::Garage;
}

// ---- not called by the game yet

Row<DLevel> DLevel::GetLevelFromUniqueID(int uniqueID) {
  // Compares row by row, so if two had the same uniqueID, the earlier one would be returned.
  for (Row<DLevel> level : Data_Gameplay::Level())
    if (level->uniqueID == uniqueID) return level;
  return nullptr;
}

int DLevel::GetLevelIDFromName(const std::string& levelName) {
  const Row<DLevel> level = Data_Gameplay::Level().Item(levelName);
  return level ? level->uniqueID : 0;
}
