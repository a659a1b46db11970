#include "tools/tester/EngineTestProfile.h"
#include "engine/core/Assets.h"
#include "game/data/cars/DCar.h"
#include "game/data/cars/DUpgradeData.h"
#include "tools/tester/DRaceUtil.h"

namespace KovraEngine {

using engine::Value;

// ---- the fields of each module, in the order in which they are stored

// T is M or const M, so that the same Visit serves reading and writing.
template <class T, class M>
concept Module = std::same_as<std::remove_const_t<T>, M>;
using P = EngineTestProfile;

#define FIELDS(Type, ...)                                                         \
  template <Module<Type> M, class Visitor> static void Visit(M& m, Visitor&& v) { \
    v("enabled", m.enabled);                                                      \
    __VA_ARGS__                                                                   \
  }
#define F(name) v(#name, m.name);
FIELDS(P::Race, F(raceId))
FIELDS(P::Level,
    F(mode) F(raceMode) F(endlessMode) F(takedownOverride) F(levelTemplate) F(road) F(pieces) F(trackPieceTemplate)
        F(trackPieceCount) F(colorGradeOverride) F(destructionTarget) F(requiredAirTime) F(requiredItems) F(spawnIds) F(storyIds)
            F(endIds))
FIELDS(P::Player, F(vehicle) F(useAI) F(upgradeLevel))
FIELDS(P::Gameplay,
    F(timeLimit) F(checkpointTimeOffset) F(skipIntro) F(introOverride) F(hollywoodEnabled) F(autoRestart) F(autoExtend)
        F(trackSeed))
FIELDS(P::Rivals, F(type) F(customTypes) F(count) F(relativePI))
FIELDS(P::Civilians, F(maxTraffic) F(spawnFrequency))
FIELDS(P::Cars, F(speedOverride) F(accelOverride) F(handlingOverride) F(boostOverride) F(armorOverride) F(hittingPowerOverride))
FIELDS(P::Difficulty, F(difficultyOverride) F(missionDifficultyOverride) F(proceduralDifficulty))
FIELDS(P::Controls, F(sensitivity))
FIELDS(P::Diagnostics, F(displayRaceRivalDebug) F(displayFPS))

template <Module<P> M, class Visitor> static void Visit(M& m, Visitor&& v) {
  F(race) F(level) F(player) F(gameplay) F(rivals) F(civilians) F(cars) F(difficulty) F(controls) F(diagnostics) F(description)
}
#undef F
#undef FIELDS

// ---- writing

namespace {
struct Writer {
  template <class T> static Value Write(const T& field) {
    if constexpr (std::is_enum_v<T>) return int(field);
    else if constexpr (std::is_constructible_v<Value, const T&>) return field;
    else {
      Value module = Value::Map{};
      Visit(field, [&](const char* name, const auto& inner) { module.Set(name, Write(inner)); });
      return module;
    }
  }
  template <class T> static Value Write(const std::vector<T>& list) {
    Value items = Value::List{};
    for (const T& item : list) items.Add(Write(item));
    return items;
  }
};
}  // namespace
Value EngineTestProfile::ToValue() const { return Writer::Write(*this); }

// ---- reading

namespace {
struct Reader {
  std::vector<std::string> unknown;

  template <class T> void Read(T& to, const Value& from, const std::string& path) {
    if constexpr (std::is_enum_v<T>) {
      if (auto named = engine::EnumNames<T>::Find(from.AsText())) to = *named;
      else if (from.IsNumber() && !engine::EnumNames<T>::Of(T(from.AsInt())).empty()) to = T(from.AsInt());
      else unknown.push_back(path);
    } else if constexpr (std::is_same_v<T, bool>) Assign(to, from.AsBool(), from.GetKind() == Value::Kind::Bool, path);
    else if constexpr (std::is_same_v<T, std::string>) Assign(to, from.AsText(), from.IsText(), path);
    else if constexpr (std::is_arithmetic_v<T>) Assign(to, T(from.AsDouble()), from.IsNumber(), path);
    else ReadFields(to, from, path);
  }
  template <class T> void Read(std::vector<T>& to, const Value& from, const std::string& path) {
    if (!from.IsList()) return unknown.push_back(path);
    to.assign(from.Count(), T());
    for (size_t i = 0; i < to.size(); ++i) Read(to[i], from[i], path + "[" + std::to_string(i) + "]");
  }
  template <class T> void Assign(T& to, const T& value, bool isValid, const std::string& path) {
    if (isValid) to = value;
    else unknown.push_back(path);
  }
  template <class T> void ReadFields(T& to, const Value& from, const std::string& path) {
    if (!from.IsMap()) return unknown.push_back(path);
    const std::string prefix = path.empty() ? "" : path + ".";
    std::vector<std::string_view> knownNames;
    Visit(to, [&](const char* name, auto& field) {
      knownNames.push_back(name);
      if (from.Has(name)) Read(field, from[name], prefix + name);
    });
    for (auto& [name, value] : from.AsMap())
      if (std::ranges::find(knownNames, name) == knownNames.end()) unknown.push_back(prefix + name);
  }
};
}  // namespace

std::vector<std::string> EngineTestProfile::Read(const Value& stored) {
  Reader reader;
  reader.ReadFields(*this, stored, "");
  return reader.unknown;
}

// ---- files

static const std::string folder = "races", ending = ".json";

std::vector<std::string> EngineTestProfile::Names() {
  std::vector<std::string> names;
  for (const std::string& path : engine::ListAssets(folder, ending)) {
    const size_t start = path.rfind('/') + 1;
    names.push_back(path.substr(start, path.size() - start - ending.size()));
  }
  return names;
}

EngineTestProfile EngineTestProfile::ForRace(const std::string& name) {
  const std::vector<std::string> names = Names();
  const Row<DRace> race = std::ranges::find(names, name) == names.end() ? DRaceUtil::FindRaceFromId(name) : nullptr;
  if (!race) return Load(name);
  EngineTestProfile profile;
  for (TestModule* module :
      std::initializer_list<TestModule*>{&profile.level, &profile.rivals, &profile.civilians, &profile.cars, &profile.difficulty})
    module->enabled = false;
  profile.race.raceId = name;
  // Chooses the strongest car that isn't too strong for the race, since much weaker rivals would fall behind for good.
  Row<DUpgradeData> upgrades;
  for (const char* car : {"skylineR34", "nissan240sx", "civic"}) {
    profile.player.vehicle = car;
    upgrades = DCar::TryGetCarUpgradeData(car);
    if (race->IdealPI <= 0 || upgrades->CalculatePI(0) <= race->IdealPI) break;
  }
  while (
      profile.player.upgradeLevel < upgrades->maxUpgradeLevel && upgrades->CalculatePI(profile.player.upgradeLevel) < race->IdealPI)
    ++profile.player.upgradeLevel;
  return profile;
}

static std::string Describe(const std::string& name) {
  try {
    return EngineTestProfile::Load(name).description;
  } catch (const std::invalid_argument&) {
    return "(can't be read)";
  }
}

EngineTestProfile EngineTestProfile::Load(const std::string& name) {
  const std::vector<std::string> names = Names();
  if (std::ranges::find(names, name) == names.end()) {
    std::string list;
    for (const std::string& other : names) list += "  " + other + ": " + Describe(other) + "\n";
    throw std::invalid_argument("unknown race: " + name + "; assets/races has these:\n" + list);
  }
  const std::string file = folder + "/" + name + ending;
  EngineTestProfile profile;
  std::vector<std::string> unknown;
  try {
    Value stored = engine::ReadJson(engine::ReadAsset(file));
    if (!stored.IsMap()) throw std::invalid_argument("the file must contain an object");
    Visit(profile, [&]<class T>(const char* module, T&) {
      if (std::derived_from<T, TestModule> && !stored.Has(module)) stored.Set(module, Value::Map{{"enabled", false}});
    });
    unknown = profile.Read(stored);
  } catch (const std::invalid_argument& fault) {
    throw std::invalid_argument("assets/" + file + ": " + fault.what());
  }
  if (unknown.empty()) return profile;
  std::string list;
  for (const std::string& path : unknown) list += (list.empty() ? "" : ", ") + path;
  throw std::invalid_argument("assets/" + file + " has unknown or invalid fields: " + list);
}

}  // namespace KovraEngine
