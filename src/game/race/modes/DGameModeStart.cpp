// The server calls with which a race starts, is skipped or is suspended.
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/Spinner.h"

using engine::To, engine::Value;

void DGameMode::SetAsCurrent(Row<DRace> race) {
  UserProgressData& progress = Storage::User().ProgressData();
  progress.currentRace = race;
  progress.currentGameMode = this;
  progress.eGameMode = GameMode();
  progress.didWinRaceSinceMenu = false;
}

void DGameMode::StartRace(delegateLoaded callback) {
  raceStartCallback = std::move(callback);
  const Row<DRace> race = Storage::User().ProgressData().currentRace;
  Data_Common::ServerCalls().raceStart()->Call(
      Value::List{race->id, GetPlayerCarGUID(race), race->LevelName(), GetOpponentCount(race) + 1},
      To<&DGameMode::OnRaceStartedReturned>(this));
}

// Reads the car's damage again after the server has refused a start because it knows of more damage than the game.
static void RefreshCarDamage(int error) {
  UI::Spinner::Show();
  ShowUnhandledError(
      "Car damage data out of sync. Will be resynced", error, {.altMessage = Data_UI::MessagePopup().Error_Sync_Dev()});
  const delegateLoaded onRefreshed = engine::Then([](Row<DServerCall>, int) { UI::Spinner::Hide(); });
  Storage::User().GarageData().GetMyCarsDetails({.forceRefreshAll = true}, onRefreshed);
}

void DGameMode::OnRaceStartedReturned(Row<DServerCall> item, int error) {
  UserData& user = Storage::User();
  if (!user.InventoryData().ParseInventoryItemsChanged(item, error))
    return;  // a popup offers what is missing, and repeats the call
  UserProgressData& progress = user.ProgressData();
  progress.currentRoundGracePeriodEnds = 0;
  if (error == ErrorCode::NO_ERROR) {
    progress.currentRaceServerID = item->GetItem("raceID").AsText();
    // The server accepts the result until the time in "raceEnds", even after the end of the event's round.
    if (item->ContainsKey("raceEnds"))
      progress.currentRoundGracePeriodEnds = DateTimeHelpers::UnixTimeToTicks(item->GetItem("raceEnds").AsLong());
    if (item->ContainsKey("seed")) progress.currentRace->raceSeed = item->GetItem("seed").AsInt();
    if (selectedCar && item->ContainsKey("carDamage")) selectedCar->ParseCarDamage(item->GetItem("carDamage"));
  } else if (error == ErrorCode::CAR_DAMAGE_TOO_HIGH && selectedCar &&
      selectedCar->Damage() < Data_Upgrades::Settings().Globals()->carDamageLimit) {
    RefreshCarDamage(error);
  } else {
    ShowUnhandledError(item, error);
  }
  AnswerCaller(item, error);
}

void DGameMode::SkipRace(Row<DRace> race, int cost, delegateLoaded callback) {
  raceStartCallback = std::move(callback);
  Data_Common::ServerCalls().raceSkip()->Call(
      Value::List{race->id, race->LevelName(), RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Gold(), -cost)},
      To<&DGameMode::OnRaceSkipReturned>(this));
}
void DGameMode::OnRaceSkipReturned(Row<DServerCall> item, int error) {
  if (!Storage::User().InventoryData().ParseInventoryItemsChanged(item, error))
    return;  // the player can't pay: a popup offers the currency, and repeats the call
  OnRaceEndReturned(item, error);
}

void DGameMode::SendRaceAppSuspendedCall() {
  const Row<DServerCall> call = Data_Common::ServerCalls().raceAppSuspend();
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const std::string& id = Storage::User().ProgressData().currentRaceServerID;
  if (!selectedCar || !race || id.empty() || !call->CanStartCall()) return;
  if (race->EngineState() != ENGINESTATE::running && race->EngineState() != ENGINESTATE::paused) return;
  const bool isTraining = Storage::User().TutorialData().IsTutorialInProgress(Tutorial::Training);
  // The training doesn't wear the car. The server's protocol requires a floating-point zero for it.
  call->Call(Value::List{id, isTraining ? Value(0.0) : Value(GetEndRaceCarDamage())});
}

// ---- ghosts of other players

// Modes with ghosts override this function.
engine::Routine DGameMode::AddGhostLoadTasks(engine::Ref<GhostLoader>, engine::Ref<RaceLoader>) { co_return; }

std::vector<std::string> DGameMode::GetOpponentReplayIDs(const std::vector<engine::Shared<DGhost>>& ghosts) {
  std::vector<std::string> ids;
  for (const auto& ghost : ghosts)
    if (ghost && !ghost->serverReplayID.empty()) ids.push_back(ghost->serverReplayID);
  return ids;
}
