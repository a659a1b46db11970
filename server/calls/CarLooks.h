#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "server/Call.h"

// The looks of cars, and the parts that players may use in them. A look is a list of parts: "Car=civic;Rim=rimHyper". Parts can
// have a paint of their own: "Hood=hood_stock#paint_carbon"
namespace server {

// Returns one of the looks in which a new car of this model can come. number: from 1 on
std::string OriginalLook(const std::string& model, int64_t number = 1);

// Refuses looks that are far longer than any real one, since other players download them.
void CheckLookLength(const std::string& look);

// Unlocks parts for the player, if they come with their car or are among those that the player has won.
//   partsByModel   ids of parts by the car's model, such as {"civic": ["rimHyper"]}
void UnlockParts(Call& call, const Value& partsByModel, const std::vector<std::string>& wonParts);

}  // namespace server
