/*
 * Looks up the sheet rows behind a stored prize: GetPrize builds on GetTier, which lets FindEvent
 * choose the sheet by the prize's source.
 */
#include "game/meta/events/PrizeData.h"
#include "game/data/sheets/events/LeaderboardEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"

// Both sheets yield the same row type, so GetTier needs no case per source.
static Row<DChallenge> FindEvent(PrizeSource source, const std::string& id) {
  switch (source) {
    case PrizeSource::Challenge: return Data_Gameplay::Challenges().Item(id);
    case PrizeSource::LeaderboardEvent: return Data_Events::LeaderboardEvents().Item(id);
    default: return nullptr;
  }
}

Row<DPrizeTier> PrizeData::GetTier() const {
  const Row<DChallenge> event = FindEvent(Source, EventID);
  return event ? event->FindTier(EventTier) : nullptr;
}

Row<DPrize> PrizeData::GetPrize() const {
  const Row<DPrizeTier> tier = GetTier();
  return tier ? tier->GetRewardsForRank(Rank) : nullptr;
}
