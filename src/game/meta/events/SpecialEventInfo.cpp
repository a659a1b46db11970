/*
 * Keeps the player's run of a special event in step with the server, from borrowing the car to
 * winning or returning it. ParseServerData fills the state, and racesDone from there decides which
 * rounds are complete and which race comes next. At the end, CheckEndEventConditions asks the
 * server for the outcome, OnEventAcknowledged passes it to Win or Lose, and both finish in Remove
 * through the popup's callback. The callbacks hold the object through shared_from_this, so it must
 * be owned by a shared pointer before these methods run.
 */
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

// A start time of 0 is ruled out separately, since 0 lies before Now() and would otherwise count
// as started.
bool SpecialEventInfo::IsInProgress() const {
  return StartTime() > 0 && StartTime() < UnbiasedTime::Now() && !HasEnded() && !isCompleted && !isExpired;
}

// Looks among the owned cars too, because a won car moves there. Car() searches only the special
// cars, and so returns null after a victory.
static bool IsInGarage(const std::string& carGUID) { return Garage().GetCar(carGUID) || Garage().GetSpecialCar(carGUID); }

// Can be called repeatedly. Empty data resets only the car and the races done; the times, flags
// and claimable case keep their last values.
void SpecialEventInfo::ParseServerData(const Value& eventData) {
  LiveEventInfo::ParseServerData(eventData);
  if (!eventData.Count()) {  // the event is over
    eventCarGUID.clear();
    std::ranges::fill(racesDone, 0);
    return;
  }
  ReadIfPresent(eventData, "instanceID", instanceID);
  // The presence of the key counts, not its value. Both flags are set anew by each non-empty
  // answer, so a missing key turns them back to false.
  isCompleted = eventData.Has("complete");
  isExpired = eventData.Has("expired");
  SetStartEndTimes(TicksOf(eventData, "startDate"), TicksOf(eventData, "endDate"));  // depends on isCompleted and isExpired
  if (eventData.Has("roundLength")) roundDuration = eventData["roundLength"].AsLong() * engine::Clock::TicksPerSecond;
  if (eventData.Has("carousel")) CarouselPriority = true;
  if (eventData.Has("raceImages")) images.ParseAndRetrieveRaces(eventData["raceImages"]);

  // An unknown car must not stay here: HasEnteredEvent only tests this string, and
  // CheckEndEventConditions would go on to settle an event whose car is gone.
  eventCarGUID = eventData["carID"].ToText();
  if (!IsInGarage(eventCarGUID)) eventCarGUID.clear();  // the car was taken back at the event's end

  if (eventData.Has("progress")) {
    Progress().ParseLadderRoundProgress(eventData, ID());
    // The constructor gave racesDone one entry per round, so the same index fits both lists.
    for (size_t i = 0; i < racesDone.size(); ++i) racesDone[i] = SpecialEvent()->rounds[i]->GetProgress();
  }
  if (eventData.Has("pendingPrize")) {
    claimableCase = DCase::GetCase(eventData["pendingPrize"].AsText());
    // Must follow the progress step above, because GetLastCompletedRound judges the rounds by
    // racesDone.
    claimableCaseRound = GetLastCompletedRound();
  }
}

// ---- the lent car

engine::Shared<UserCarData> SpecialEventInfo::Car() const {
  return eventCarGUID.empty() ? nullptr : Garage().GetSpecialCar(eventCarGUID);
}

void SpecialEventInfo::SetupSpecialEventCar(delegateLoaded callback) {
  // A second loan is refused without asking the server; the callback then gets a null item, so it
  // has to check the error first.
  if (!eventCarGUID.empty()) return callback(nullptr, ErrorCode::SPECIAL_EVENT_CAR_ALREADY_UNLOCKED);
  // Holding self keeps this object alive until the answer arrives, even if the profile drops it
  // meanwhile.
  const auto onAnswer = [self = shared_from_this(), callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      if (item->GetData()["event"].IsMap()) self->ParseServerData(item->GetData()["event"]);
      // Comes after ParseServerData, which overwrites or clears the GUID; in the other order, the
      // id of the new car could be lost.
      if (item->ContainsKey("carID")) self->eventCarGUID = item->GetItem("carID").ToText();
    }
    // Runs on failure too, and on success only after the state is updated, so the caller can
    // already use Car().
    callback(item, error);
  };
  Garage().UnlockSpecialEventCar(shared_from_this(), engine::Then(onAnswer));
}

// ---- rounds and races

// Returns the last round with a completed race. If all races of that round are completed, returns the next round.
int SpecialEventInfo::CurrentRoundIndex() const {
  const int lastRound = int(racesDone.size()) - 1;
  // Searches from the end. With three rounds of 3 races, {3, 1, 0} gives 1, {3, 0, 0} also gives 1
  // because round 0 is complete, and {3, 3, 3} stays at 2. Without rounds the loop is skipped and
  // the result is 0, which is no valid index: CurrentRound checks for that.
  for (int i = lastRound; i >= 0; --i)
    if (racesDone[i] > 0) return IsRoundComplete(i) ? std::min(i + 1, lastRound) : i;
  return 0;
}
Row<DLadderRound> SpecialEventInfo::CurrentRound() const {
  const auto& rounds = SpecialEvent()->rounds;
  return rounds.empty() ? nullptr : rounds[CurrentRoundIndex()];
}
int SpecialEventInfo::CurrentRaceIndex() const {
  const Row<DLadderRound> round = CurrentRound();
  // The number of completed races is also the index of the next one: after 2 of 3 races it is 2,
  // the third race. After the third it is 3, past the end, and CurrentRace returns null.
  return round ? engine::Clamp(GetProgress(round), 0, int(round->races.size())) : 0;
}
Row<DRace> SpecialEventInfo::CurrentRace() const {
  const Row<DLadderRound> round = CurrentRound();
  const int index = CurrentRaceIndex();
  return round && index < int(round->races.size()) ? round->races[index] : nullptr;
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
// Goes through all rounds without stopping at a gap: if rounds 0 and 2 are complete but 1 isn't,
// the result is round 2.
Row<DLadderRound> SpecialEventInfo::GetLastCompletedRound() const {
  Row<DLadderRound> last;
  for (Row<DLadderRound> round : SpecialEvent()->rounds)
    if (IsRoundComplete(round)) last = round;
  return last;
}

int64_t SpecialEventInfo::GetTimeRoundIsActive(Row<DLadderRound> ladderRound) const {
  // With a roundDuration of one day, a RoundIndex of 2 opens two days after the start. As long as
  // the server has sent no roundLength, the duration is 0 and the rounds open together.
  return StartTime() + roundDuration * ladderRound->RoundIndex();
}
// Looks only at the clock: neither the completion of earlier rounds nor the end of the event
// matters here.
bool SpecialEventInfo::IsRoundAvailable(Row<DLadderRound> ladderRound) const {
  return GetTimeRoundIsActive(ladderRound) < UnbiasedTime::Now();
}

// ---- cases

void SpecialEventInfo::ClaimCase() {
  if (!claimableCase) return;
  Cases().SetCaseAsPending(claimableCase, engine::Then([self = shared_from_this()](Row<DServerCall> item, int error) {
    // On failure the claimable case stays in place, so the player can claim it again.
    if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
    // Moves the case in one step: IsCaseClaimable turns false, and ClaimedCase returns the case
    // until ClearClaimedCase is called.
    self->claimedCase = std::exchange(self->claimableCase, nullptr);
    self->claimableCaseRound = nullptr;
    const HomeHistoryTag thisEvent{MainNavModules::Events, self->GameMode()};  // shown by the home screen after the case
    Cases().GoToCaseRevealScreenForPendingCases(UIScreenType::Home, {.recordScreenHistory = false, .customHistoryTag = thisEvent});
  }));
}

// ---- the event's end

void SpecialEventInfo::CheckEndEventConditions() {
  const bool isOver = isCompleted || isExpired || HasEnded();
  // Without a lent car there is nothing to win or return, so the server isn't told.
  if (!isOver || !HasEnteredEvent() || hasAcknowledged) return;
  UI::Spinner::Show();
  Data_Common::ServerCalls().raceSpecialEventAcknowledge()->Call(
      Value::List{instanceID}, engine::Then([self = shared_from_this()](Row<DServerCall> item, int error) {
        // Hidden before the error is checked, or else a failed call would leave the spinner on the
        // screen.
        UI::Spinner::Hide();
        if (error == ErrorCode::SUCCESS) self->OnEventAcknowledged(item, error);  // otherwise, the next check tries again
      }));
}

void SpecialEventInfo::OnEventAcknowledged(Row<DServerCall> item, int error) {
  hasAcknowledged = true;
  hasConsolationCase = item->ContainsKey("pendingCases");
  // Must precede Lose, whose callback opens the reveal screen for pending cases.
  if (hasConsolationCase) Cases().ParseCasesData(item, error);
  if (item->ContainsKey("offersAvailable")) Storage::User().StoreData().ParseOffersAvailable(item, error);
  // The server's answer decides the outcome, not isCompleted.
  if (item->GetData()["won"].AsLong() == 1) Win();
  else Lose();
}

void SpecialEventInfo::Win() {
  // Has to be read before the migration below, which would add the car's points.
  const int previousLevelPoints = Storage::User().LevelPoints();  // without the points of the car that the player wins
  Garage().MigrateSpecialCarToGarage(eventCarGUID);

  // The player may have chosen a race of this event, which can no longer be driven.
  UserProgressData& progress = Progress();
  SpecialEvent()->ClearCurrentRaceData(progress.currentRace);
  progress.currentGameMode = nullptr;
  progress.currentLadderRound = nullptr;
  progress.currentMission = nullptr;

  const SeriesResult result{.series = shared_from_this(), .isWon = true, .previousLevelPoints = previousLevelPoints};
  UIPopupManager::Open(
      UIPopupType::SpecialEvent_Complete, result, engine::Then([self = shared_from_this()](auto) { self->Remove(); }));
}

void SpecialEventInfo::Lose() {
  const SeriesResult result{.series = shared_from_this(), .isWon = false};
  // The lent car is given back only in the callback, so it hasn't been removed yet when the popup
  // opens.
  UIPopupManager::Open(UIPopupType::SpecialEvent_Complete, result, engine::Then([self = shared_from_this()](auto) {
    Garage().RemoveFailedSpecialCar(self->eventCarGUID);
    Cases().GoToCaseRevealScreenForPendingCases();  // opens the consolation case, if there is one
    self->Remove();
  }));
}

// Callers hold a shared pointer to this object. Without it, the removal from the profile could
// destroy the object before its own event is raised.
void SpecialEventInfo::Remove() {
  Progress().RemoveEventInfo(shared_from_this());
  onEventRemoved();
}
