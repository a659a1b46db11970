#pragma once
#include <string>
#include "content/cars/CarMaker.h"
#include "game/data/cars/DPart.h"

// Which parts the pieces of a car belong to, and what these parts look like.
namespace content {

// Returns the slot of the part to which a piece of the car belongs. Pieces of a slot without selectable parts belong to the body.
DPart::ePartType ReplaceableSlot(Row<DCar> car, CarPart part);

// Returns the car whose id is in the name of a wing; empty for a universal wing.
Row<DCar> CarOfWing(const std::string& wing);

// Returns the index of a part's look, see PartLooks.h. car: none for wings that fit any car; part: its id, with or without its
// paint
int LookOfPart(Row<DCar> car, DPart::ePartType slot, const std::string& part);

}  // namespace content
