#include "game/meta/events/SpecialEventInfo.h"
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/store/DCase.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Value;

bool SpecialEventInfo::IsInProgress() const {
  return StartTime() > 0 && StartTime() < UnbiasedTime::Now() && !HasEnded() && !isCompleted && !isExpired;
}

// The callbacks of server calls hold this shared pointer, since the event may be removed before the server answers.
engine::Shared<SpecialEventInfo> SpecialEventInfo::Self() const { return Progress().GetSpecialEventInfo(GameMode()); }

void SpecialEventInfo::ParseServerData(const Value& eventData) {
  LiveEventInfo::ParseServerData(eventData);
  if (!eventData.Count()) {  // the event is over
    eventCarGUID.clear();
    roundIndex = raceIndex = 0;
    return;
  }
  ReadIfPresent(eventData, "instanceID", instanceID);
  if (eventData.Has("roundLength")) roundDuration = eventData["roundLength"].AsLong() * engine::Clock::TicksPerSecond;
  isCompleted = eventData.Has("complete");
  isExpired = eventData.Has("expired");
  SetStartEndTimes(TicksOf(eventData, "startDate"), TicksOf(eventData, "endDate"));

  // How the home screen shows the event
  CarouselPriority = eventData.Has("carousel");
  if (eventData.Has("raceImages")) images.ParseAndRetrieveRaces(eventData["raceImages"]);

  const UserGarageData& garage = Storage::User().GarageData();
  eventCarGUID = eventData["carID"].ToText();
  const bool hasCar = garage.GetCar(eventCarGUID) || garage.GetSpecialCar(eventCarGUID);
  if (!hasCar) eventCarGUID.clear();  // the player has lost it at the event's end
  if (eventData.Has("progress")) {
    Progress().ParseLadderRoundProgress(eventData, ID());
    for (size_t i = 0; i < racesDone.size(); ++i) racesDone[i] = SpecialEvent()->rounds[i]->GetProgress();
    FindCurrentRace();
  }
  if (eventData.Has("pendingPrize")) {
    claimableCase = DCase::GetCase(eventData["pendingPrize"].AsText());
    claimableCaseRound = GetLastCompletedRound();
  }
}

// ---- the lent car

engine::Shared<UserCarData> SpecialEventInfo::Car() const {
  return eventCarGUID.empty() ? nullptr : Storage::User().GarageData().GetSpecialCar(eventCarGUID);
}

void SpecialEventInfo::SetupSpecialEventCar(delegateLoaded callback) {
  if (!eventCarGUID.empty()) return callback(nullptr, ErrorCode::SPECIAL_EVENT_CAR_ALREADY_UNLOCKED);
  const engine::Shared<SpecialEventInfo> self = Self();
  Storage::User().GarageData().UnlockSpecialEventCar(self, engine::To(this, [self, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      if (item->GetData()["event"].IsMap()) self->ParseServerData(item->GetData()["event"]);
      if (item->ContainsKey("carID")) self->eventCarGUID = item->GetItem("carID").ToText();
    }
    callback(item, error);
  }));
}

// ---- rounds and races

// Sets roundIndex and raceIndex to the next race that the player can drive. This race is in the last round with a completed race.
// If all races of that round are completed, it is in the next round.
void SpecialEventInfo::FindCurrentRace() {
  roundIndex = 0;
  for (int i = 0; i < int(racesDone.size()); ++i)
    if (racesDone[i] > 0) roundIndex = i;
  const bool hasNextRound = roundIndex + 1 < int(racesDone.size());
  if (hasNextRound && IsRoundComplete(roundIndex)) ++roundIndex;
  raceIndex = racesDone.empty() ? 0 : racesDone[roundIndex];
}

Row<DLadderRound> SpecialEventInfo::CurrentRound() const {
  const auto& rounds = SpecialEvent()->rounds;
  return CurrentRoundIndex() < int(rounds.size()) ? rounds[CurrentRoundIndex()] : nullptr;
}
int SpecialEventInfo::CurrentRaceIndex() const {
  return CurrentRound() ? engine::Clamp(raceIndex, 0, int(CurrentRound()->races.size())) : 0;
}
Row<DRace> SpecialEventInfo::CurrentRace() const {
  const Row<DLadderRound> round = CurrentRound();
  if (!round || CurrentRaceIndex() >= int(round->races.size())) return nullptr;
  return round->races[CurrentRaceIndex()];
}
int SpecialEventInfo::GetRacesTotal() const {
  int total = 0;
  for (Row<DLadderRound> round : SpecialEvent()->rounds) total += int(round->races.size());
  return total;
}
int SpecialEventInfo::GetProgress(Row<DLadderRound> ladderRound) const {
  const int index = SpecialEvent()->GetRoundIndex(ladderRound);
  const bool exists = index >= 0 && index < int(racesDone.size());
  return exists ? racesDone[index] : 0;
}
bool SpecialEventInfo::IsRoundComplete(int index) const {
  const auto& rounds = SpecialEvent()->rounds;
  const bool exists = index >= 0 && index < int(rounds.size());
  return !exists || IsRoundComplete(rounds[index]);
}
Row<DLadderRound> SpecialEventInfo::GetLastCompletedRound() const {
  Row<DLadderRound> last;
  for (Row<DLadderRound> round : SpecialEvent()->rounds)
    if (IsRoundComplete(round)) last = round;
  return last;
}
int64_t SpecialEventInfo::GetTimeRoundIsActive(Row<DLadderRound> ladderRound) const {
  return StartTime() + roundDuration * ladderRound->RoundIndex();
}
bool SpecialEventInfo::IsRoundAvailable(Row<DLadderRound> ladderRound) const {
  return GetTimeRoundIsActive(ladderRound) < UnbiasedTime::Now();
}

// ---- cases

void SpecialEventInfo::ClaimCase() {
  if (!claimableCase) return;
  Cases().SetCaseAsPending(claimableCase, engine::Then([self = Self()](Row<DServerCall> item, int error) {
    if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
    self->claimedCase = std::exchange(self->claimableCase, nullptr);
    self->claimableCaseRound = nullptr;
    Cases().GoToCaseRevealScreenForPendingCases(UIScreenType::Home,
        {.recordScreenHistory = false, .customHistoryTag = HomeHistoryTag{MainNavModules::Events, self->GameMode()}});
  }));
}

// ---- the event's end

void SpecialEventInfo::CheckEndEventConditions() {
  if (hasAcknowledged || eventCarGUID.empty() || !(isCompleted || isExpired || HasEnded())) return;
  UI::Spinner::Show();
  Data_Common::ServerCalls().raceSpecialEventAcknowledge()->Call(
      Value::List{instanceID}, engine::Then([self = Self()](Row<DServerCall> item, int error) {
        UI::Spinner::Hide();
        if (error == ErrorCode::SUCCESS) self->OnEventAcknowledged(item, error);  // otherwise, the next check tries again
      }));
}

void SpecialEventInfo::OnEventAcknowledged(Row<DServerCall> item, int error) {
  hasAcknowledged = true;
  hasConsolationCase = item->ContainsKey("pendingCases");
  if (hasConsolationCase) Cases().ParseCasesData(item, error);
  if (item->ContainsKey("offersAvailable")) Storage::User().StoreData().ParseOffersAvailable(item, error);
  if (item->GetData()["won"].AsLong() == 1) Win();
  else Lose();
}

void SpecialEventInfo::Win() {
  const int previousLevelPoints = Storage::User().LevelPoints();  // level points before the new car adds its points
  Storage::User().GarageData().MigrateSpecialCarToGarage(eventCarGUID);
  UserProgressData& progress = Progress();
  SpecialEvent()->ClearCurrentRaceData(progress.currentRace);
  progress.currentGameMode = nullptr;
  progress.currentLadderRound = nullptr;
  progress.currentMission = nullptr;
  const engine::Shared<SpecialEventInfo> self = Self();
  const SeriesResult result{.series = self, .isWon = true, .previousLevelPoints = previousLevelPoints};
  UIPopupManager::Open(UIPopupType::SpecialEvent_Complete, result, engine::Then([self](auto) { self->Remove(); }));
}

void SpecialEventInfo::Lose() {
  const engine::Shared<SpecialEventInfo> self = Self();
  UIPopupManager::Open(UIPopupType::SpecialEvent_Complete, SeriesResult{.series = self}, engine::Then([self](auto) {
    Storage::User().GarageData().RemoveFailedSpecialCar(self->eventCarGUID);
    Cases().GoToCaseRevealScreenForPendingCases();  // opens the consolation case, if there is one
    self->Remove();
  }));
}

void SpecialEventInfo::Remove() {
  Progress().RemoveEventInfo(Self());
  onEventRemoved();
}
