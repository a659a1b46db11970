#pragma once
#include <string>
#include "game/data/cars/DCar.h"

// A part for a specific car, as a reward.
class DCustomiseUnlock : public DRewardable {
 public:
  DCustomiseUnlock(Row<DCar> car, Row<DPart> part);
  std::string GetIcon(IconType type) const override { return part->GetIcon(type); }

  const Row<DCar> car;
  const Row<DPart> part;
};
