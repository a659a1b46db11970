#include "game/data/races/DOpponent.h"
#include "core/pooling/PoolManager.h"
#include "game/data/sheets/gameplay/Opponent.h"

std::vector<std::string> DOpponent::GetRandomOpponents(int opponentCount) {
  PoolManager<Row<DOpponent>> candidates(size_t(Data_Gameplay::Opponent().Length()));
  for (Row<DOpponent> row : Data_Gameplay::Opponent().ToArray())
    if (row->validRandomOpponent) candidates.Release(row);
  std::vector<std::string> ids;
  while (int(ids.size()) < opponentCount && candidates.Count()) ids.push_back((*candidates.Get())->id);
  return ids;
}
