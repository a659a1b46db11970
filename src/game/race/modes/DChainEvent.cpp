#include "game/race/modes/DChainEvent.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/replays/GhostLoader.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/session/StatsTrackingManager.h"

using engine::Shared;

Shared<ChainEventInfo> DChainEvent::GetInfo() { return Progress().GetEventInfo<ChainEventInfo>(this); }

Row<DChainRace> DChainEvent::GetRace(const std::string& id) const {
  for (Row<DRace> race : races)
    if (race->id == id) return dynamic_cast<DChainRace*>(race.Get());
  return nullptr;
}

// ---- scoring

std::string DChainEvent::GetStatForRace(Row<DRace> race) {
  if (race->IsModeEndlessTakedown()) return "takedowns";
  return race->IsModeEndlessDistance() ? "distance" : "";
}
int64_t DChainEvent::GetValueForRace(Row<DRace> race) {
  if (race->IsModeEndlessTakedown()) return LevelGoalCheck::NumTakedowns();
  return race->IsModeEndlessDistance() ? int64_t(GameEngine::lastPlayerPosition) : 0;
}
int DChainEvent::GetBonusForRace() {
  int cash = 0;
  for (const auto& [stat, raceStat] : GameEngine::StatsTracking().GetFormattedRaceStats()) cash += std::max(raceStat.cash, 0);
  return cash;
}

// ---- start and end of a race

void DChainEvent::StartRace(delegateLoaded callback) {
  DGameMode::StartRace(std::move(callback));
  if (const auto state = GetInfo()) state->ResetCashEarned();
}

engine::Routine DChainEvent::SetRaceFinishedAsync(bool /*didWin*/, bool /*firstTimeComplete*/, delegateLoaded callback) {
  raceStartCallback = std::move(callback);  // despite its name, AnswerCaller also calls it at the end of a race
  const Row<DRace> race = Progress().currentRace;
  const Shared<ChainEventInfo> state = GetInfo();
  Results results;
  BuildRaceResultsCoreData(results, race, /*didWin=*/true);  // endless races can't be lost; the score counts
  co_await engine::NextFrame();                              // spreads the work over two frames
  const std::string scoreKey = GetStatForRace(race);
  if (!scoreKey.empty()) results[scoreKey] = GetValueForRace(race);
  results["raceCash"] = state ? state->CashEarned() : 0;
  results["bonusCash"] = GetBonusForRace();
  RaceSettlement::SendResult(Data_Common::ServerCalls().raceEnd(), results, engine::To<&DGameMode::OnRaceEndReturned>(this));
}

void DChainEvent::OnRaceCompletedReturned(Row<DServerCall> item, int error) {
  DGameMode::OnRaceCompletedReturned(item, error);
  Progress().ParseServerChainEventData(item, error);
  const Row<DChainRace> race = dynamic_cast<DChainRace*>(Progress().currentRace.Get());
  const Shared<ChainEventInfo> state = GetInfo();
  const auto raceProgress = race && state ? state->GetRaceProgress(race) : nullptr;
  if (!raceProgress) return;
  // Stores the drive as the player's ghost if it is the best one so far. PreviousScore is the best of earlier rounds of the event;
  // BestScore that of this round, including this race.
  const float score = float(GetValueForRace(race));
  const bool isImproved = !raceProgress->HasPreviousScore() || score > raceProgress->PreviousScore();
  const bool isBestRun = score >= raceProgress->BestScore();
  if (isImproved && isBestRun) StorePlayerReplay(state->GetGhostSaveID(race), {.storeLocally = true, .persistent = true});
}

// ---- ghost of the player's own best run

std::vector<Shared<DGhost>> DChainEvent::GetOpponentGhosts() {
  const auto state = GetInfo();
  if (!state || !state->YourLocalGhost) return {};
  state->YourLocalGhost->SetPlayersAvatar();  // the avatar may have changed since the ghost was loaded
  return {state->YourLocalGhost};
}

engine::Routine DChainEvent::AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) {
  const Shared<ChainEventInfo> state = GetInfo();
  if (!state) co_return;
  state->YourLocalGhost = nullptr;  // discards the ghost of the previous race, which had another road
  const Row<DRace> race = raceLoader->CurrentRace();
  const std::string car = GetPlayerCar(race).Serialize();
  auto setGhost = [state, raceLoader, car](Shared<DGhost> ghost) {
    if (!ghost || !raceLoader || !raceLoader->RaceActive()) return;
    ghost->ShowAsPlayer(car);
    state->YourLocalGhost = ghost;
  };
  if (!car.empty()) ghostLoader->AddFromDisk(state->GetGhostSaveID(race), {this, setGhost}, {.persistent = true});
}
