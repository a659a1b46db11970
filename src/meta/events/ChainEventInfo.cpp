#include "meta/events/ChainEventInfo.h"
#include "core/extensions/CoreExtensions.h"
#include "profile/UnbiasedTime.h"

using engine::Value;

ChainEventProgressData::ChainEventProgressData(Row<DChainRace> race, const Value& data)
    : race(race), previousScore(data["previous"].AsFloat()), currentScore(data["current"].AsFloat()), bestScore(data["best"].AsFloat()) {}

bool ChainEventInfo::IsInProgress() const { return StartTime() > 0 && StartTime() < UnbiasedTime::Now() && !HasEnded(); }

void ChainEventInfo::ParseServerData(const Value& eventData) {
  LiveEventInfo::ParseServerData(eventData);
  if (!eventData.Count()) return carID.clear();
  for (auto [key, text] : {std::pair{"instanceID", &instanceID}, {"stringID", &stringID}, {"carID", &carID}}) if (eventData.Has(key)) *text = eventData[key].ToText();
  for (auto [key, number] : {std::pair{"entryCost", &entryCost}, {"overallScoreCurrent", &totalCurrentScore}, {"overallScoreBest", &totalBestScore},
                             {"chapterNumber", &chapter}, {"chapters", &chaptersCount}}) if (eventData.Has(key)) *number = eventData[key].AsInt();
  if (eventData.Has("entered")) hasEntered = eventData["entered"].AsInt() == 1;
  if (eventData.Has("carousel")) CarouselPriority = true;
  if (eventData.Has("state")) {
    state = EventState::Locked;
    for (auto [name, value] : {std::pair{"open", EventState::Open}, {"completed", EventState::Completed}, {"mastered", EventState::Mastered}, {"expired", EventState::Expired}})
      if (eventData["state"].AsText() == name) state = value;
  }
  auto time = [&](const char* key) { return eventData.Has(key) ? DateTimeHelpers::UnixTimeToTicks(eventData[key].AsLong()) : 0; };
  SetStartEndTimes(time("dateStart"), time("dateEnd"), 0);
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
