#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include "server/Call.h"
#include "server/Tables.h"

// The player's cars, and the parts unlocked for each model.
//   name   of the model, such as "civic"
//   id     of the player's own copy
namespace server {

Table::Row CarSettings();  // the row of the sheet cars/Settings
// Returns the player's car with its current damage. Refuses the call if the player doesn't have it.
Value& FindCar(Call& call, const std::string& id);
void RespondWithCar(Call& call, const std::string& id);  // responds with the car's id and details
// Returns the car's look and strength, for leaderboards. Empty for cars that are lent for one race, which have no id.
Value PublicCarData(const Call& call, const std::string& id);

// ---- upgrades
int UpgradeLevelOf(const Value& car);  // from 0
int HighestUpgradeLevel();
int64_t SpentOnUpgrades(const Value& car);                   // cash
bool NeedsUpgradeCards(const Call& call, const Value& car);  // true if the next upgrade needs more cards

// ---- damage
void SetDamage(Call& call, Value& car, int64_t percent);  // also starts the repair, which takes some time
// Returns the car's damage in the format that the game reads after a race.
Value DamageOf(const Value& car);

// ---- adding cars
bool IsLent(const Value& car);                           // true for the car of a series, until the player has won it
bool HasCar(const Call& call, const std::string& name);  // true if the player owns a car of that model; lent cars don't count
int64_t OwnCarCount(const Call& call);                   // number of the player's cars, without lent ones
// Returns the car's id. preset: number of the look that the car comes with, from 1 on
std::string AddCar(Call& call, const std::string& name, const std::string& display, int64_t preset);

// A function that tells whether the player can have won a car, or a part of it. AddCarsAndParts asks it for everything that the
// game wants to add, except parts that come with their car. part: "" for the car itself
using HasWon = std::function<bool(const std::string& car, const std::string& part)>;
inline bool HasWonNothing(const std::string&, const std::string&) { return false; }
// Adds what the call lists in "carsAdd" and "carParts".
void AddCarsAndParts(Call& call, const HasWon& hasWon = HasWonNothing);

// Makes a lent car the player's own. If the player has bought the same model meanwhile, only the bought car remains, with the
// higher upgrade level of the two.
void KeepLentCar(Call& call, const std::string& id);

}  // namespace server
