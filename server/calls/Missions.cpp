#include "engine/core/Random.h"
#include "game/data/store/Prices.h"
#include "server/Tables.h"
#include "server/calls/Wallet.h"

// Five places for missions. The game creates the missions and reports their progress with any call; the server stores them, decides
// when new ones are due, and pays the rewards.
namespace server {
namespace {

constexpr int64_t skipPeriod = day;  // after which skips are free again

int64_t Setting(std::string_view member) { return int64_t(Table::Of("missions/Settings").First().Number(member)); }

Value& Missions(Call& call) { return call.Of("missions"); }  // in the format that the game reads
Value& Timer(Call& call, const char* which) { return Missions(call).EditMap()["missionsTimers"].EditMap()[which]; }
Value::Map& Places(Call& call) { return Missions(call).EditMap()["missions"].EditMap(); }

void Add(Value& map, const char* key, int64_t change) { map.Set(key, map[key].AsLong() + change); }

int64_t RefreshPeriod() { return Setting("hoursBetweenMissionsRefresh") * hour; }  // s

void AnswerMissions(Call& call) {
  call.LimitTimer(Timer(call, "missionsRefresh"), "next", RefreshPeriod());
  call.LimitTimer(Timer(call, "skip"), "next", skipPeriod);
  call.answer.Set("missionsMeta", Missions(call));
}

std::string PlaceNamed(const std::string& place) {
  if (place.size() != 1 || place[0] < '1' || place[0] > '0' + Setting("totalNumOfMissions")) {
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "missions have no place " + place);
  }
  return place;
}
std::string Place(const Call& call) { return PlaceNamed(std::to_string(call.Number("missionSlot"))); }

// Returns none if the place is empty.
const Value& MissionAt(const Call& call, const std::string& place) { return call.account["missions"]["missions"][place]; }
bool IsClaimed(const Value& mission) { return mission["status"].AsText() == "claimed"; }

void Put(Call& call, const std::string& place, const Value& wanted) {
  if (!wanted["missionID"].IsText()) throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, "a mission needs an id");
  // The game derives the mission's details from the seed, so that they stay the same.
  const int64_t seed = -2 - int64_t(engine::SecureRandom(1)[0] % 98);
  Value& mission = Places(call)[PlaceNamed(place)] = Value::Map{{"seed", seed}, {"points", 0}, {"attempts", 0}, {"status", ""}};
  for (auto key : {"missionID", "required", "difficulty", "carName", "carType", "carTier", "allowLower"}) {
    if (wanted.Has(key)) mission.Set(key, wanted[key]);
  }
}

void Get(Call& call) {
  Value& refresh = Timer(call, "missionsRefresh");
  if (call.now >= refresh["next"].AsLong()) {
    refresh.Set("value", 1);
    refresh.Set("next", call.now + RefreshPeriod());
  }
  AnswerMissions(call);
}

void AddMissions(Call& call) {
  if (!Timer(call, "missionsRefresh")["value"].AsLong())
    throw Refusal(ErrorCode::MISSION_TIMER_NOT_READY, "new missions aren't due");
  for (auto& [place, mission] : call.Map("missions").AsMap()) {
    const Value& held = MissionAt(call, PlaceNamed(place));
    if (!held.IsNone() && !IsClaimed(held)) throw Refusal(ErrorCode::MISSION_ALREADY_SET, "place " + place + " has a mission");
    Put(call, place, mission);
  }
  Timer(call, "missionsRefresh").Set("value", 0);
  AnswerMissions(call);
}

void Claim(Call& call) {
  const std::string place = Place(call);
  if (MissionAt(call, place).IsNone() || IsClaimed(MissionAt(call, place))) {
    throw Refusal(ErrorCode::MISSION_ALREADY_CLAIMED, "place " + place + " has no mission to claim");
  }
  GiveItems(call, call.sent["items"]);  // without a check of the progress, whose last part may still be on its way
  Value& mission = Places(call)[place];
  mission.Set("status", "claimed");
  Value& all = Missions(call);
  Add(all.EditMap()["missionsTotals"], "claimsUsed", 1);
  if (Table::Of("missions/BossMissions").Find(mission["missionID"].AsText())) all.Set("missionsBossCounter", 0);
  else Add(all, "missionsBossCounter", 1);
  for (auto& [arc, progress] : call.sent["arcProgress"].AsMap()) {
    for (auto& [key, value] : progress.AsMap()) all.EditMap()["missionsArcs"].EditMap()[arc].Set(key, value);
  }
  for (auto& [character, points] : call.sent["characterRelations"].AsMap())
    all.EditMap()["missionsCharacterRelations"].Set(character, points);
  if (call.sent["globalDifficulty"].IsNumber()) all.Set("globalDifficulty", call.sent["globalDifficulty"]);
  AnswerMissions(call);
}

// Skipping a story mission delays its arc by some missions in between.
void DelayStory(Call& call, const std::string& mission) {
  if (!Table::Of("missions/StoryMissions").Find(mission)) return;
  for (auto arc : Table::Of("missions/MissionArcs").Rows()) {
    if (!mission.starts_with(arc["id"] + "_")) continue;
    Value& progress = Missions(call).EditMap()["missionsArcs"].EditMap()[arc["id"]];
    Add(progress, "fillers", int64_t(arc.Number("fillersOnSkippingMission")));
  }
}

int64_t SkipCost(const Value& skip) {  // gold
  if (skip["freeAvailable"].AsLong() > 0) return 0;
  const float multiplier = float(Table::Of("missions/Settings").First().Number("missionSkipMultiplier"));
  return Prices::RepeatedPayment(
      int(skip["numberUsed"].AsLong() - skip["maxFreeMissionsSkip"].AsLong()), int(Setting("missionSkipCost")), multiplier);
}

void Skip(Call& call) {
  const std::string place = Place(call);
  Value& skip = Timer(call, "skip");
  if (skip["next"].AsLong() && call.now >= skip["next"].AsLong()) {
    skip.Set("next", 0);
    skip.Set("numberUsed", 0);
    skip.Set("freeAvailable", skip["maxFreeMissionsSkip"]);
  }
  const int64_t cost = SkipCost(skip);
  if (-call.sent["items"]["c_Gold"].AsLong() != cost)
    throw Refusal(ErrorCode::MISSION_SKIP_OUT_OF_SYNC, "this skip costs " + std::to_string(cost) + " gold");
  ChangeItems(call, call.sent["items"]);
  if (!cost) {
    Add(skip, "freeAvailable", -1);
    skip.Set("next", call.now + skipPeriod);
  }
  Add(skip, "numberUsed", 1);
  Add(Missions(call).EditMap()["missionsTotals"], "skipsUsed", 1);
  DelayStory(call, MissionAt(call, place)["missionID"].AsText());
  Places(call).erase(place);
  for (auto& [same, mission] : call.sent["missions"].AsMap())
    if (same == place) Put(call, place, mission);
  AnswerMissions(call);
}

void Clear(Call& call) {
  Places(call).clear();
  Timer(call, "missionsRefresh").Set("value", 1);
  AnswerMissions(call);
}

// Progress comes with any call, and is repeated until the answer confirms it.
void TakeProgress(Call& call) {
  if (!call.sent["missionsPoints"].IsMap()) return;
  Value::Map confirmed;
  for (auto& [place, progress] : call.sent["missionsPoints"].AsMap()) {
    const auto held = Places(call).find(place);
    if (held == Places(call).end() || held->second["missionID"] != progress["missionID"]) continue;
    Value& mission = held->second;
    const int64_t points = progress["points"].AsLong();
    if (mission["allowLower"].AsBool() || points > mission["points"].AsLong()) mission.Set("points", points);
    mission.Set("attempts", std::max(mission["attempts"].AsLong(), progress["attempts"].AsLong()));
    if (progress["carID"].IsText()) mission.Set("lastCar", Value::Map{{"carID", progress["carID"]}});
    confirmed[place] = mission;
  }
  call.answer.Set("missionsPoints", Value::Map{{"updates", std::move(confirmed)}});
}

// Adds the progress of a race, which only counts if the server accepts the race. The game adds it, too, once it gets the answer,
// and then reports the sum.
void TakeGains(Call& call) {
  for (auto& [place, gained] : call.sent["missionsGained"].AsMap()) {
    const auto held = Places(call).find(place);
    if (held == Places(call).end() || IsClaimed(held->second)) continue;
    Value& mission = held->second;
    if (mission["missionID"] != gained["missionID"] || mission["seed"] != gained["seed"]) continue;
    const int64_t before = mission["points"].AsLong(), required = mission["required"].AsLong();
    const int64_t points = before + std::clamp<int64_t>(gained["points"].AsLong(), 0, 1'000'000'000);
    mission.Set("points", required ? std::max(before, std::min(points, required)) : points);
    if (gained["carID"].IsText()) mission.Set("lastCar", Value::Map{{"carID", gained["carID"]}});
  }
}

void Begin(Call& call) {
  const int64_t free = Setting("maxFreeMissionSkips");
  Value::Map arcs;
  for (auto arc : Table::Of("missions/MissionArcs").Rows())
    arcs[arc["id"]] = Value::Map{{"chapter", 1}, {"progress", 1}, {"fillers", 0}};
  call.Of("missions") = Value::Map{{"missionsTotals", Value::Map{{"claimsUsed", 0}, {"skipsUsed", 0}}},
      {"missionsTimers",
          Value::Map{{"missionsRefresh", Value::Map{{"value", 1}, {"next", call.now}}},
              {"skip", Value::Map{{"next", 0}, {"maxFreeMissionsSkip", free}, {"freeAvailable", free}, {"numberUsed", 0}}}}},
      {"missions", Value::Map{}}, {"globalDifficulty", 0}, {"missionsBossCounter", 0}, {"missionsArcs", std::move(arcs)},
      {"missionsCharacterRelations", Value::Map{}}};
}

void Profile(Call& call) {
  if (!call.Is("hideMissions")) AnswerMissions(call);
}

const Family missions({.calls = {{"missionsGet", Get}, {"missionsAdd", AddMissions}, {"missionsClaim", Claim},
                           {"missionsSkip", Skip}, {"missionsClear", Clear}},
    .begin = Begin,
    .profile = Profile,
    .before = TakeProgress,
    .raceEnds = TakeGains});

}  // namespace
}  // namespace server
