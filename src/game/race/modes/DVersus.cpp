#include "game/race/modes/DVersus.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/meta/events/OpponentData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DMission.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Shared, engine::To, engine::Value;

void DVersus::Init() {
  DGameMode::Init();
  for (Row<DVersusLeague> league : leagues)
    for (Row<DRace> race : league->races) race->gameMode = this;
}

Shared<VersusInfo> DVersus::GetInfo() { return Progress().GetEventInfo<VersusInfo>(this); }

// ---- leagues

Row<DVersusLeague> DVersus::CurrentLeague() {
  const auto state = GetInfo();
  return state ? state->CurrentLeague() : nullptr;
}

Row<DVersusLeague> DVersus::GetLeague(const std::string& id, bool allowFallback) const {
  for (Row<DVersusLeague> league : leagues)
    if (league->id == id) return league;
  return allowFallback && !leagues.empty() ? leagues[0] : nullptr;
}

Row<DVersusLeague> DVersus::GetLeagueByScore(int score) const {
  Row<DVersusLeague> highestLeague;
  for (Row<DVersusLeague> league : leagues)
    if (league->pointsToReach <= score) highestLeague = league;
  return highestLeague;
}

int DVersus::GetLeagueIndex(Row<DVersusLeague> league) const {
  const auto found = std::ranges::find(leagues, league);
  return found == leagues.end() ? 0 : int(found - leagues.begin());
}

// ---- start of the race

void DVersus::SetAsCurrent(Row<DRace> race) {
  DGameMode::SetAsCurrent(race);
  const auto state = GetInfo();
  if (!state || !state->Race()) return;
  state->Race()->gameMode = this;  // the race that the server has drawn replaces the chosen one
  Progress().currentRace = state->Race();
}

std::vector<Shared<DGhost>> DVersus::GetOpponentGhosts() {
  std::vector<Shared<DGhost>> ghosts(numberOfOpponents);
  for (size_t i = 0; i < ghosts.size() && i < opponents.size(); ++i)
    if (opponents[i]) ghosts[i] = opponents[i]->Ghost();
  return ghosts;
}

// A race that is driven again without a new search for opponents has the server's id of the previous race.
static void EnsureRaceId() {
  UserProgressData& progress = Progress();
  if (!progress.currentRaceServerID.empty()) return;
  engine::LogWarning("DVersus::StartRace::currentRaceServerID is null or empty attempting fallback with PreviousRaceServerID");
  progress.currentRaceServerID = progress.previousRaceServerID;
  if (progress.currentRaceServerID.empty())
    engine::LogError("DVersus::StartRace::currentRaceServerID and previousRaceServerID is null or empty - Error 840");
}

// Returns the ids of the recorded drives.
static Value::List GetOpponentReplayIDs(const std::vector<Shared<DGhost>>& ghosts) {
  Value::List ids;
  for (const auto& ghost : ghosts)
    if (ghost && !ghost->serverReplayID.empty()) ids.push_back(ghost->serverReplayID);
  return ids;
}

// Returns the slot of the generated opponent that takes part, counted from 1. The server has set a score for each slot, and the
// first opponent with the score of its slot takes part. Returns 0 if no score matches.
static int PointsIndex(const DVersus& mode, const VersusInfo& state) {
  for (size_t i = 0; i < mode.opponents.size(); ++i)
    if (mode.opponents[i] && mode.opponents[i]->Score() == state.AIOpponentPoints(int(i))) return int(i) + 1;
  return 0;
}

void DVersus::StartRace(delegateLoaded callback) {
  SetCaller(std::move(callback));
  EnsureRaceId();
  const Row<DRace> race = Progress().currentRace;
  race->requiredPlacement = PositionsThatGivesCase();
  const std::string car = GetPlayerCarGUID(/*race=*/nullptr);  // the selected car, since versus races never lend one
  Value::Map values{{"raceID", Progress().currentRaceServerID}, {"carID", car}, {"raceLevel", race->LevelName()}};
  const auto state = GetInfo();
  if (state && state->UsingAIOpponents()) {
    values["opponents"] = nullptr;  // the server knows the opponents that it has generated
    values["pointsIndex"] = PointsIndex(*this, *state);
  } else {
    values["opponents"] = GetOpponentReplayIDs(GetOpponentGhosts());
  }
  Data_Common::ServerCalls().raceStart_Versus()->Call(values, To<&DVersus::OnRaceStartedReturned>(this));
}

// ---- end of the race

// Returns true if the player's position brings points. didWin: the answer if there is no player's car.
static bool HasScored(Row<DVersusLeague> league, bool didWin) {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->DidPlayerCrashAndLose()) return false;
  const auto car = GameEngine::PlayerCar();
  if (!car) {
    engine::LogError("DVersus::BuildRaceResultsCoreData playerCar is null");
    return didWin;
  }
  const int index = car->FinishPosition;  // from 0; -1: the player has given up
  if (index < 0) return false;
  if (!league) {
    engine::LogError("DVersus::BuildRaceResultsCoreData versusInfo is null. Did Win if has a position");
    return true;
  }
  const std::vector<int>& points = league->pointsPerPosition;
  return index < int(points.size()) && points[index] > 0;
}

void DVersus::BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin) {
  DGameMode::BuildRaceResultsCoreData(outResults, race, HasScored(CurrentLeague(), didWin));
}

void DVersus::OnRaceCompletedReturned(Row<DServerCall> call, int error) {
  if (const auto state = GetInfo()) {
    state->ResetScoreChange();  // clears the change by the previous race
    const bool hasScore = error == ErrorCode::SUCCESS && call->GetData()["versus"].Has("score");
    if (hasScore) state->UpdateRaceEndVersusData(call->GetData()["versus"]);
  }
  DGameMode::OnRaceCompletedReturned(call, error);
}

void DVersus::UpdateMissionProgress(const MissionProgressData& progressData) {
  DGameMode::UpdateMissionProgress(progressData);
  const auto state = GetInfo();
  if (state && state->ScoreChange() >= 1)
    Missions().IncrementMissionProgress(DMission::eGoalCondition::VersusPoints, float(state->ScoreChange()), progressData);
}

void DVersus::ClearCurrentRaceData(Row<DRace> race) {
  opponents.clear();
  DGameMode::ClearCurrentRaceData(race);
}

// ---- cases

int DVersus::PositionsThatGivesCase() {
  if (const Row<DVersusLeague> league = CurrentLeague()) return league->FinishPositionsTheGiveCases;
  engine::LogWarning(GetInfo() ? "DVersus::PositionsThatGivesCase VersusInfo.CurrentLeague is null. Returning Default Value of 1"
                               : "DVersus::PositionsThatGivesCase VersusInfo is null. Returning Default Value of 1");
  return 1;
}

bool DVersus::WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int racePosition) {
  return racePosition != -1 && !Cases().AreAllCaseSlotsFull() && PositionsThatGivesCase() >= racePosition;
}

// Returns the case for the tutorial's current race, and advances the tutorial. Returns null outside of it.
static Row<DCase> TakeTutorialCase() {
  auto& cases = Data_Common::SlotCases();
  const std::pair<Tutorial, Row<DCase>> casesOfRaces[] = {
      {Tutorial::VersusRace1, cases.Tutorial_Versus_Step1()},
      {Tutorial::VersusRace2, cases.Tutorial_Versus_Step2()},
  };
  for (const auto& [tutorial, reward] : casesOfRaces) {
    if (Tutorials().GetTutorialProgress(tutorial) != VersusStep::DriveRace) continue;
    Tutorials().SetTutorialProgress(tutorial, VersusStep::OpenCase);
    return reward;
  }
  return nullptr;
}

RewardCase DVersus::GetRewardCaseData(Row<DRace>, bool /*firstWin*/, int racePosition) {
  if (const Row<DCase> tutorialCase = TakeTutorialCase()) return {.specificCase = tutorialCase};
  RewardCase won;
  if (const Row<DVersusLeague> league = CurrentLeague())
    league->TryGetCaseForRacePosition(racePosition, won.type, won.specificCase);
  return won;
}

void DVersus::SetPendingCase(eCaseType caseType) {
  const Row<DVersusLeague> league = CurrentLeague();
  if (!league) return DGameMode::SetPendingCase(caseType);
  Cases().SetCaseAsPending(caseType, league->id, To<&DVersus::AnswerCaller>(this));
}

void DVersus::SetPendingCase(Row<DCase> dCase) {
  const Row<DVersusLeague> league = CurrentLeague();
  if (!league) return DGameMode::SetPendingCase(dCase);
  Cases().SetCaseAsPending(dCase, league->id, To<&DVersus::AnswerCaller>(this));
}

// ---- not called by the game yet

Row<DCase> DVersus::GetRewardCase(int index) {
  const Row<DVersusLeague> league = CurrentLeague();
  return league ? league->GetRewardCase(index) : nullptr;
}
