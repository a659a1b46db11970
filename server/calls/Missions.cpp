#include "engine/core/Random.h"
#include "game/data/store/Prices.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Earnings.h"
#include "server/calls/Wallet.h"

// Five slots for missions. The game creates the missions and reports their progress with any call; the server stores them, decides
// when new ones are due, and pays the rewards.
namespace server {
namespace {

constexpr int64_t skipPeriod = day;  // time after which skipping missions is free again

int64_t Setting(std::string_view member) { return int64_t(Table::Of("missions/Settings").First().Number(member)); }

Value& MissionsSection(Call& call) { return call.Section("missions"); }  // the player's missions, in the format that the game reads
Value& Timer(Call& call, const char* timer) { return MissionsSection(call).EditMap()["missionsTimers"].EditMap()[timer]; }
Value::Map& Slots(Call& call) { return MissionsSection(call).EditMap()["missions"].EditMap(); }
Value& Totals(Call& call) { return MissionsSection(call).EditMap()["missionsTotals"]; }
Value& StoryArc(Call& call, const std::string& arc) { return MissionsSection(call).EditMap()["missionsArcs"].EditMap()[arc]; }

void Increase(Value& map, const char* key, int64_t amount) { map.Set(key, map[key].AsLong() + amount); }

// The game creates the missions, but only while the timer "missionsRefresh" has the value 1.
bool MayCreateMissions(Call& call) { return Timer(call, "missionsRefresh")["value"].AsLong(); }
void SetMayCreateMissions(Call& call, bool isAllowed) { Timer(call, "missionsRefresh").Set("value", isAllowed ? 1 : 0); }

int64_t RefreshPeriod() { return Setting("hoursBetweenMissionsRefresh") * hour; }  // s

void RespondWithMissions(Call& call) {
  call.LimitTimer(Timer(call, "missionsRefresh"), "next", RefreshPeriod());
  call.LimitTimer(Timer(call, "skip"), "next", skipPeriod);
  call.response.Set("missionsMeta", MissionsSection(call));
}

// Refuses slots that don't exist. Slots are numbered "1", "2" …
void CheckSlot(const std::string& slot) {
  for (int64_t number = 1; number <= Setting("totalNumOfMissions"); ++number)
    if (slot == std::to_string(number)) return;
  throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown mission slot: " + slot);
}

std::string RequestedSlot(const Call& call) {
  const std::string slot = std::to_string(call.Number("missionSlot"));
  CheckSlot(slot);
  return slot;
}

// Returns the mission in a slot; none if the slot is empty.
const Value& MissionInSlot(const Call& call, const std::string& slot) { return call.account["missions"]["missions"][slot]; }
bool IsClaimed(const Value& mission) { return mission["status"].AsText() == "claimed"; }

void SetMission(Call& call, const std::string& slot, const Value& newMission) {
  if (!newMission["missionID"].IsText()) throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, "missionID is missing");
  // The game derives the mission's details from the seed, so that they stay the same. The game's own seeds are in the same range,
  // from -99 to -2.
  constexpr int64_t highestSeed = -2, seedCount = 98;
  const int64_t seed = highestSeed - engine::SecureRandom(1)[0] % seedCount;
  CheckSlot(slot);
  Value& mission = Slots(call)[slot];
  mission = Value::Map{{"seed", seed}, {"points", 0}, {"attempts", 0}, {"status", ""}};
  for (auto key : {"missionID", "required", "difficulty", "carName", "carType", "carTier", "allowLower"}) {
    if (newMission.Has(key)) mission.Set(key, newMission[key]);
  }
}

// Allows the game to create new missions if they are due.
void Refresh(Call& call) {
  Value& refresh = Timer(call, "missionsRefresh");
  if (call.now >= refresh["next"].AsLong()) {
    SetMayCreateMissions(call, true);
    refresh.Set("next", call.now + RefreshPeriod());
  }
  RespondWithMissions(call);
}

void AddMissions(Call& call) {
  if (!MayCreateMissions(call)) throw Refusal(ErrorCode::MISSION_TIMER_NOT_READY, "new missions aren't available yet");
  for (auto& [slot, mission] : call.Map("missions").AsMap()) {
    CheckSlot(slot);
    const Value& current = MissionInSlot(call, slot);
    if (!current.IsNone() && !IsClaimed(current))
      throw Refusal(ErrorCode::MISSION_ALREADY_SET, "mission slot " + slot + " already has a mission");
    SetMission(call, slot, mission);
  }
  SetMayCreateMissions(call, false);
  RespondWithMissions(call);
}

// Stores what the game sends about the story when a mission is claimed.
void StoreStory(Call& call) {
  Value& missions = MissionsSection(call);
  for (auto& [arc, progress] : call.parameters["arcProgress"].AsMap())
    for (auto& [key, value] : progress.AsMap()) StoryArc(call, arc).Set(key, value);
  for (auto& [character, points] : call.parameters["characterRelations"].AsMap())
    missions.EditMap()["missionsCharacterRelations"].Set(character, points);
  if (call.parameters["globalDifficulty"].IsNumber()) missions.Set("globalDifficulty", call.parameters["globalDifficulty"]);
}

void Claim(Call& call) {
  const std::string slot = RequestedSlot(call);
  if (MissionInSlot(call, slot).IsNone() || IsClaimed(MissionInSlot(call, slot))) {
    throw Refusal(ErrorCode::MISSION_ALREADY_CLAIMED, "mission slot " + slot + " has no mission to claim");
  }
  // Doesn't check the progress, because the game may not have reported the last part yet.
  GiveMissionReward(call, MissionInSlot(call, slot)["missionID"].AsText());
  Value& mission = Slots(call)[slot];
  mission.Set("status", "claimed");
  Value& missions = MissionsSection(call);
  Increase(Totals(call), "claimsUsed", 1);
  if (Table::Of("missions/BossMissions").Find(mission["missionID"].AsText())) missions.Set("missionsBossCounter", 0);
  else Increase(missions, "missionsBossCounter", 1);
  StoreStory(call);
  RespondWithMissions(call);
}

// Delays the next mission of a story after the player has skipped one: some other missions come first.
void DelayStory(Call& call, const std::string& mission) {
  if (!Table::Of("missions/StoryMissions").Find(mission)) return;
  for (auto arc : Table::Of("missions/MissionArcs").Rows()) {
    if (!mission.starts_with(arc["id"] + "_")) continue;
    Increase(StoryArc(call, arc["id"]), "fillers", int64_t(arc.Number("fillersOnSkippingMission")));
  }
}

int64_t SkipCost(const Value& skip) {  // gold
  if (skip["freeAvailable"].AsLong() > 0) return 0;
  const float multiplier = float(Table::Of("missions/Settings").First().Number("missionSkipMultiplier"));
  const int64_t paidSkips = skip["numberUsed"].AsLong() - skip["maxFreeMissionsSkip"].AsLong();
  return Prices::RepeatedPayment(int(paidSkips), int(Setting("missionSkipCost")), multiplier);
}

// Makes skips free again a day after the last free one.
void RefreshSkips(Value& skip, int64_t now) {
  if (!skip["next"].AsLong() || now < skip["next"].AsLong()) return;
  skip.Set("next", 0);
  skip.Set("numberUsed", 0);
  skip.Set("freeAvailable", skip["maxFreeMissionsSkip"]);
}

// Removes a mission, and stores the one that the game has created in its place.
void Skip(Call& call) {
  const std::string slot = RequestedSlot(call);
  if (MissionInSlot(call, slot).IsNone() || IsClaimed(MissionInSlot(call, slot)))
    throw Refusal(ErrorCode::MISSION_SKIP_OUT_OF_SYNC, "mission slot " + slot + " has no mission to skip");
  Value& skip = Timer(call, "skip");
  RefreshSkips(skip, call.now);
  const int64_t cost = SkipCost(skip);
  if (-call.parameters["items"]["c_Gold"].AsLong() != cost)
    throw Refusal(ErrorCode::MISSION_SKIP_OUT_OF_SYNC, "this skip costs " + std::to_string(cost) + " gold");
  Pay(call, call.parameters["items"]);
  if (!cost) {
    Increase(skip, "freeAvailable", -1);
    skip.Set("next", call.now + skipPeriod);
  }
  Increase(skip, "numberUsed", 1);
  Increase(Totals(call), "skipsUsed", 1);
  DelayStory(call, MissionInSlot(call, slot)["missionID"].AsText());
  Slots(call).erase(slot);
  if (call.parameters["missions"].Has(slot)) SetMission(call, slot, call.parameters["missions"][slot]);
  RespondWithMissions(call);
}

// Removes the missions of a player who repeats the tutorial. The game may create new missions at once, but only the first time.
void Clear(Call& call) {
  Slots(call).clear();
  Value& hasCleared = call.Section("hasClearedMissions");
  if (!hasCleared.AsBool() || AcceptUnearned(call, "new missions")) SetMayCreateMissions(call, true);
  hasCleared = true;
  RespondWithMissions(call);
}

// ---- progress. What players do outside of races comes with any call (StoreProgress), the rest with the result of a race.

// Stores the progress in missions that the game reports. The game repeats it until the response confirms it.
void StoreProgress(Call& call) {
  if (!call.parameters["missionsPoints"].IsMap()) return;
  Value::Map confirmed;
  for (auto& [slot, progress] : call.parameters["missionsPoints"].AsMap()) {
    const auto current = Slots(call).find(slot);
    if (current == Slots(call).end() || current->second["missionID"] != progress["missionID"]) continue;
    Value& mission = current->second;
    const int64_t points = progress["points"].AsLong();
    // The points of some missions may fall again.
    if (mission["allowLower"].AsBool() || points > mission["points"].AsLong()) mission.Set("points", points);
    mission.Set("attempts", std::max(mission["attempts"].AsLong(), progress["attempts"].AsLong()));
    if (progress["carID"].IsText()) mission.Set("lastCar", Value::Map{{"carID", progress["carID"]}});
    confirmed[slot] = mission;
  }
  call.response.Set("missionsPoints", Value::Map{{"updates", std::move(confirmed)}});
}

// Adds the progress of a race, which only counts if the server accepts the race. The game adds it, too, once it gets the response,
// and then reports the sum.
void AddRaceProgress(Call& call) {
  for (auto& [slot, gained] : call.parameters["missionsGained"].AsMap()) {
    const auto current = Slots(call).find(slot);
    if (current == Slots(call).end() || IsClaimed(current->second)) continue;
    Value& mission = current->second;
    if (mission["missionID"] != gained["missionID"] || mission["seed"] != gained["seed"]) continue;
    const int64_t previousPoints = mission["points"].AsLong(), required = mission["required"].AsLong();
    const int64_t points = previousPoints + std::clamp<int64_t>(gained["points"].AsLong(), 0, 1'000'000'000);
    mission.Set("points", required ? std::max(previousPoints, std::min(points, required)) : points);
    if (gained["carID"].IsText()) mission.Set("lastCar", Value::Map{{"carID", gained["carID"]}});
  }
}

void InitAccount(Call& call) {
  const int64_t freeSkips = Setting("maxFreeMissionSkips");
  Value::Map arcs;
  for (auto arc : Table::Of("missions/MissionArcs").Rows())
    arcs[arc["id"]] = Value::Map{{"chapter", 1}, {"progress", 1}, {"fillers", 0}};
  Value& missions = call.Section("missions");
  missions = Value::Map{{"globalDifficulty", 0}, {"missionsBossCounter", 0}};
  missions.Set("missions", Value::Map{});
  missions.Set("missionsArcs", std::move(arcs));
  missions.Set("missionsCharacterRelations", Value::Map{});
  missions.Set("missionsTotals", Value::Map{{"claimsUsed", 0}, {"skipsUsed", 0}});
  Timer(call, "missionsRefresh") = Value::Map{{"value", 1}, {"next", call.now}};
  Timer(call, "skip") =
      Value::Map{{"next", 0}, {"maxFreeMissionsSkip", freeSkips}, {"freeAvailable", freeSkips}, {"numberUsed", 0}};
}

void AddToProfile(Call& call) {
  if (!call.IsSet("hideMissions")) RespondWithMissions(call);
}

const CallGroup missions({.calls = {{"missionsGet", Refresh}, {"missionsAdd", AddMissions}, {"missionsClaim", Claim},
                              {"missionsSkip", Skip}, {"missionsClear", Clear}},
    .initAccount = InitAccount,
    .addToProfile = AddToProfile,
    .beforeCall = StoreProgress,
    .onRaceEnd = AddRaceProgress});

}  // namespace
}  // namespace server
