#pragma once
#include <string>
#include "server/Call.h"
#include "server/calls/Garage.h"

// The looks of cars, such as "Car=civic;Rim=rimHyper", and the parts that players may use in them.
namespace server {

// Returns one of the looks that a new car of this model can have. number: from 1 on
std::string OriginalLook(const std::string& model, int64_t number = 1);

// Returns the look. Refuses the call if it is longer than any real look, since other players download it.
const std::string& CheckLookLength(const std::string& look);

// Unlocks parts for the player. partsByCar: lists of parts by the car's model; hasWon: decides about parts that don't come with the
// car, see Garage.h
void UnlockParts(Call& call, const Value& partsByCar, const HasWon& hasWon);

}  // namespace server
