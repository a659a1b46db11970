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

ChainEventProgressData::ChainEventProgressData(Row<DChainRace> race, const Value& data)
    : race(race),
      previousScore(data["previous"].AsFloat()),
      currentScore(data["current"].AsFloat()),
      bestScore(data["best"].AsFloat()) {}

bool ChainEventInfo::IsInProgress() const { return StartTime() > 0 && StartTime() < UnbiasedTime::Now() && !HasEnded(); }

static ChainEventInfo::EventState StateOf(const std::string& name) {
  using enum ChainEventInfo::EventState;
  if (name == "open") return Open;
  if (name == "completed") return Completed;
  if (name == "mastered") return Mastered;
  return name == "expired" ? Expired : Locked;
}

void ChainEventInfo::ParseServerData(const Value& eventData) {
  LiveEventInfo::ParseServerData(eventData);
  if (!eventData.Count()) {  // the event is over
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
  if (eventData.Has("entered")) hasEntered = eventData["entered"].AsInt() == 1;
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
  for (const auto& [id, scores] : races.AsMap())
    progress.push_back(engine::MakeShared<ChainEventProgressData>(Data()->GetRace(id), scores));
  const auto next = std::ranges::find_if(progress, [](const Record& record) { return !record->IsDriven(); });
  for (auto record = progress.begin(); record != progress.end(); ++record) (*record)->CheckState(record == next);
}

ChainEventInfo::Record ChainEventInfo::GetRaceProgress(Row<DChainRace> race) const {
  for (const Record& record : progress)
    if (record->Race() == race) return record;
  return nullptr;
}
Row<DChainRace> ChainEventInfo::GetNextRace() const {
  for (const Record& record : progress)
    if (record->State() == ChainEventProgressData::ProgressState::Current) return record->Race();
  return nullptr;
}

// ---- prizes

ChainEventPrizeData::ChainEventPrizeData(const Value& data)
    : total(data["total"].AsFloat()), required(data["scoreRequired"].AsFloat()), caseInfo(engine::MakeShared<DCase>()) {
  const auto parse = [&](const char* rarity, int& max, int& unique) {
    const Value& cards = data["cards"][rarity];
    max = cards["max"].AsInt();
    unique = cards["unique"].AsInt();
  };
  parse("common", caseInfo->maxCommon, caseInfo->uniqueCommon);
  parse("uncommon", caseInfo->maxUncommon, caseInfo->uniqueUncommon);
  parse("rare", caseInfo->maxRare, caseInfo->uniqueRare);
  parse("epic", caseInfo->maxEpic, caseInfo->uniqueEpic);
  parse("legendary", caseInfo->maxLegendary, caseInfo->uniqueLegendary);
}

void ChainEventInfo::ParsePrizes(const Value& tiers) {
  prizes.clear();
  for (const Value& tier : tiers.AsList()) prizes.emplace_back(tier);
  for (auto& prize : prizes)
    prize.percentage = prizes.back().required > 0 ? engine::Clamp01(prize.required / prizes.back().required) : 1;
}

void ChainEventInfo::ParseRequirements(const Value& data) {
  using enum ChainEventRequirementsData::RequirementType;
  requirements = {};
  if (data.Has("userLevelRequired")) {  // the server doesn't require a level yet
    requirements.type = UserLevel;
    requirements.userLevelRequired = data["userLevelRequired"].AsInt();
  }
  if (!data.Has("masteredChainEvent")) return;
  requirements.type = ChainEvent;
  // ::Progress() is the player's progress, not that of this event.
  requirements.chainEventRequired = ::Progress().GetChainEventInfo(data["masteredChainEvent"].AsText());
}

// ---- joining and claiming

void ChainEventInfo::Join(delegateLoaded callback) {
  if (hasEntered) return callback(nullptr, ErrorCode::UNKNOWN_ERROR);
  Data_Common::ServerCalls().raceChainJoin()->Call(
      Value::List{instanceID, stringID}, engine::Then([callback](Row<DServerCall> item, int error) {
        UI::Spinner::Hide();  // ChainEventEntryPopup has shown it
        const bool isPaid = Storage::User().InventoryData().ParseInventoryItemsChanged(item, error);
        if (!isPaid) return;  // the player is being offered the missing gold; afterwards, the call is repeated with this callback
        ::Progress().ParseServerChainEventData(item, error);
        callback(item, error);
      }));
}

void ChainEventInfo::Claim(delegateLoaded callback) {
  if (!HasPrize()) return callback(nullptr, ErrorCode::UNKNOWN_ERROR);
  UI::Spinner::Show();
  Data_Common::ServerCalls().raceChainAcknowledge()->Call(
      Value::List{instanceID, stringID}, engine::Then([callback](Row<DServerCall> item, int error) {
        UI::Spinner::Hide();
        if (error == ErrorCode::SUCCESS) {
          ::Progress().ParseServerChainEventData(item, error);
          if (item->ContainsKey("pendingCases")) {
            Cases().ParseNewServerCasesData(item, error);
            Cases().GoToCaseRevealScreenForPendingCases();
          }
        }
        callback(item, error);
      }));
}
