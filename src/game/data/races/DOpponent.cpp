#include "game/data/races/DOpponent.h"
#include "core/pooling/PoolManager.h"
#include "game/data/sheets/gameplay/Opponent.h"

std::vector<std::string> DOpponent::GetRandomOpponents(int opponentCount) {
  // Release adds an id to the pool. Get draws one at random, and removes it.
  PoolManager<std::string> candidates(size_t(Data_Gameplay::Opponent().Length()));
  for (Row<DOpponent> row : Data_Gameplay::Opponent())
    if (row->validRandomOpponent) candidates.Release(row->id);
  std::vector<std::string> chosen;
  while (int(chosen.size()) < opponentCount && candidates.Count() > 0) chosen.push_back(candidates.Get().value());
  return chosen;
}
