#include "core/UnbiasedTime.h"
#include "game/data/missions/DMissionDialogueSet.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/store/DCurrency.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"

using engine::Value;

static int64_t DifficultyForServer(float difficulty) {
  return std::max(int64_t(std::floor(difficulty * MissionData::difficultyScale)), int64_t(0));
}
static Value ConvertMissionForServer(const UserMissionsData::Missions& missions) {
  Value entries;
  const auto orNone = [](auto value, auto none) { return value == none ? Value() : Value(value); };
  for (const auto& mission : missions) {
    Value& entry = entries.Set(std::to_string(mission->Slot() + 1),
        Value::Map{{"missionID", mission->Mission()->id}, {"required", mission->Required()},
            {"difficulty", DifficultyForServer(mission->Difficulty())},
            {"carName", orNone(mission->RestrictedCarID(), std::string())},
            {"carType", orNone(mission->RestrictedCarType(), eCarType::None)},
            {"carTier", orNone(mission->RestrictedCarTier(), eCarTier::None)}});
    if (mission->Mission()->AllowLoweringScore()) entry.Set("allowLower", true);
  }
  return entries;
}

void UserMissionsData::ParseNewMissions(Row<DServerCall> item) {
  SetMissionsAsUnseen();
  ParseMissionsData(item, ErrorCode::SUCCESS);
}

// ---- new missions. UpdateMissions reports the player's progress, FetchMissions asks the server which slots are free, AddMissions
// fills them and sends the new missions, and OnMissionsAdded begins again until no further missions are due.

static bool IsMissionCallRunning() {
  auto& calls = Data_Common::ServerCalls();
  return !calls.missionsGet()->CanStartCall() || !calls.missionsAdd()->CanStartCall();
}

void UserMissionsData::UpdateMissions(const delegateLoaded& callback, MissionRefreshOptions options) {
  if (!UserTutorialData::AreMissionsUnlocked()) return callback(nullptr, ErrorCode::SUCCESS);
  if (IsMissionCallRunning()) {
    ProfileRoutines::Start(UpdateAfterRunningCall(callback, options));
    return;
  }
  if (options.forceRefresh) missionsRefresh = 1;  // a time in the past, so that new missions are due
  if (!AreNewMissionsReady()) return callback(nullptr, ErrorCode::SUCCESS);
  if (!IsRequiredToSendMissions()) return FetchMissions(callback);
  User().ProgressData().SendMiscDataIfRequired(
      engine::To(this, [this, callback](Row<DServerCall>, int) { FetchMissions(callback); }));
}

// Updates the missions once the running call is complete. The home screen requests missions by itself, and the player may open the
// mission board at the same time.
engine::Routine UserMissionsData::UpdateAfterRunningCall(delegateLoaded callback, MissionRefreshOptions options) {
  while (IsMissionCallRunning()) co_await engine::NextFrame();
  UpdateMissions(callback, options);
}

void UserMissionsData::FetchMissions(const delegateLoaded& callback) {
  if (!IsRefreshDue()) return AddMissions(nullptr, callback);  // the server has already reported the free slots
  Data_Common::ServerCalls().missionsGet()->Call(
      Value::List{}, engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        if (error != ErrorCode::SUCCESS) return callback(item, error);
        ParseMissionsData(item, error);
        AddMissions(item, callback);
      }));
}

// item: the last response, which the callback receives if no missions are added.
void UserMissionsData::AddMissions(Row<DServerCall> item, const delegateLoaded& callback) {
  Missions added;
  for (int slot = 0; slot < int(missions.size()) && AreNewMissionsReady(); ++slot) {
    if (ActiveMissions() + int(added.size()) >= TotalAllowedMissions()) break;
    const bool isFree = !missions[size_t(slot)] || missions[size_t(slot)]->IsClaimed();
    if (!isFree) continue;
    if (const Mission mission = GenerateNewMission(slot, added)) added.push_back(mission);
  }
  if (added.empty()) return callback(item, ErrorCode::SUCCESS);
  Data_Common::ServerCalls().missionsAdd()->Call(Value::List{ConvertMissionForServer(added)},
      engine::To(this,
          [this, callback](Row<DServerCall> response, int responseError) { OnMissionsAdded(response, responseError, callback); }));
}

void UserMissionsData::OnMissionsAdded(Row<DServerCall> item, int error, const delegateLoaded& callback) {
  if (error == ErrorCode::MISSION_ALREADY_SET || error == ErrorCode::MISSION_TIMER_NOT_READY) {
    ShowUnhandledError("Mission could not be added", error);
    // The server has other missions than the game. Unless these are fetched, it refuses each time and the mission board stays
    // closed.
    return Data_Common::ServerCalls().missionsGet()->Call(
        Value::List{}, engine::To(this, [this, item, error, callback](Row<DServerCall> response, int responseError) {
          ParseMissionsData(response, responseError);
          callback(item, error);
        }));
  }
  if (error != ErrorCode::SUCCESS) return callback(item, error);
  const int previousCount = ActiveMissions();
  ParseNewMissions(item);
  UpdatePreviousMissions();
  if (ActiveMissions() > previousCount) UpdateMissions(callback);  // further missions may be due
  else callback(item, error);
}

// ---- claiming

static Value RewardsForServer(MissionData& mission) {
  RewardData rewards;
  rewards.AddRewards(Data_Common::CurrencyRewards().Gold(), std::max(mission.GetGoldAmount(), 0));
  rewards.AddRewards(Data_Common::CurrencyRewards().Star(), std::max(mission.GetStarsAmount(), 0));
  if (const int cards = mission.GetCardsAmount(); cards > 0) rewards.AddRewards(mission.GetCardType(), cards);
  const Value items = RewardData::CompileItemsForServer(rewards.AllRewards());
  return items.IsNone() ? Value::Map{} : items;
}

void UserMissionsData::ClaimMission(const Mission& mission, const delegateLoaded& callback) {
  const Arcs previousArcs = arcs;
  const Value difficulty = DifficultyForServer(GetIncreasedGlobalDifficulty());
  const Value arc = AdvanceArc(*mission->Mission(), MissionEnd::Completed);
  Value relations;
  if (const auto character = mission->Mission()->dialogue ? mission->Mission()->dialogue->GetCharacter() : nullptr)
    relations.Set(character->id, std::min(GetCharacterProgressPoints(character->id) + 1, maxCharacterPoints));
  Data_Common::ServerCalls().missionsClaim()->Call(
      Value::List{mission->Slot() + 1, RewardsForServer(*mission), arc, relations, difficulty},
      engine::To(this, [this, previousArcs, callback](Row<DServerCall> item, int error) {
        if (error != ErrorCode::SUCCESS) arcs = previousArcs;  // undoes the story's progress
        if (!User().InventoryData().ParseInventoryItemsChanged(item, error)) return;
        if (error == ErrorCode::MISSION_ALREADY_CLAIMED)  // the server has paid, but its response was lost
          return User().InventoryData().RefreshInventory(
              engine::To(this, [this, callback](Row<DServerCall>, int) { UpdateMissions(callback, {.forceRefresh = true}); }));
        if (error == ErrorCode::SUCCESS) ParseNewMissions(item);
        callback(item, error);
      }));
}

// ---- skipping

void UserMissionsData::SpendMissionSkip(const Mission& mission, const delegateLoaded& callback) {
  const Arcs previousArcs = arcs;
  AdvanceArc(*mission->Mission(), MissionEnd::Skipped);
  const Mission next = GenerateNewMission(mission->Slot(), {});
  const Value newMission = next ? ConvertMissionForServer({next}) : Value();
  Value price = RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Gold(), -SkipCost());
  if (price.IsNone()) price = Value::Map{{"c_Gold", 0}};  // a free skip; the call requires a price
  Value progress = Value::Map{};                          // completed missions by arc; the game's own server knows them
  for (auto& [arc, completed] : arcs.progress) progress.Set(arc, completed);
  Data_Common::ServerCalls().missionsSkip()->Call(Value::List{mission->Slot() + 1, newMission, price, progress},
      engine::To(this, [this, previousArcs, callback](Row<DServerCall> item, int error) {
        if (error != ErrorCode::SUCCESS) arcs = previousArcs;
        if (!User().InventoryData().ParseInventoryItemsChanged(item, error)) return;  // the player is offered the missing gold
        if (error != ErrorCode::SUCCESS) return OnSkipFailed(item, error, callback);
        ParseNewMissions(item);
        UpdatePreviousMissions();
        UpdateMissions(callback);
      }));
}

void UserMissionsData::OnSkipFailed(Row<DServerCall> item, int error, const delegateLoaded& callback) {
  if (error != ErrorCode::MISSION_SKIP_OUT_OF_SYNC) return callback(item, error);
  UI::Spinner::Show();
  ShowUnhandledError("Mission data out of sync. Will be resynced", error);
  Data_Common::ServerCalls().missionsGet()->Call(
      Value::List{}, engine::To(this, [this, error, callback](Row<DServerCall> response, int responseError) {
        UI::Spinner::Hide();
        ParseMissionsData(response, responseError);
        callback(response, responseError == ErrorCode::SUCCESS ? error : responseError);
      }));
}
