#include "game/race/modes/DChallenge.h"
#include "engine/window/Screen.h"
#include "game/data/cars/CarFilters.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/ChallengeRewards.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/replays/GhostLoader.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/DTracking.h"
#include "game/services/ServerAds.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Shared, engine::To, engine::Value;
using Goal = DMission::eGoalCondition;

Shared<ChallengeInfo> DChallenge::GetChallengeInfo() { return Progress().GetEventInfo<ChallengeInfo>(this); }

// ---- scoring and prizes

int64_t DChallenge::GetScoreForRace(Row<DRace> race) {
  if (race->IsModeEndlessTakedown()) return int64_t(std::floor(LevelGoalCheck::EndlessTakedownScore));
  if (race->IsModeEndlessDistance()) return GameEngine::lastPlayerPosition;
  if (race->IsModeTimeTrial()) return int64_t(std::floor(GameEngine::PlayerCar()->FinishedLaptime() * 1000));  // ms
  const Row<DStatsTracking> stat = DStatsTracking::GetStatFromRaceMode(race->raceMode);
  return stat ? int64_t(std::floor(GameEngine::StatsTracking().GetStat(stat))) : GameEngine::lastPlayerPosition;
}

std::optional<int> DChallenge::GetMetadataForRace(Row<DRace> race) {
  if (race->IsModeEndlessTakedown()) return LevelGoalCheck::NumTakedowns();
  if (race->IsModeEndlessDistance()) return LevelGoalCheck::NumCheckpointsHit();
  return {};
}

Row<DPrizeTier> DChallenge::FindTier(const std::string& id, bool allowFallback) const {
  for (Row<DPrizeTier> tier : tiers)
    if (tier->id == id) return tier;
  return allowFallback && !tiers.empty() ? tiers[0] : nullptr;
}

Row<DPrizeTier> DChallenge::GetCurrentTierRewards() {
  const auto state = GetChallengeInfo();
  return state ? Data_Gameplay::ChallengeTiers().Item(state->TierID()).Get() : nullptr;
}

Row<DPrize> DChallenge::GetRewardFromRank(int rank) {
  for (Row<DPrize> prize : Data_Gameplay::ChallengeRewards())
    if (prize->IsFor(rank)) return prize;
  return nullptr;
}

// ---- start of the run

void DChallenge::ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace>) const {
  const auto state = Progress().GetChallengeInfo(Progress().currentGameMode);
  if (!state) return engine::LogError("DChallenge::ApplyCarRestrictions challengeInfo is null for:[" + id + "]");
  settings.CarFilter = CarFilters::Create(state.get());
  settings.AllowTypeFilteringOverride = !state->CarRestrictionCurrent().HasAnyRestrictions();
}

void DChallenge::ShowCarSelectWithoutRace(Row<DRace> race, CarSelected, const CarSelectOptions&) {
  LeaveOtherMission(this);
  GarageGridPopupSettings settings;
  settings.MissionContext = Progress().currentMission;
  settings.RaceContext = race;
  ApplyCarRestrictions(settings, race);
  settings.OnCarSelected = To<&DChallenge::OnCarSelected>(this);
  UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings);
}

void DChallenge::OnCarSelected(Row<DCar> car) {
  SelectCar(Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include));
  if (const auto state = GetChallengeInfo()) state->Race()->StartRace();
}

void DChallenge::StartRace(delegateLoaded callback) {
  raceStartCallback = std::move(callback);
  if (const auto state = GetChallengeInfo()) state->RegisterRaceForCashCap();
  const Row<DRace> race = Progress().currentRace;
  constexpr int carCount = 1;  // ghosts don't count
  Data_Common::ServerCalls().raceStart_Daily()->Call(
      Value::List{race->id, GetPlayerCarGUID(race), race->LevelName(), carCount}, To<&DGameMode::OnRaceStartedReturned>(this));
}

// ---- ghosts of the best players

std::vector<Shared<DGhost>> DChallenge::GetOpponentGhosts() {
  const auto state = GetChallengeInfo();
  if (!state) {
    engine::LogError("DChallenge::GetOpponentGhosts:: challengeInfo is null could not set top players");
    return {};
  }
  std::vector<Shared<DGhost>> ghosts;
  for (const auto& player : state->TopPlayers()) {
    if (!player || !player->Ghost()) continue;
    // The score of an endless run is its distance in m. Replays that the server has assigned contain their own distance.
    if (player->Ghost()->distance <= 0) player->Ghost()->distance = float(player->Score());
    ghosts.push_back(player->Ghost());
  }

  // A player who isn't among the best also races against their own ghost, which replaces the weakest of the others.
  constexpr int bestPlayers = 4;
  if (state->YourLocalGhost && state->Rank() > bestPlayers && !ghosts.empty()) {
    state->YourLocalGhost->SetPlayersAvatar();
    ghosts.back() = state->YourLocalGhost;
  }
  std::ranges::reverse(ghosts);
  return ghosts;
}

engine::Routine DChallenge::AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) {
  const Shared<ChallengeInfo> state = GetChallengeInfo();
  if (!state) co_return;
  state->YourLocalGhost = nullptr;  // discards the ghost of the previous round, which had another road
  state->GetTopPlayersGhosts();
  while (state->GetTopPlayersGhostsServerCallInProgress()) co_await engine::NextFrame();
  for (const auto& player : state->TopPlayers()) {
    auto setGhost = [player, raceLoader](Shared<DGhost> ghost) {
      if (raceLoader && raceLoader->RaceActive()) player->SetGhost(ghost);  // the player may have left the race meanwhile
    };
    ghostLoader->AddFromLeaderboard(player, {this, setGhost});
  }
  auto setOwnGhost = [state, raceLoader](Shared<DGhost> ghost) {
    const auto ownEntry = state->YourLeaderboardData();
    if (!raceLoader || !raceLoader->RaceActive() || !ghost || !ownEntry || ownEntry->CarDisplay().IsEmpty()) return;
    ghost->ShowAsPlayer(ownEntry->CarDisplay().Serialize());
    state->YourLocalGhost = ghost;
  };
  ghostLoader->AddFromDisk(state->LocalGhostID(), {this, setOwnGhost});
}

// ---- end of the run

std::string DChallenge::StatisticsName(Row<DRace> race) const {
  const std::string name = DGameMode::StatisticsName(race);
  if (race->IsModeEndlessTakedown()) return name + "_Takedown";
  return name + (race->IsModeEndlessDistance() ? "_Distance" : "_Unknown");
}

engine::Routine DChallenge::SetRaceFinishedAsync(bool /*didWin*/, bool /*firstTimeComplete*/, delegateLoaded callback) {
  raceStartCallback = std::move(callback);  // despite its name, AnswerCaller also calls it at the end of a race
  const Row<DRace> race = Progress().currentRace;
  const Shared<ChallengeInfo> state = GetChallengeInfo();
  const int64_t score = GetScoreForRace(race);
  Results results;
  BuildRaceResultsCoreData(results, race, /*didWin=*/true);  // each completed run counts, whatever its score
  co_await engine::NextFrame();                              // spreads the work over two frames

  results["score"] = score;
  if (state && state->CanEarnCashCurrentRace()) results["raceCash"] = state->CashCapAwardedThisRace();
  const std::optional<int> metadata = GetMetadataForRace(race);
  if (!metaDataKey.empty() && metadata) {
    results["raceMeta"].Set(metaDataKey, *metadata);
    if (race->IsModeEndlessTakedown()) results["takedowns"] = *metadata;
  }
  RaceSettlement::SendResult(Data_Common::ServerCalls().raceEnd_Daily(), results, To<&DGameMode::OnRaceEndReturned>(this));
}

void DChallenge::OnRaceCompletedReturned(Row<DServerCall> item, int error) {
  // After some errors a popup offers what is missing, and repeats the call.
  if (!Storage::User().InventoryData().ParseInventoryItemsChanged(item, error)) return;
  if (error != ErrorCode::NO_ERROR) {
    ValidateServerWinConditions(item, error);  // called even after a lost race, since each run of a challenge counts
    return DGameMode::OnRaceCompletedReturned(item, error);
  }
  const Row<DRace> race = Progress().currentRace;
  CountRaceInStatistics(race);
  ParseChallengeReply(item, error);
  CountForMissions(race);
  CheckForCaseRewards(item, error);
  UserTutorialData& tutorials = Storage::User().TutorialData();
  if (race->IsModeDistance() && tutorials.GetTutorialProgress(Tutorial::DailyDistance) == DailyDistanceStep::DriveRace)
    tutorials.SetTutorialComplete(Tutorial::DailyDistance);
}

void DChallenge::ParseChallengeReply(Row<DServerCall> item, int error) {
  const Value& reply = item->GetData();
  if (reply["gracePeriodSubmission"].AsLong() == 1) {
    Analytics::Utilities::GRACE_PERIOD = "TRUE";
    Data_Common::Tracking().Event_Race_Grace()->LogEvent();
  }
  if (const auto state = GetChallengeInfo()) {
    SaveReplay(item, *state);  // first: it needs the previous best score, and the race's id, which ParseRaceEndData clears
    const Value& challengeData = reply["challenge"];
    if (challengeData.Has("myBest")) {
      state->UpdateYourPlayerLeaderboardData(challengeData["myBest"]);
      state->ParseCashCap(challengeData);
    }
    if (reply.Has("leaderboard")) state->ParseLeaders(reply["leaderboard"]);
  }
  if (reply.Has("adServe")) ServerAds::Initialize(reply["adServe"]);
  ParseRaceEndData(item, error);
}

void DChallenge::CountForMissions(Row<DRace> race) {
  MissionProgressData missionProgress = MissionProgressData::FromRace(race);
  missionProgress.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  missionProgress.DidWinRace = !LevelGoalCheck::DidQuitRace();
  UpdateMissionProgress(missionProgress);
  const Shared<MissionData> mission = Progress().currentMission;
  if (mission && mission->Mission()->IsTutorialMission() && mission->IsComplete()) FTUETracker::UpdateFTUERaceComplete(race);
}

// Uploads the replay if the server requests it, else saves it on the device if the run was the player's best.
void DChallenge::SaveReplay(Row<DServerCall> item, ChallengeInfo& state) {
  const bool isRequested = item->GetData()["keepGhostData"].AsLong();
  if (isRequested) {
    if (!GameEngine::HasUsedCheats) StorePlayerReplay(Progress().currentRaceServerID);
  } else if (GetScoreForRace(Progress().currentRace) > state.Score()) {
    StorePlayerReplay(state.LocalGhostID(), {.storeLocally = true});
  }
}

static void CountTakedowns(MissionProgressData missionProgress) {
  UserMissionsData& missions = Storage::User().MissionsData();
  missionProgress.TakedownScores = LevelGoalCheck::EndlessTakedownScores;
  missions.IncrementMissionProgress(Goal::TakedownConditional, missionProgress);
  if (!missionProgress.TakedownScores) return;
  const TakedownScores& scores = *missionProgress.TakedownScores;
  missions.IncrementMissionProgress(Goal::TakedownPoints, scores.TotalPoints(), missionProgress);
  missions.IncrementMissionProgress(Goal::FuryModeTakedowns, scores.TotalFuryTakedownCount(), missionProgress);
  missions.IncrementMissionProgress(Goal::TakedownCombo, scores.TotalStreaks(), missionProgress);
  missions.IncrementMissionProgress(Goal::FuryModeActivate, scores.TotalFuryModeAcivationCount(), missionProgress);
}

void DChallenge::UpdateMissionProgress(const MissionProgressData& progressData) {
  const Row<DRace> race = progressData.Race;
  if (!race) return;
  if (race->IsModeEndlessDistance())
    Storage::User().MissionsData().IncrementMissionProgress(Goal::Checkpoints, LevelGoalCheck::NumCheckpointsHit(), progressData);
  if (race->IsModeEndlessTakedown()) CountTakedowns(progressData);
}
