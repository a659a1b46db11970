/*
 * Builds the short texts that describe an event. Tagline chooses by game mode and casts the event
 * to the class that belongs to this mode without a check at run time, so mode and class must
 * match. Modes without a text and chain events without a usable race give an empty string instead
 * of an error.
 */
#include "ui/events/EventTexts.h"
#include "core/extensions/TextExtensions.h"
#include "game/data/sheets/ui/Copy/ChainEvent.h"
#include "game/data/sheets/ui/Copy/GameMode.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Rewards.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"

using engine::Row;
using Norv::Extensions::Trim;

std::string EventTexts::Name(const LiveEventInfo& event) { return event.GameMode()->NameSplit(); }

std::string EventTexts::Difficulty(const ChainEventInfo& chain) {
  switch (chain.Chapter()) {
    case 1: return UICopy::ChainEvent_Easy()->copy();
    case 2: return UICopy::ChainEvent_Hard()->copy();  // in spite of its id, the text is "Medium"
    case 3: return UICopy::ChainEvent_Expert()->copy();
    default: return "";
  }
}

static std::string ChainTagline(const ChainEventInfo& chain, EventTexts::View view) {
  // The first race in the progress list stands for the whole chain; an empty list gives a null
  // race and so no tagline.
  const Row<DChainRace> race = chain.Progress().empty() ? nullptr : chain.Progress()[0]->Race();
  if (!race) return "";
  const std::vector<std::string> names = race->Split();  // of the race and of its area
  // The area is the second part, so a shorter result has none to show.
  if (names.size() < 2) return "";
  const std::string& area = names[1];
  const bool isChallenge = view == EventTexts::View::Card && chain.ChaptersCount() == 1;
  // Trim removes the spaces that splitting may leave: " White cloud" in chapter 2 becomes "White
  // cloud - Medium".
  return Trim(area) + " - " + (isChallenge ? UICopy::General_Challenge()->copy() : EventTexts::Difficulty(chain));
}

std::string EventTexts::Tagline(const LiveEventInfo& event, View view) {
  switch (event.GameMode()->GameMode()) {
    case eGameMode::Challenge: {
      const bool isTakedown = static_cast<const ChallengeInfo&>(event).DChallenge()->IsTakedown();
      return (isTakedown ? UICopy::GameMode_DailyTakedown() : UICopy::GameMode_DailyEndless())->copy();
    }
    case eGameMode::SpecialEvent: return UICopy::Rewards_WinTheCar()->copy();
    case eGameMode::Community: return event.GameMode()->InGameDisplaySplit();  // "takedowns"; the event's name is "Community"
    case eGameMode::ChainEvent: return ChainTagline(static_cast<const ChainEventInfo&>(event), view);
    default: return "";
  }
}
