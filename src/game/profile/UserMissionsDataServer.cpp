// Requests new missions, claims and skips.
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

// Returns the new missions by the numbers of their slots, from 1: {"1": {"missionID": …}}. Restrictions that a mission doesn't have
// are null.
static Value ConvertMissionForServer(const UserMissionsData::Missions& missions) {
  Value entries;
  const auto orNull = [](auto restriction, auto none) { return restriction == none ? Value() : Value(restriction); };
  for (const auto& mission : missions) {
    Value& entry = entries.Set(std::to_string(mission->Slot() + 1),
        Value::Map{{"missionID", mission->Mission()->id}, {"required", mission->Required()},
            {"difficulty", DifficultyForServer(mission->Difficulty())},
            {"carName", orNull(mission->RestrictedCarID(), std::string())},
            {"carType", orNull(mission->RestrictedCarType(), eCarType::None)},
            {"carTier", orNull(mission->RestrictedCarTier(), eCarTier::None)}});
    if (mission->Mission()->AllowLoweringScore()) entry.Set("allowLower", true);
  }
  return entries;
}

// Parses a response that has missions which the player hasn't seen yet.
void UserMissionsData::ParseNewMissions(Row<DServerCall> item) {
  SetMissionsAsUnseen();
  ParseMissionsData(item, ErrorCode::SUCCESS);
}

// ---- new missions. These steps repeat until no further missions are due:
//   UpdateMissions    reports the player's progress
//   FetchMissions     asks the server which slots are free
//   AddMissions       fills them, and sends the new missions
//   OnMissionsAdded   begins again

// Replaces the game's missions by the server's, after a response has shown that they differ. Then calls back.
static void ResyncMissions(UserMissionsData& missions, std::function<void(Row<DServerCall>, int)> onSynced) {
  Data_Common::ServerCalls().missionsGet()->Call(
      Value::List{}, engine::To(&missions, [&missions, onSynced](Row<DServerCall> response, int responseError) {
        missions.ParseMissionsData(response, responseError);
        onSynced(response, responseError);
      }));
}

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
  constexpr int64_t longAgo = 1;  // ticks; 0 would mean that no new missions are scheduled
  if (options.forceRefresh) missionsRefresh = longAgo;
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
  // New missions are ready either because they are due, or because the server has already allowed them.
  if (!IsRefreshDue()) return AddMissions(nullptr, callback);
  Data_Common::ServerCalls().missionsGet()->Call(
      Value::List{}, engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        if (error != ErrorCode::SUCCESS) return callback(item, error);
        ParseMissionsData(item, error);
        AddMissions(item, callback);
      }));
}

// item: the last response, which the callback receives if no missions are added.
void UserMissionsData::AddMissions(Row<DServerCall> item, const delegateLoaded& callback) {
  if (!AreNewMissionsReady()) return callback(item, ErrorCode::SUCCESS);
  Missions added;
  for (int slot = 0; slot < int(missions.size()); ++slot) {
    const Mission current = missions[size_t(slot)];
    const bool isFree = !current || current->IsClaimed();
    const bool isBoardFull = ActiveMissions() + int(added.size()) >= TotalAllowedMissions();
    if (!isFree || isBoardFull) continue;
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
    // Fetches the missions again: otherwise the server would refuse each time, and the mission board would stay closed.
    return ResyncMissions(*this, [item, error, callback](Row<DServerCall>, int) { callback(item, error); });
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

// A completed mission improves the relationship with its character by a point.
static Value RelationsForServer(const UserMissionsData& missions, const DMission& completed) {
  const auto character = completed.dialogue ? completed.dialogue->GetCharacter() : nullptr;
  if (!character) return {};
  const int points = std::min(missions.GetCharacterProgressPoints(character->id) + 1, UserMissionsData::maxCharacterPoints);
  return Value::Map{{character->id, points}};
}

void UserMissionsData::ClaimMission(const Mission& mission, const delegateLoaded& callback) {
  const DMission& definition = *mission->Mission();
  const Arcs previousArcs = arcs;
  const Value arcProgress = AdvanceArc(definition, MissionEnd::Completed);
  const Value relations = RelationsForServer(*this, definition);
  const Value difficulty = DifficultyForServer(GetIncreasedGlobalDifficulty());
  Data_Common::ServerCalls().missionsClaim()->Call(
      Value::List{mission->Slot() + 1, RewardsForServer(*mission), arcProgress, relations, difficulty},
      engine::To(this, [this, previousArcs, callback](Row<DServerCall> item, int error) {
        if (error != ErrorCode::SUCCESS) arcs = previousArcs;  // undoes the story's progress
        if (!User().InventoryData().ParseInventoryItemsChanged(item, error)) return;
        if (error == ErrorCode::MISSION_ALREADY_CLAIMED) return ReloadAfterLostResponse(callback);
        if (error == ErrorCode::SUCCESS) ParseNewMissions(item);
        callback(item, error);
      }));
}

// The server has already paid the reward, but its response was lost.
void UserMissionsData::ReloadAfterLostResponse(const delegateLoaded& callback) {
  User().InventoryData().RefreshInventory(
      engine::To(this, [this, callback](Row<DServerCall>, int) { UpdateMissions(callback, {.forceRefresh = true}); }));
}

// ---- skipping

void UserMissionsData::SpendMissionSkip(const Mission& mission, const delegateLoaded& callback) {
  const Arcs previousArcs = arcs;
  AdvanceArc(*mission->Mission(), MissionEnd::Skipped);
  const Mission next = GenerateNewMission(mission->Slot(), /*newMissions=*/{});
  const Value newMission = next ? ConvertMissionForServer({next}) : Value();
  const Value price = Value::Map{{"c_Gold", -SkipCost()}};
  Value completedMissions = Value::Map{};  // by arc, for other servers than the game's own
  for (auto& [arc, completed] : arcs.progress) completedMissions.Set(arc, completed);
  Data_Common::ServerCalls().missionsSkip()->Call(Value::List{mission->Slot() + 1, newMission, price, completedMissions},
      engine::To(this, [this, previousArcs, callback](Row<DServerCall> item, int error) {
        if (error != ErrorCode::SUCCESS) arcs = previousArcs;                         // undoes the change of the story
        if (!User().InventoryData().ParseInventoryItemsChanged(item, error)) return;  // the player is offered the missing currency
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
  ResyncMissions(*this, [error, callback](Row<DServerCall> response, int responseError) {
    UI::Spinner::Hide();
    callback(response, responseError == ErrorCode::SUCCESS ? error : responseError);
  });
}
