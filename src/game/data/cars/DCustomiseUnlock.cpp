#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/cars/DCar.h"

DCustomiseUnlock::DCustomiseUnlock(Row<DCar> car, Row<DPart> part) : car(car), part(part) {
  id = car->id + "_" + part->id;
  rewardType = eRewardType::CustomisationPart;
  rarity = part->rarity;
  const std::string type(engine::EnumNames<DPart::ePartType>::Of(part->partType));
  en = type + " - " + car->en;  // only for the log: "Paint - Civic"
}
