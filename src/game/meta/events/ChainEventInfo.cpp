/*
 * Keeps the player's state in a chain event in step with the server. ParseServerData copies the
 * plain fields, then rebuilds the race records, prizes and requirements; the race lookups search
 * those records. Join and Claim check this object's state, send a server call and pass a
 * successful response to the player's progress. Their response handlers capture just the caller's
 * callback, not this object, since the response replaces the event objects.
 */
#include "game/meta/events/ChainEventInfo.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Maths.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/Spinner.h"

using engine::Value;

// A start time of 0 lies before the present too, so without the first check an event without a
// start would count as running.
bool ChainEventInfo::IsInProgress() const { return StartTime() > 0 && StartTime() < UnbiasedTime::Now() && !HasEnded(); }

// ---- parsing

static ChainEventInfo::EventState StateOf(const std::string& name) {
  using enum ChainEventInfo::EventState;
  if (name == "open") return Open;
  if (name == "completed") return Completed;
  if (name == "mastered") return Mastered;
  if (name == "expired") return Expired;
  // Any other name counts as Locked, for which HasPrize returns false.
  return Locked;
}

void ChainEventInfo::ParseServerData(const Value& eventData) {
  LiveEventInfo::ParseServerData(eventData);
  if (!eventData.Count()) {  // the event is over
    // Just the car is cleared here; the other fields of this class keep their values.
    carID.clear();
    return;
  }
  ReadIfPresent(eventData, "instanceID", instanceID);
  ReadIfPresent(eventData, "stringID", stringID);
  ReadIfPresent(eventData, "carID", carID);
  ReadIfPresent(eventData, "entryCost", entryCost);
  ReadIfPresent(eventData, "overallScoreCurrent", totalCurrentScore);
  ReadIfPresent(eventData, "overallScoreBest", totalBestScore);
  ReadIfPresent(eventData, "chapterNumber", chapter);
  ReadIfPresent(eventData, "chapters", chaptersCount);
  // Only the number 1 counts as entered. Without the key, the flag stays as it was.
  if (eventData.Has("entered")) hasEntered = eventData["entered"].AsInt() == 1;
  // The key's presence is enough; its value isn't read.
  if (eventData.Has("carousel")) CarouselPriority = true;
  if (eventData.Has("state")) state = StateOf(eventData["state"].AsText());
  SetStartEndTimes(TicksOf(eventData, "dateStart"), TicksOf(eventData, "dateEnd"));
  ParseProgress(eventData["progress"]);
  ParsePrizes(eventData["prizes"]);
  ParseRequirements(eventData["requirements"]);
}

// Reads the player's scores. The first race without a score is the next one to drive.
void ChainEventInfo::ParseProgress(const Value& races) {
  progress.clear();
  bool hasNextRace = false;
  for (const auto& [id, scores] : races.AsMap()) {
    const Record record = engine::MakeShared<ChainEventProgressData>(Data()->GetRace(id), scores);
    // Only the first undriven race qualifies. With current scores of 120, -1 and -1, the races
    // become Completed, Current and Locked. A driven race after a gap still becomes Completed.
    const bool isNextRace = !record->IsDriven() && !hasNextRace;
    record->CheckState(isNextRace);
    hasNextRace |= isNextRace;
    progress.push_back(record);
  }
}

void ChainEventInfo::ParsePrizes(const Value& tiers) {
  prizes.clear();
  for (const Value& tier : tiers.AsList()) prizes.emplace_back(tier);
  // Calling back() on an empty vector would be undefined.
  if (prizes.empty()) return;

  // Relies on the server sending the tiers in ascending order, as they aren't sorted here.
  const float highestScore = prizes.back().required;  // the end of the progress bar
  // Required scores of 500, 1000 and 2000 give 0.25, 0.5 and 1. If the last tier requires 0, each
  // prize gets 1, which avoids a division by zero.
  for (auto& prize : prizes) prize.percentage = highestScore > 0 ? engine::Clamp01(prize.required / highestScore) : 1;
}

void ChainEventInfo::ParseRequirements(const Value& data) {
  using enum ChainEventRequirementsData::RequirementType;
  // Starts afresh, so that a requirement which the new data lacks doesn't survive from earlier
  // data.
  requirements = {};
  if (data.Has("userLevelRequired")) {  // the server doesn't require a level yet
    requirements.type = UserLevel;
    requirements.userLevelRequired = data["userLevelRequired"].AsInt();
  }
  if (!data.Has("masteredChainEvent")) return;
  // Overrides UserLevel if the data has both keys, though the required level stays stored.
  requirements.type = ChainEvent;
  // ::Progress() is the player's progress, not that of this event.
  requirements.chainEventRequired = ::Progress().GetChainEventInfo(data["masteredChainEvent"].AsText());
}

// ---- races

ChainEventInfo::Record ChainEventInfo::GetRaceProgress(Row<DChainRace> race) const {
  for (const Record& record : progress)
    if (record->Race() == race) return record;
  return nullptr;
}

// At most one record is Current, because ParseProgress marks only the first undriven race.
Row<DChainRace> ChainEventInfo::GetNextRace() const {
  for (const Record& record : progress)
    if (record->State() == ChainEventProgressData::ProgressState::Current) return record->Race();
  return nullptr;
}

// ---- joining and claiming

void ChainEventInfo::Join(delegateLoaded callback) {
  // A second entry is refused without a server call. The callback then runs before Join returns.
  if (hasEntered) return callback(nullptr, ErrorCode::UNKNOWN_ERROR);
  Data_Common::ServerCalls().raceChainJoin()->Call(
      Value::List{instanceID, stringID}, engine::Then([callback](Row<DServerCall> item, int error) {
        UI::Spinner::Hide();  // ChainEventEntryPopup has shown it
        const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(item, error);
        if (isRepeated) return;  // a popup offers the missing gold; afterwards, the call is repeated with this callback
        ::Progress().ParseServerChainEventData(item, error);
        callback(item, error);
      }));
}

// Updates the progress first, then the cases. The reveal screen comes last, since it shows pending
// cases that must have been parsed by then.
static void ParseClaimedPrize(Row<DServerCall> item) {
  Progress().ParseServerChainEventData(item, ErrorCode::SUCCESS);
  if (!item->ContainsKey("pendingCases")) return;
  Cases().ParseNewServerCasesData(item, ErrorCode::SUCCESS);
  Cases().GoToCaseRevealScreenForPendingCases();
}

void ChainEventInfo::Claim(delegateLoaded callback) {
  if (!HasPrize()) return callback(nullptr, ErrorCode::UNKNOWN_ERROR);
  UI::Spinner::Show();
  Data_Common::ServerCalls().raceChainAcknowledge()->Call(
      Value::List{instanceID, stringID}, engine::Then([callback](Row<DServerCall> item, int error) {
        UI::Spinner::Hide();
        // After an error nothing is parsed, but the callback still runs. After a success it runs
        // last, so it finds the progress already updated.
        if (error == ErrorCode::SUCCESS) ParseClaimedPrize(item);
        callback(item, error);
      }));
}
