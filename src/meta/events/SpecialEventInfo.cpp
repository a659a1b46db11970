#include "meta/events/SpecialEventInfo.h"
#include "data/store/DCase.h"
#include "profile/Storage.h"
#include "profile/UnbiasedTime.h"
#include "profile/UserData.h"
#include "profile/UserGarageData.h"
#include "profile/UserProgressData.h"
#include "profile/server/ErrorCode.h"

using engine::Value;

bool SpecialEventInfo::IsInProgress() const {
  return StartTime() > 0 && StartTime() < UnbiasedTime::Now() && !HasEnded() && !isCompleted && !isExpired;
}

void SpecialEventInfo::ParseServerData(const Value& eventData) {
  LiveEventInfo::ParseServerData(eventData);
  if (!eventData.Count()) return eventCarGUID.clear(), void(round = race = 0);
  Take(eventData, "instanceID", instanceID);
  if (eventData.Has("roundLength")) roundDuration = eventData["roundLength"].AsLong() * 10'000'000;
  if (eventData.Has("carousel")) CarouselPriority = true;
  isCompleted = eventData.Has("complete"), isExpired = eventData.Has("expired");
  SetStartEndTimes(TicksOf(eventData, "startDate"), TicksOf(eventData, "endDate"), 0);

  const UserGarageData& garage = Storage::User().GarageData();
  eventCarGUID = eventData["carID"].ToText();
  if (!garage.GetCar(eventCarGUID) && !garage.GetSpecialCar(eventCarGUID)) eventCarGUID.clear();
  if (eventData.Has("progress")) {
    Storage::User().ProgressData().ParseLadderRoundProgress(eventData, ID());
    for (size_t i = 0; i < progress.size(); ++i) progress[i] = SpecialEvent()->rounds[i]->GetProgress();
    FindCurrentRace();
  }
  if (eventData.Has("pendingPrize")) claimableCase = DCase::GetCase(eventData["pendingPrize"].AsText()), claimableCaseRound = GetLastCompletedRound();
}

// ---- its car

engine::Shared<UserCarData> SpecialEventInfo::Car() const {
  return eventCarGUID.empty() ? nullptr : Storage::User().GarageData().GetSpecialCar(eventCarGUID);
}

void SpecialEventInfo::SetupSpecialEventCar(delegateLoaded callback) {
  if (!eventCarGUID.empty()) return callback(nullptr, ErrorCode::SPECIAL_EVENT_CAR_ALREADY_UNLOCKED);
  UserProgressData& events = Storage::User().ProgressData();
  const auto me = events.GetSpecialEventInfo(GameMode());
  Storage::User().GarageData().UnlockSpecialEventCar(me, {this, [me, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::NO_ERROR) {
      if (item->GetData()["event"].IsMap()) me->ParseServerData(item->GetData()["event"]);
      if (item->ContainsKey("carID")) me->eventCarGUID = item->GetItem("carID").ToText();
    }
    callback(item, error);
  }});
}

// ---- rounds and races

// The last round in which a race is done, or the one behind a complete one.
void SpecialEventInfo::FindCurrentRace() {
  round = race = 0;
  for (int i = int(progress.size()) - 1; i >= 0; --i) {
    if (!progress[i] && !(i > 0 && IsRoundComplete(SpecialEvent()->rounds[i - 1]))) continue;
    round = i, race = progress[i];
    return;
  }
}

Row<DLadderRound> SpecialEventInfo::CurrentRound() const {
  const auto& rounds = SpecialEvent()->rounds;
  return CurrentRoundIndex() < int(rounds.size()) ? rounds[CurrentRoundIndex()] : nullptr;
}
int SpecialEventInfo::CurrentRaceIndex() const { return CurrentRound() ? engine::Clamp(race, 0, int(CurrentRound()->races.size())) : 0; }
Row<DRace> SpecialEventInfo::CurrentRace() const {
  return CurrentRound() && CurrentRaceIndex() < int(CurrentRound()->races.size()) ? CurrentRound()->races[CurrentRaceIndex()] : nullptr;
}
int SpecialEventInfo::GetProgress(Row<DLadderRound> of) const {
  const int index = SpecialEvent()->GetRoundIndex(of);
  return size_t(index) < progress.size() ? progress[index] : 0;
}
Row<DLadderRound> SpecialEventInfo::GetLastCompletedRound() const {
  Row<DLadderRound> last;
  for (Row<DLadderRound> of : SpecialEvent()->rounds) if (IsRoundComplete(of)) last = of;
  return last;
}
int64_t SpecialEventInfo::GetTimeRoundIsActive(Row<DLadderRound> of) const { return StartTime() + roundDuration * of->RoundIndex(); }
bool SpecialEventInfo::IsRoundAvailable(Row<DLadderRound> of) const { return GetTimeRoundIsActive(of) < UnbiasedTime::Now(); }
