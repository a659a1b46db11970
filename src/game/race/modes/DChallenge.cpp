/*
 * Covers a run from the choice of the car to its score, and gathers the replays it is driven
 * against. AddGhostLoadTasks requests the ghosts, whose callbacks put them into the shared
 * ChallengeInfo as they arrive. GetOpponentGhosts builds its list from there at each call, so it
 * contains just the ghosts loaded by then. The challenge info can be null, so the methods that use
 * it check it first.
 */
#include "game/race/modes/DChallenge.h"
#include "game/data/cars/CarFilters.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/ChallengeRewards.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "game/race/replays/GhostLoader.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Shared, engine::To, engine::Value;

Shared<ChallengeInfo> DChallenge::GetChallengeInfo() { return Progress().GetEventInfo<ChallengeInfo>(this); }

// ---- score and prizes

int64_t DChallenge::GetScoreForRace(Row<DRace> race) {
  if (race->IsModeEndlessTakedown()) return int64_t(std::floor(LevelGoalCheck::EndlessTakedownScore));
  if (race->IsModeEndlessDistance()) return GameEngine::lastPlayerPosition;
  // Rounds down to whole milliseconds: 83.4567 s becomes 83456.
  if (race->IsModeTimeTrial()) return int64_t(std::floor(GameEngine::PlayerCar()->FinishedLaptime() * 1000));  // ms
  // Other modes are scored by the statistic that belongs to the race mode, rounded down, or by
  // distance if there is none.
  const Row<DStatsTracking> stat = DStatsTracking::GetStatFromRaceMode(race->raceMode);
  return stat ? int64_t(std::floor(GameEngine::StatsTracking().GetStat(stat))) : GameEngine::lastPlayerPosition;
}

Row<DPrizeTier> DChallenge::FindTier(const std::string& id, bool allowFallback) const {
  for (Row<DPrizeTier> tier : tiers)
    if (tier->id == id) return tier;
  // An empty list gives null even with allowFallback, since there is no first tier to return.
  return allowFallback && !tiers.empty() ? tiers[0] : nullptr;
}

// ---- the start of the run

void DChallenge::ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace>) const {
  // This method is const, so it can't call GetChallengeInfo and looks the state up through the
  // current game mode. Without a state, the settings stay as they are.
  const auto state = Progress().GetChallengeInfo(Progress().currentGameMode);
  if (!state) return engine::LogError("DGameMode::ShowCarSelectAndStartRace challengeInfo is null for:[" + id + "]");
  settings.CarFilter = CarFilters::Create(state.get());
  settings.AllowTypeFilteringOverride = !state->CarRestrictionCurrent().HasAnyRestrictions();
}

void DChallenge::ShowCarSelectWithoutRace(Row<DRace> race, CarSelected, const CarSelectOptions&) {
  LeaveOtherMission(this);
  GarageGridPopupSettings settings;
  settings.MissionContext = Progress().currentMission;
  settings.RaceContext = race;
  settings.OnCarSelected = To<&DChallenge::OnCarSelected>(this);
  ApplyCarRestrictions(settings, race);
  UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings);
}

void DChallenge::OnCarSelected(Row<DCar> car) {
  // The car must be selected before the race starts, because StartRace sends the id of the
  // player's car to the server.
  SelectCar(Garage().GetTypeOfCarFromGarage(car, LoanedCars::Include));
  if (const auto state = GetChallengeInfo()) state->Race()->StartRace();
}

void DChallenge::StartRace(delegateLoaded callback) {
  // Doesn't call the base version, unlike DChainEvent, so the callback has to be stored here.
  SetCaller(std::move(callback));
  if (const auto state = GetChallengeInfo()) state->RegisterRaceForCashCap();
  const Row<DRace> race = Progress().currentRace;
  constexpr int carCount = 1;  // ghosts don't count
  Data_Common::ServerCalls().raceStart_Daily()->Call(
      Value::List{race->id, GetPlayerCarGUID(race), race->LevelName(), carCount}, To<&DChallenge::OnRaceStartedReturned>(this));
}

// ---- ghosts of the best players

std::vector<Shared<DGhost>> DChallenge::GetOpponentGhosts() {
  const auto state = GetChallengeInfo();
  if (!state) {
    engine::LogError("DChallenge::GetOpponentGhosts:: challengeInfo is null could not set top players");
    return {};
  }
  std::vector<Shared<DGhost>> bestFirst;
  for (const auto& player : state->TopPlayers()) {
    // Players whose ghost is not loaded are left out, so the list can be shorter than TopPlayers.
    if (!player || !player->Ghost()) continue;
    // The score of an endless run is its distance in m. Replays that the server has assigned contain their own distance.
    if (player->Ghost()->distance <= 0) player->Ghost()->distance = float(player->Score());
    bestFirst.push_back(player->Ghost());
  }

  // A player with a lower rank also races against their own ghost, which replaces the weakest of the others.
  const bool isRankedLower = state->Rank() > int(state->TopPlayers().size());
  // With four top players and rank 7, the own ghost takes the place of the fourth, and the result
  // is own, third, second, first. At rank 4 nothing is replaced. If no other ghost is loaded, the
  // own one is left out as well, since back() needs an element.
  if (isRankedLower && state->YourLocalGhost && !bestFirst.empty()) {
    state->YourLocalGhost->SetPlayersAvatar();  // the avatar may have changed since the ghost was loaded
    bestFirst.back() = state->YourLocalGhost;
  }
  return {bestFirst.rbegin(), bestFirst.rend()};
}

engine::Routine DChallenge::AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) {
  const Shared<ChallengeInfo> state = GetChallengeInfo();
  if (!state) co_return;
  state->YourLocalGhost = nullptr;  // discards the ghost of the previous round, which had another road
  // Only starts the request. The loop below waits for its end, because the tasks are made from the
  // list of top players.
  state->GetTopPlayersGhosts();
  while (state->GetTopPlayersGhostsServerCallInProgress()) co_await engine::NextFrame();

  // The player may leave the race before a ghost is loaded.
  const auto isRaceActive = [raceLoader] { return raceLoader && raceLoader->RaceActive(); };
  for (const auto& player : state->TopPlayers()) {
    // Copies player, because the loop's reference no longer exists when the ghost arrives.
    auto setGhost = [player, isRaceActive](Shared<DGhost> ghost) {
      if (isRaceActive()) player->SetGhost(ghost);
    };
    ghostLoader->AddFromLeaderboard(player, {this, setGhost});
  }
  auto setOwnGhost = [state, isRaceActive](Shared<DGhost> ghost) {
    // The entry is read when the ghost arrives, not when the task is added. The ghost is shown
    // with the car of this entry, so without one it is dropped.
    const auto ownEntry = state->YourLeaderboardData();
    if (!ghost || !isRaceActive() || !ownEntry || ownEntry->CarDisplay().IsEmpty()) return;
    ghost->ShowAsPlayer(ownEntry->CarDisplay().Serialize());
    state->YourLocalGhost = ghost;
  };
  ghostLoader->AddFromDisk(state->LocalGhostID(), {this, setOwnGhost});
}

// ---- not called by the game yet

Row<DPrizeTier> DChallenge::GetCurrentTierRewards() {
  // Looks the tier up in the common sheet by the id in the player's state, not in this challenge's
  // own list as FindTier does.
  const auto state = GetChallengeInfo();
  return state ? Data_Gameplay::ChallengeTiers().Item(state->TierID()).Get() : nullptr;
}

Row<DPrize> DChallenge::GetRewardFromRank(int rank) {
  // The first prize that accepts the rank is taken, so the order of the sheet decides if several
  // do.
  for (Row<DPrize> prize : Data_Gameplay::ChallengeRewards())
    if (prize->IsFor(rank)) return prize;
  return nullptr;
}
