#pragma once
#include <cstdint>
#include "server/Call.h"

// Damage of cars, and its repair: one percent after the other, or at once for cash. A car has these members:
//   damage           percent
//   changeInterval   s that the repair of one percent takes
//   next             when the next percent will be repaired, in Unix seconds; 0 without damage
namespace server {

// Sets the damage, and starts the repair.
void SetDamage(const Call& call, Value& car, int64_t percent);
// Repairs what is due by now.
void RepairOverTime(Value& car, int64_t now);
// Returns the three members above, which the game reads after a race.
Value DamageOf(const Value& car);

}  // namespace server
