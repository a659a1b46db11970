#include "ui/events/EventTexts.h"
#include "game/data/sheets/ui/Copy/ChainEvent.h"
#include "game/data/sheets/ui/Copy/GameMode.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Rewards.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"

using engine::Row;

std::string EventTexts::Name(const LiveEventInfo& event) {
  const auto* challenge = dynamic_cast<const ChallengeInfo*>(&event);
  return challenge ? challenge->DChallenge()->Split()[0] : event.GameMode()->NameSplit();
}

std::string EventTexts::Tagline(const LiveEventInfo& event) {
  switch (event.GameMode()->GameMode()) {
    case eGameMode::Challenge: {
      const auto type = static_cast<const ChallengeInfo&>(event).DChallenge()->challengeType;
      return (type == DChallenge::eChallengeType::Distance ? UICopy::GameMode_DailyEndless() : UICopy::GameMode_DailyTakedown())
          ->copy();
    }
    case eGameMode::SpecialEvent: return UICopy::Rewards_WinTheCar()->copy();
    case eGameMode::Community: return event.GameMode()->InGameDisplaySplit();  // "takedowns"; the event's name is "Community"
    default: return "";
  }
}

std::string EventTexts::Difficulty(const ChainEventInfo& chain) {
  switch (chain.Chapter()) {
    case 1: return UICopy::ChainEvent_Easy()->copy();
    case 2: return UICopy::ChainEvent_Hard()->copy();
    case 3: return UICopy::ChainEvent_Expert()->copy();
    default: return "";
  }
}

std::string EventTexts::ChainTagline(const LiveEventInfo& event, bool namesSingleChapter) {
  const auto* chain = dynamic_cast<const ChainEventInfo*>(&event);
  const Row<DChainRace> race = chain && !chain->Progress().empty() ? chain->Progress()[0]->Race() : nullptr;
  const std::vector<std::string> parts = race ? race->Split() : std::vector<std::string>();
  if (parts.size() < 2) return "";
  const bool isSingle = namesSingleChapter && chain->ChaptersCount() == 1;
  return parts[1] + " - " + (isSingle ? UICopy::General_Challenge()->copy() : Difficulty(*chain));
}
