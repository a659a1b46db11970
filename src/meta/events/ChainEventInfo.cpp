#include "meta/events/ChainEventInfo.h"
#include "profile/UnbiasedTime.h"

using engine::Value;

ChainEventProgressData::ChainEventProgressData(Row<DChainRace> race, const Value& data)
    : race(race), previousScore(data["previous"].AsFloat()), currentScore(data["current"].AsFloat()), bestScore(data["best"].AsFloat()) {}

bool ChainEventInfo::IsInProgress() const { return StartTime() > 0 && StartTime() < UnbiasedTime::Now() && !HasEnded(); }

static ChainEventInfo::EventState StateOf(const std::string& name) {
  using enum ChainEventInfo::EventState;
  return name == "open" ? Open : name == "completed" ? Completed : name == "mastered" ? Mastered : name == "expired" ? Expired : Locked;
}

void ChainEventInfo::ParseServerData(const Value& eventData) {
  LiveEventInfo::ParseServerData(eventData);
  if (!eventData.Count()) return carID.clear();
  Take(eventData, "instanceID", instanceID), Take(eventData, "stringID", stringID), Take(eventData, "carID", carID);
  Take(eventData, "entryCost", entryCost);
  Take(eventData, "overallScoreCurrent", totalCurrentScore), Take(eventData, "overallScoreBest", totalBestScore);
  Take(eventData, "chapterNumber", chapter), Take(eventData, "chapters", chaptersCount);
  if (eventData.Has("entered")) hasEntered = eventData["entered"].AsInt() == 1;
  if (eventData.Has("carousel")) CarouselPriority = true;
  if (eventData.Has("state")) state = StateOf(eventData["state"].AsText());
  SetStartEndTimes(TicksOf(eventData, "dateStart"), TicksOf(eventData, "dateEnd"), 0);
  ParseProgress(eventData["progress"]);
}

// The first race without a score is the next one to drive.
void ChainEventInfo::ParseProgress(const Value& races) {
  progress.clear();
  for (const auto& [id, scores] : races.AsMap()) progress.push_back(engine::MakeShared<ChainEventProgressData>(Data()->GetRace(id), scores));
  const auto next = std::ranges::find_if(progress, [](const Record& record) { return record->CurrentScore() <= -1; });
  for (auto record = progress.begin(); record != progress.end(); ++record) (*record)->CheckState(record == next);
}

ChainEventInfo::Record ChainEventInfo::GetRaceProgress(Row<DChainRace> race) const {
  for (const Record& record : progress) if (record->Race() == race) return record;
  return nullptr;
}
Row<DChainRace> ChainEventInfo::GetNextRace() const {
  for (const Record& record : progress) if (record->State() == ChainEventProgressData::ProgressState::Current) return record->Race();
  return nullptr;
}
