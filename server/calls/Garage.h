#pragma once
#include "server/Call.h"

// The player's cars by their id, and the parts unlocked for each kind of car.
namespace server {

Value& CarOf(Call& call, const std::string& id);  // refuses when it isn't there; its damage as it is now
void SetDamage(Call& call, Value& car, int64_t percent);
Value DamageOf(const Value& car);  // as the game reads it after a race
int UpgradeLevelOf(const Value& car);
int HighestUpgradeLevel();
int64_t SpentOnUpgrades(const Value& car);                    // cash
bool LacksCards(const Call& call, const Value& car);          // for its next upgrade
Value CarForOthers(const Call& call, const std::string& id);  // its look and strength, for leaderboards; a lent one has neither

bool HasCar(const Call& call, const std::string& name);  // of that model; one that is only lent doesn't count
std::string AddCar(Call& call, const std::string& name, const std::string& display, int64_t preset);  // its id
void AddCarsAndParts(Call& call);  // what the call brings in "carsAdd" and "carParts"
// whoever has bought the same one meanwhile keeps theirs, at the better level of both
void KeepLentCar(Call& call, const std::string& id);

}  // namespace server
