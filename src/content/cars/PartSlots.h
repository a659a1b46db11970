#pragma once
#include <string>
#include "content/cars/CarMaker.h"
#include "game/data/cars/DPart.h"

// Relates the parts in the game's data, which players select, to the parts of generated cars.
namespace content {

// Returns the slot in which a part of the car can be replaced. Slot Car stands for the body, to which all other parts belong.
DPart::ePartType ReplaceableSlot(Row<DCar> car, CarPart part);

// Returns the car whose id is in the name of a wing. No car: a universal wing, which fits any car
Row<DCar> CarOfWing(const std::string& wing);

// Returns a part's look, see PartLooks.h. car: the car to which the part belongs, none for universal wings; part: its id, with or
// without its paint
int LookOfPart(Row<DCar> car, DPart::ePartType slot, const std::string& part);

}  // namespace content
