#include "game/meta/events/PrizeData.h"
#include "game/data/sheets/events/LeaderboardEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"

Row<DPrizeTier> PrizeData::GetTier() const {
  Row<DChallenge> event;
  if (Source == PrizeSource::Challenge) event = Data_Gameplay::Challenges().Item(EventID);
  else if (Source == PrizeSource::LeaderboardEvent) event = Data_Events::LeaderboardEvents().Item(EventID);
  return event ? event->FindTier(EventTier, /*allowFallback=*/false) : nullptr;
}

Row<DPrize> PrizeData::GetPrize() const {
  const Row<DPrizeTier> tier = GetTier();
  return tier ? tier->GetRewardsForRank(Rank) : nullptr;
}
