#include "game/data/races/DOpponent.h"
#include "core/pooling/PoolManager.h"
#include "game/data/sheets/gameplay/Opponent.h"

std::vector<std::string> DOpponent::GetRandomOpponents(int opponentCount) {
  PoolManager<std::string> candidates(/*capacity=*/size_t(Data_Gameplay::Opponent().Length()));
  for (Row<DOpponent> row : Data_Gameplay::Opponent())
    if (row->validRandomOpponent) candidates.Release(row->id);  // adds the id to the candidates

  std::vector<std::string> chosen;  // Get draws an id at random, and removes it from the candidates
  while (int(chosen.size()) < opponentCount && candidates.Count() > 0) chosen.push_back(candidates.Get().value());
  return chosen;
}
