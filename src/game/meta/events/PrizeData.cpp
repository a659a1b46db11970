#include "game/meta/events/PrizeData.h"
#include "game/data/sheets/events/LeaderboardEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"

Row<DPrizeTier> PrizeData::GetTier() const {
  Row<DChallenge> challenge;
  if (Source == PrizeSource::Challenge) challenge = Data_Gameplay::Challenges().Item(EventID);
  else if (Source == PrizeSource::LeaderboardEvent) challenge = Data_Events::LeaderboardEvents().Item(EventID);
  return challenge ? challenge->FindTier(EventTier, /*allowFallback=*/false) : nullptr;
}

Row<DPrize> PrizeData::GetPrize() const {
  const Row<DPrizeTier> tier = GetTier();
  return tier ? tier->GetRewardsForRank(Rank) : nullptr;
}
