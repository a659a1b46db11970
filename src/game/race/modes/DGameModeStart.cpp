// The server calls with which a race starts, is skipped or is suspended; its opponents.
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/Spinner.h"

using engine::To, engine::Value;

void DGameMode::SetAsCurrent(Row<DRace> race) {
  UserProgressData& progress = Progress();
  progress.currentRace = race;
  progress.currentGameMode = this;
  progress.eGameMode = GameMode();
  progress.didWinRaceSinceMenu = false;
}

// ---- start

void DGameMode::StartRace(delegateLoaded callback) {
  SetCaller(std::move(callback));
  const Row<DRace> race = Progress().currentRace;
  const int carCount = GetOpponentCount(race) + 1;
  Data_Common::ServerCalls().raceStart()->Call(
      Value::List{race->id, GetPlayerCarGUID(race), race->LevelName(), carCount}, To<&DGameMode::OnRaceStartedReturned>(this));
}

static void StoreRaceStart(const DServerCall& call) {
  UserProgressData& progress = Progress();
  progress.currentRaceServerID = call.GetItem("raceID").AsText();
  // The server accepts the result until the time in "raceEnds", even after the end of the event's round.
  if (call.ContainsKey("raceEnds"))
    progress.currentRoundGracePeriodEnds = DateTimeHelpers::UnixTimeToTicks(call.GetItem("raceEnds").AsLong());
  if (call.ContainsKey("seed")) progress.currentRace->raceSeed = call.GetItem("seed").AsInt();
}

// Loads the damage of the player's cars from the server, after it has refused a start because of damage unknown to the game.
static void ReloadCarDamage() {
  UI::Spinner::Show();
  ShowUnhandledError("Car damage data out of sync. Will be resynced", ErrorCode::CAR_DAMAGE_TOO_HIGH,
      {.altMessage = Data_UI::MessagePopup().Error_Sync_Dev()});
  const delegateLoaded onLoaded = engine::Then([](Row<DServerCall>, int) { UI::Spinner::Hide(); });
  Garage().GetMyCarsDetails({.forceRefreshAll = true}, onLoaded);
}

void DGameMode::OnRaceStartedReturned(Row<DServerCall> call, int error) {
  const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(call, error);
  if (isRepeated) return;  // a popup offers what is missing, and repeats the call

  Progress().currentRoundGracePeriodEnds = 0;
  const bool looksDrivable = selectedCar && selectedCar->Damage() < Data_Upgrades::Settings().Globals()->carDamageLimit;
  if (error == ErrorCode::SUCCESS) {
    StoreRaceStart(*call);
    ReadCarDamage(*call);
  } else if (error == ErrorCode::CAR_DAMAGE_TOO_HIGH && looksDrivable) {
    ReloadCarDamage();
  } else {
    ShowUnhandledError(call, error);
  }
  AnswerCaller(call, error);
}

// ---- skipping and suspending

void DGameMode::SkipRace(Row<DRace> race, int cost, delegateLoaded callback) {
  SetCaller(std::move(callback));
  const Value price = RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Gold(), -cost);
  Data_Common::ServerCalls().raceSkip()->Call(
      Value::List{race->id, race->LevelName(), price}, To<&DGameMode::OnRaceSkipReturned>(this));
}

void DGameMode::OnRaceSkipReturned(Row<DServerCall> call, int error) {
  const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(call, error);
  if (isRepeated) return;  // the player can't pay: a popup offers the currency, and repeats the call
  OnRaceEndReturned(call, error);
}

void DGameMode::SendRaceAppSuspendedCall() {
  const Row<DServerCall> call = Data_Common::ServerCalls().raceAppSuspend();
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const std::string& id = Progress().currentRaceServerID;
  if (!selectedCar || !race || id.empty() || !call->CanStartCall()) return;
  const bool isDriving = race->EngineState() == ENGINESTATE::running || race->EngineState() == ENGINESTATE::paused;
  if (!isDriving) return;

  // The training doesn't wear the car. The server's protocol requires a floating-point zero for it.
  const bool isTraining = Tutorials().IsTutorialInProgress(Tutorial::Training);
  call->Call(Value::List{id, isTraining ? Value(0.0) : Value(GetEndRaceCarDamage())});
}

// ---- opponents

int DGameMode::GetOpponentCount(Row<DRace> race) { return int(race->raceOpponents.size()); }

// Modes with ghosts override this function.
engine::Routine DGameMode::AddGhostLoadTasks(engine::Ref<GhostLoader>, engine::Ref<RaceLoader>) { co_return; }
