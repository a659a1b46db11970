/*
 * Converts test profiles to and from the engine's Value tree, and loads them by name. The
 * VisitFields overloads are the common list of stored fields: ValueOf walks through them to write,
 * and Reader to read, collecting the paths of whatever it can't use. Read returns these paths and
 * keeps the good values, while Load turns them into an exception. ForRace prefers a file, and
 * otherwise builds a profile around one of the game's races, with a car to suit it.
 */
#include "tools/tester/EngineTestProfile.h"
#include <optional>
#include "engine/core/Assets.h"
#include "game/data/cars/DCar.h"
#include "game/data/cars/DUpgradeData.h"
#include "tools/tester/DRaceUtil.h"

namespace KovraEngine {

using engine::Value;

// ---- the fields

// VisitFields calls visit(name, field) for each field of a module (a group of settings that can be switched off) or of the whole
// profile, in the order in which they are stored. Both reading and writing use it.
#define VISIT(name) visit(#name, values.name)
// A field that is missing from its list is neither written nor read, and its name is rejected as
// unknown. The names are also the keys in the files, so renaming a field changes the format.
static void VisitFields(EngineTestProfile::Race& values, auto&& visit) {
  VISIT(enabled);
  VISIT(raceId);
}
static void VisitFields(EngineTestProfile::Level& values, auto&& visit) {
  VISIT(enabled);
  VISIT(mode);
  VISIT(raceMode);
  VISIT(endlessMode);
  VISIT(takedownOverride);
  VISIT(levelTemplate);
  VISIT(road);
  VISIT(pieces);
  VISIT(trackPieceTemplate);
  VISIT(trackPieceCount);
  VISIT(colorGradeOverride);
  VISIT(destructionTarget);
  VISIT(requiredAirTime);
  VISIT(requiredItems);
  VISIT(spawnIds);
  VISIT(storyIds);
  VISIT(endIds);
}
static void VisitFields(EngineTestProfile::Player& values, auto&& visit) {
  VISIT(enabled);
  VISIT(vehicle);
  VISIT(useAI);
  VISIT(upgradeLevel);
}
static void VisitFields(EngineTestProfile::Gameplay& values, auto&& visit) {
  VISIT(enabled);
  VISIT(timeLimit);
  VISIT(checkpointTimeOffset);
  VISIT(skipIntro);
  VISIT(introOverride);
  VISIT(hollywoodEnabled);
  VISIT(autoRestart);
  VISIT(autoExtend);
  VISIT(trackSeed);
}
static void VisitFields(EngineTestProfile::Rivals& values, auto&& visit) {
  VISIT(enabled);
  VISIT(type);
  VISIT(customTypes);
  VISIT(count);
  VISIT(relativePI);
}
static void VisitFields(EngineTestProfile::Civilians& values, auto&& visit) {
  VISIT(enabled);
  VISIT(maxTraffic);
  VISIT(spawnFrequency);
}
static void VisitFields(EngineTestProfile::Cars& values, auto&& visit) {
  VISIT(enabled);
  VISIT(speedOverride);
  VISIT(accelOverride);
  VISIT(handlingOverride);
  VISIT(boostOverride);
  VISIT(armorOverride);
  VISIT(hittingPowerOverride);
}
static void VisitFields(EngineTestProfile::Difficulty& values, auto&& visit) {
  VISIT(enabled);
  VISIT(difficultyOverride);
  VISIT(missionDifficultyOverride);
  VISIT(proceduralDifficulty);
}
static void VisitFields(EngineTestProfile::Controls& values, auto&& visit) {
  VISIT(enabled);
  VISIT(sensitivity);
}
static void VisitFields(EngineTestProfile::Diagnostics& values, auto&& visit) {
  VISIT(enabled);
  VISIT(displayRaceRivalDebug);
  VISIT(displayFPS);
}
// The modules are fields here, so a visitor that calls itself for them reaches the overloads
// above. This is how paths such as level.mode arise.
static void VisitFields(EngineTestProfile& values, auto&& visit) {
  VISIT(race);
  VISIT(level);
  VISIT(player);
  VISIT(gameplay);
  VISIT(rivals);
  VISIT(civilians);
  VISIT(cars);
  VISIT(difficulty);
  VISIT(controls);
  VISIT(diagnostics);
  VISIT(description);
}
#undef VISIT

// ---- writing

template <class T> static Value ValueOf(std::vector<T>& list);

// Enums are written as numbers, which Reader accepts as well as names. Whatever Value can't hold
// directly is taken for a module and needs a VisitFields overload. Vectors go to the more
// specialized overload declared above.
template <class T> static Value ValueOf(T& field) {
  if constexpr (std::is_enum_v<T>) return int(field);
  else if constexpr (std::is_constructible_v<Value, const T&>) return field;
  else {
    Value module = Value::Map{};
    VisitFields(field, [&](const char* name, auto& inner) { module.Set(name, ValueOf(inner)); });
    return module;
  }
}
template <class T> static Value ValueOf(std::vector<T>& list) {
  Value items = Value::List{};
  for (T& item : list) items.Add(ValueOf(item));
  return items;
}

Value EngineTestProfile::ToValue() const {
  EngineTestProfile copy = *this;  // VisitFields needs fields that can be changed
  return ValueOf(copy);
}

// ---- reading

namespace {
// Reads fields of any type. Values that don't suit their field are skipped, and their paths collected.
struct Reader {
  std::vector<std::string> rejected;  // paths of unknown fields, and of known fields with a wrong value

  // Returns isValid, so that each Read can check and record in one step. A rejected field keeps
  // the value it had.
  bool Accept(bool isValid, const std::string& path) {
    if (!isValid) rejected.push_back(path);
    return isValid;
  }

  void Read(bool& field, const Value& value, const std::string& path) {
    if (Accept(value.GetKind() == Value::Kind::Bool, path)) field = value.AsBool();
  }
  void Read(int& field, const Value& value, const std::string& path) {
    // A fraction is cut off towards zero, so 2.9 is read as 2.
    if (Accept(value.IsNumber(), path)) field = int(value.AsDouble());
  }
  void Read(float& field, const Value& value, const std::string& path) {
    if (Accept(value.IsNumber(), path)) field = float(value.AsDouble());
  }
  void Read(std::string& field, const Value& value, const std::string& path) {
    if (Accept(value.IsText(), path)) field = value.AsText();
  }
  template <class T> void Read(std::vector<T>& list, const Value& value, const std::string& path) {
    if (!Accept(value.IsList(), path)) return;
    // Replaces the old contents. An invalid item therefore leaves T() in its place, and is
    // reported with its index, such as level.pieces[2].
    list.assign(value.Count(), T());
    for (size_t i = 0; i < list.size(); ++i) Read(list[i], value[i], path + "[" + std::to_string(i) + "]");
  }
  // The constraint makes this overload win over the one for modules, which would otherwise fit an
  // enum equally well. A number is only accepted if the enum has a name for it.
  template <class E>
  requires std::is_enum_v<E>
  void Read(E& field, const Value& value, const std::string& path) {
    std::optional<E> found;
    if (value.IsText()) found = engine::EnumNames<E>::Find(value.AsText());
    else if (value.IsNumber() && !engine::EnumNames<E>::Of(E(value.AsInt())).empty()) found = E(value.AsInt());
    if (Accept(found.has_value(), path)) field = *found;
  }
  // Fields that the map doesn't mention keep their values and aren't reported, so a partial map is
  // valid.
  template <class Module> void Read(Module& module, const Value& value, const std::string& path) {
    if (!Accept(value.IsMap(), path)) return;
    // The profile itself has an empty path, so its fields are called "level", and those within it
    // "level.mode", without a leading dot.
    const std::string prefix = path.empty() ? "" : path + ".";
    std::vector<std::string_view> knownNames;
    VisitFields(module, [&](const char* name, auto& field) {
      knownNames.push_back(name);
      if (value.Has(name)) Read(field, value[name], prefix + name);
    });
    // Finds stored names that no field has. A misspelled "mod" within level is reported as
    // "level.mod".
    for (auto& [name, unused] : value.AsMap()) Accept(std::ranges::count(knownNames, name) > 0, prefix + name);
  }
};
}  // namespace

// Changes this profile in place, even if some values are rejected. An empty result means that
// everything suited its field.
std::vector<std::string> EngineTestProfile::Read(const Value& stored) {
  Reader reader;
  reader.Read(*this, stored, /*path=*/"");
  return reader.rejected;
}

// ---- files

static const std::string folder = "races", ending = ".json";

std::vector<std::string> EngineTestProfile::Names() {
  std::vector<std::string> names;
  for (const std::string& path : engine::ListAssets(folder, ending)) {
    // For "races/city.json", start is 6 and the length is 15 - 6 - 5 = 4, which gives "city".
    // Without a slash, npos + 1 wraps around to 0, so the name starts at the beginning.
    const size_t start = path.rfind('/') + 1;
    names.push_back(path.substr(start, path.size() - start - ending.size()));
  }
  return names;
}

static bool IsProfile(const std::string& name) {
  const std::vector<std::string> names = EngineTestProfile::Names();
  return std::ranges::find(names, name) != names.end();
}

// Serves the list in Load's error message. The names come from Names, so the nested Load passes
// the IsProfile check and doesn't build the list again. An unreadable profile gets a remark, so
// that the others are still listed.
static std::string Describe(const std::string& name) {
  try {
    return EngineTestProfile::Load(name).description;
  } catch (const std::invalid_argument&) {
    return "(can't be read)";
  }
}

// Files only list the modules that they use. Adds the missing modules to the stored values, and disables them.
static void DisableMissingModules(EngineTestProfile& profile, Value& stored) {
  // Must run before Read, which would leave a missing module at its defaults. A file with only
  // "race" gets {"enabled": false} for level, player and the other modules. The description isn't
  // a TestModule, so it is left out.
  VisitFields(profile, [&]<class Field>(const char* name, Field&) {
    const bool isModule = std::derived_from<Field, TestModule>;
    if (isModule && !stored.Has(name)) stored.Set(name, Value::Map{{"enabled", false}});
  });
}

EngineTestProfile EngineTestProfile::Load(const std::string& name) {
  if (!IsProfile(name)) {
    std::string list;
    for (const std::string& other : Names()) list += "  " + other + ": " + Describe(other) + "\n";
    throw std::invalid_argument("unknown race: " + name + "; assets/races has these:\n" + list);
  }

  const std::string file = folder + "/" + name + ending;
  try {
    Value stored = engine::ReadJson(engine::ReadAsset(file));
    // The next steps look up and add names, which needs a map.
    if (!stored.IsMap()) throw std::invalid_argument("the file must contain an object");
    EngineTestProfile profile;
    DisableMissingModules(profile, stored);
    const std::vector<std::string> rejected = profile.Read(stored);
    if (rejected.empty()) return profile;
    std::string list;
    for (const std::string& path : rejected) list += " " + path;
    throw std::invalid_argument("unknown or invalid fields:" + list);
  } catch (const std::invalid_argument& fault) {
    // Puts the file in front of the message, as in "assets/races/city.json: unknown or invalid
    // fields: level.mod". Exceptions of other types pass through unchanged.
    throw std::invalid_argument("assets/" + file + ": " + fault.what());
  }
}

// ---- the game's races

// Chooses a car that is about as strong as the race demands. With a much stronger one, the player would leave all rivals behind.
static void ChooseCar(EngineTestProfile::Player& player, const DRace& race) {
  Row<DUpgradeData> upgrades;
  for (const char* car : {"skylineR34", "nissan240sx", "civic"}) {  // from the strongest to the weakest
    player.vehicle = car;
    upgrades = DCar::TryGetCarUpgradeData(car);  // exists for these cars
    // An IdealPI of 0 demands nothing, so the first car is taken. With an ideal of 300 and cars of
    // 400, 350 and 250 without upgrades, the third is chosen. If all are too strong, the loop ends
    // with the weakest.
    const bool isTooStrong = race.IdealPI > 0 && upgrades->CalculatePI(0) > race.IdealPI;
    if (!isTooStrong) break;
  }
  // Upgrades until the car reaches the ideal or has no levels left. With 250, 280 and 310 at
  // levels 0 to 2 and an ideal of 300, a start at level 0 ends at 2.
  int& level = player.upgradeLevel;
  while (level < upgrades->maxUpgradeLevel && upgrades->CalculatePI(level) < race.IdealPI) ++level;
}

EngineTestProfile EngineTestProfile::ForRace(const std::string& name) {
  if (IsProfile(name)) return Load(name);  // files take precedence over races with the same name
  const Row<DRace> race = DRaceUtil::FindRaceFromId(name);
  if (!race) return Load(name);  // throws an exception that lists the profiles

  EngineTestProfile profile;
  profile.race.raceId = name;
  // DisableMissingModules only runs for files, so the modules that this profile doesn't use are
  // switched off here one by one.
  profile.level.enabled = false;
  profile.rivals.enabled = false;
  profile.civilians.enabled = false;
  profile.cars.enabled = false;
  profile.difficulty.enabled = false;
  ChooseCar(profile.player, *race);
  return profile;
}

}  // namespace KovraEngine
