#pragma once
#include "data/store/DRewardable.h"

class DCar;

// A part that fills one slot of a car. It fits the one car it names, else those of its lists.
class DPart : public DRewardable {
 public:
  ENUM_IN_CLASS(ePartType, Misc = -1, None = -1, Car = 0, Tyre, Front, Hood, Side, Rear, Wing, Rim, Paint, Decal, MAX)

  ePartType partType = ePartType::Car;
  std::string customiseBrand;                          // shown with the part
  Row<DCopy> subCategory;
  int index = 0;                                       // sorts the parts of a type
  int levelUnlocked = 0;                               // player level
  Row<DCar> car;                                       // none: see the lists
  std::vector<Row<DCar>> filterWhite;                  // only these, if there are any
  std::vector<Row<DCar>> filterBlack;                  // else all but these

  bool IsAllowedForCar(Row<DCar> car) const;           // by the lists
};
