/*
 * Takes a race of the event from its start to the stored replay of the best run.
 * SetRaceFinishedAsync sends score and cash, and OnRaceCompletedReturned reads the answer and
 * stores the replay if the run was the best. Both read the score from the state of the finished
 * race, which must therefore last until the answer arrives. For the next run, AddGhostLoadTasks
 * loads that replay, and GetOpponentGhosts returns it as the only opponent.
 */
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
  // The list holds the base type, so a race with the right id but of another type also gives null.
  for (Row<DRace> race : races)
    if (race->id == id) return dynamic_cast<DChainRace*>(race.Get());
  return nullptr;
}

// ---- scoring

std::string DChainEvent::GetStatForRace(Row<DRace> race) {
  // Tests the modes in the same order as GetValueForRace, so that name and value belong together.
  // Other modes get an empty name and the value 0.
  if (race->IsModeEndlessTakedown()) return "takedowns";
  return race->IsModeEndlessDistance() ? "distance" : "";
}

int64_t DChainEvent::GetValueForRace(Row<DRace> race) {
  if (race->IsModeEndlessTakedown()) return LevelGoalCheck::NumTakedowns();
  return race->IsModeEndlessDistance() ? int64_t(GameEngine::lastPlayerPosition) : 0;
}

int DChainEvent::GetBonusForRace() {
  int cash = 0;
  // Negative amounts count as 0: 50, -20 and 30 give 80.
  for (const auto& [stat, raceStat] : GameEngine::StatsTracking().GetFormattedRaceStats()) cash += std::max(raceStat.cash, 0);
  return cash;
}

// ---- start and end of a race

void DChainEvent::StartRace(delegateLoaded callback) {
  DGameMode::StartRace(std::move(callback));
  if (const auto state = GetInfo()) state->ResetCashEarned();
}

engine::Routine DChainEvent::SetRaceFinishedAsync(bool /*didWin*/, bool /*firstTimeComplete*/, delegateLoaded callback) {
  SetCaller(std::move(callback));
  // Race and state are fetched before the pause, so the result still belongs to this race if the
  // current one changes meanwhile.
  const Row<DRace> race = Progress().currentRace;
  const Shared<ChainEventInfo> state = GetInfo();
  Results results;
  BuildRaceResultsCoreData(results, race, /*didWin=*/true);  // endless races can't be lost; the score counts
  co_await engine::NextFrame();                              // spreads the work over two frames

  const std::string scoreKey = GetStatForRace(race);
  // A race without a score name is sent without a score.
  if (!scoreKey.empty()) results[scoreKey] = GetValueForRace(race);
  results["raceCash"] = state ? state->CashEarned() : 0;
  results["bonusCash"] = GetBonusForRace();
  RaceSettlement::SendResult(Data_Common::ServerCalls().raceEnd(), results, engine::To<&DChainEvent::OnRaceEndReturned>(this));
}

// Returns true if the run that has just ended is the player's best. The scores already include this run.
static bool IsBestRun(const ChainEventProgressData& scores, float score) {
  // With a previous score of 900 and a best of 1000, a run of 950 is improved but not the best. A
  // tie with the previous score fails, too, so the older replay is kept.
  const bool isImproved = !scores.HasPreviousScore() || score > scores.PreviousScore();
  return isImproved && score >= scores.BestScore();
}

void DChainEvent::OnRaceCompletedReturned(Row<DServerCall> call, int error) {
  DGameMode::OnRaceCompletedReturned(call, error);
  // Must come before the scores are read, since IsBestRun expects them to include this run.
  Progress().ParseServerChainEventData(call, error);

  const Row<DChainRace> race = dynamic_cast<DChainRace*>(Progress().currentRace.Get());
  const Shared<ChainEventInfo> state = GetInfo();
  const auto scores = race && state ? state->GetRaceProgress(race) : nullptr;
  if (scores && IsBestRun(*scores, float(GetValueForRace(race))))
    StorePlayerReplay(state->GetGhostSaveID(race), {.storeLocally = true, .persistent = true});
}

// ---- the ghost of the player's own best run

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
  if (car.empty()) co_return;

  // Runs after this routine may have ended, so it holds its own copies of what it needs.
  auto setGhost = [state, raceLoader, car](Shared<DGhost> ghost) {
    const bool isRaceLeft = !raceLoader || !raceLoader->RaceActive();
    if (!ghost || isRaceLeft) return;
    ghost->ShowAsPlayer(car);
    state->YourLocalGhost = ghost;
  };
  // Id and persistent flag are the same as when OnRaceCompletedReturned stores the replay.
  ghostLoader->AddFromDisk(state->GetGhostSaveID(race), {this, setGhost}, {.persistent = true});
}
