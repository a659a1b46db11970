#include "game/race/modes/DVersus.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/meta/events/OpponentData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DMission.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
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
Row<DVersusLeague> DVersus::GetLeague(const std::string& name, bool allowFallback) const {
  for (Row<DVersusLeague> league : leagues)
    if (league->id == name) return league;
  return allowFallback && !leagues.empty() ? leagues[0] : nullptr;
}
int DVersus::GetLeagueIndex(Row<DVersusLeague> league) const {
  const auto found = std::ranges::find(leagues, league);
  return found == leagues.end() ? 0 : int(found - leagues.begin());
}
Row<DVersusLeague> DVersus::GetLeagueByScore(int score) const {
  Row<DVersusLeague> highestLeague;
  for (Row<DVersusLeague> league : leagues)
    if (league->pointsToReach <= score) highestLeague = league;
  return highestLeague;
}

int DVersus::PositionsThatGivesCase() {
  if (const Row<DVersusLeague> league = CurrentLeague()) return league->FinishPositionsTheGiveCases;
  const std::string missingName = GetInfo() ? "VersusInfo.CurrentLeague" : "VersusInfo";
  engine::LogWarning("DVersus::PositionsThatGivesCase " + missingName + " is null. Returning Default Value of 1");
  return 1;
}
Row<DCase> DVersus::GetRewardCase(int index) {
  const Row<DVersusLeague> league = CurrentLeague();
  return league ? league->GetRewardCase(index) : nullptr;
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

// Returns the number of the generated opponent that takes part: the first slot, counted from 1, whose opponent has the score that
// the server has set for this slot. Returns 0 if there is none.
int DVersus::PointsIndex(VersusInfo& state) const {
  for (size_t i = 0; i < opponents.size(); ++i)
    if (opponents[i] && opponents[i]->Score() == state.AIOpponentPoints(int(i))) return int(i) + 1;
  return 0;
}

// A race that is driven again without a new search for opponents has the server's id of the previous race.
static void EnsureRaceId(UserProgressData& progress) {
  if (!progress.currentRaceServerID.empty()) return;
  engine::LogWarning("DVersus::StartRace::currentRaceServerID is null or empty attempting fallback with PreviousRaceServerID");
  progress.currentRaceServerID = progress.previousRaceServerID;
  if (progress.currentRaceServerID.empty())
    engine::LogError("DVersus::StartRace::currentRaceServerID and previousRaceServerID is null or empty - Error 840");
}

void DVersus::StartRace(delegateLoaded callback) {
  UserProgressData& progress = Progress();
  const Row<DRace> race = progress.currentRace;
  race->requiredPlacement = PositionsThatGivesCase();
  EnsureRaceId(progress);
  raceStartCallback = std::move(callback);
  const std::string car = GetPlayerCarGUID(/*race=*/nullptr);  // the selected car, since versus races never lend one
  Value::Map values{{"raceID", progress.currentRaceServerID}, {"carID", car}, {"raceLevel", race->LevelName()}};
  const auto state = GetInfo();
  if (state && state->UsingAIOpponents()) {
    values["opponents"] = nullptr;  // the server knows the opponents that it has generated
    values["pointsIndex"] = PointsIndex(*state);
  } else {
    Value::List ids;
    for (const std::string& id : GetOpponentReplayIDs(GetOpponentGhosts())) ids.push_back(id);
    values["opponents"] = ids;
  }
  Data_Common::ServerCalls().raceStart_Versus()->Call(values, To<&DGameMode::OnRaceStartedReturned>(this));
}

// ---- end of the race

// Returns true if the player's position brings points. The race then counts as won for the server, even if it wins no case.
bool DVersus::HasScored(bool didWin) {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->DidPlayerCrashAndLose()) return false;
  const auto car = GameEngine::PlayerCar();
  if (!car) {
    engine::LogError("DVersus::HasScored: there is no player's car");
    return didWin;
  }
  const int index = car->FinishPosition;  // from 0; -1: the player has given up
  if (index < 0) return false;
  const Row<DVersusLeague> league = CurrentLeague();
  if (!league) {
    engine::LogError("DVersus::HasScored: there is no league, so each car that finishes counts as a winner");
    return true;
  }
  const std::vector<int>& points = league->pointsPerPosition;
  return index < int(points.size()) && points[index] > 0;
}

void DVersus::BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin) {
  DGameMode::BuildRaceResultsCoreData(outResults, race, HasScored(didWin));
}

void DVersus::OnRaceCompletedReturned(Row<DServerCall> item, int error) {
  const auto state = GetInfo();
  if (state) state->ResetScoreChange();  // clears the change by the previous race
  if (error == ErrorCode::SUCCESS) {
    const Value& versusData = item->GetData()["versus"];
    if (state && versusData.Has("score")) state->UpdateRaceEndVersusData(versusData);
  }
  DGameMode::OnRaceCompletedReturned(item, error);
}

void DVersus::UpdateMissionProgress(const MissionProgressData& progressData) {
  DGameMode::UpdateMissionProgress(progressData);
  if (const auto state = GetInfo(); state && state->ScoreChange() >= 1)
    Storage::User().MissionsData().IncrementMissionProgress(
        DMission::eGoalCondition::VersusPoints, float(state->ScoreChange()), progressData);
}

// ---- cases

// racePosition: from 1; -1 if the player has given up
bool DVersus::WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int racePosition) {
  return racePosition != -1 && !Storage::User().CaseData().AreAllCaseSlotsFull() && PositionsThatGivesCase() >= racePosition;
}

// Returns the case for the tutorial's current race, and advances the tutorial. Returns null outside of it.
static Row<DCase> TakeTutorialCase() {
  UserTutorialData& tutorials = Storage::User().TutorialData();
  auto& cases = Data_Common::SlotCases();
  for (auto [tutorial, reward] :
      {std::pair{Tutorial::VersusRace1, cases.Tutorial_Versus_Step1()}, {Tutorial::VersusRace2, cases.Tutorial_Versus_Step2()}}) {
    if (tutorials.GetTutorialProgress(tutorial) != VersusStep::DriveRace) continue;
    tutorials.SetTutorialProgress(tutorial, VersusStep::OpenCase);
    return reward;
  }
  return nullptr;
}

void DVersus::GetRewardCaseData(Row<DRace>, bool /*firstWin*/, int racePosition, eCaseType& caseType, Row<DCase>& specificCase) {
  caseType = eCaseType::None;
  specificCase = TakeTutorialCase();
  if (specificCase) return;
  if (const Row<DVersusLeague> league = CurrentLeague()) league->TryGetCaseForRacePosition(racePosition, caseType, specificCase);
}

// Requests the won case from the server, with the player's league, whose bonus improves the case.
void DVersus::SetPendingCase(eCaseType caseType) {
  const Row<DVersusLeague> league = CurrentLeague();
  if (!league) return DGameMode::SetPendingCase(caseType);
  Storage::User().CaseData().SetCaseAsPending(caseType, league->id, To<&DVersus::AnswerCaller>(this));
}
void DVersus::SetPendingCase(Row<DCase> dCase) {
  const Row<DVersusLeague> league = CurrentLeague();
  if (!league) return DGameMode::SetPendingCase(dCase);
  Storage::User().CaseData().SetCaseAsPending(dCase, league->id, To<&DVersus::AnswerCaller>(this));
}
