#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "server/Call.h"
#include "server/Tables.h"

// The player's cars. See also CarLooks.h, CarUpgrades.h and CarRepairs.h.
//   id      of a single car, which belongs to the player
//   model   such as "civic"; the game calls it the car's name
namespace server {

Table::Row CarSettings();              // the only row of the sheet cars/Settings
Table::Row ModelOf(const Value& car);  // the model's row in the sheet cars/car

// ---- the player's cars

// Returns the car with its current damage. Refuses the call if the player doesn't have the car.
Value& FindCar(Call& call, const std::string& id);
void RespondWithCar(Call& call, const std::string& id);  // responds with the car's id and details
// Returns the car's look and strength, for leaderboards. Empty for cars that are lent for one race, which have no id.
Value PublicCarData(const Call& call, const std::string& id);

bool IsLent(const Value& car);  // true for the car of a series, until the player has won it
// The next three functions ignore lent cars.
bool HasCar(const Call& call, const std::string& model);
std::string OwnCarId(const Call& call, const std::string& model);  // "" if the player has no such car
int64_t OwnCarCount(const Call& call);

// Makes a lent car the player's own. If the player has bought the same model meanwhile, only the bought car remains, at the higher
// upgrade level of the two.
void KeepLentCar(Call& call, const std::string& id);

// ---- new cars

// Returns the new car's id. Refuses unknown models, and those that the player already has.
//   preset   number of the original look in which the car comes, see OriginalLook
std::string AddCar(Call& call, const std::string& model, const std::string& look, int64_t preset);

struct CarsAndParts {
  std::vector<std::string> models;
  std::vector<std::string> parts;  // ids such as "rimHyper"
};
// Adds the cars and parts that the call lists in "carsAdd" and "carParts", provided that they are among those that the player has
// won. Parts that come with their car needn't be won.
void AddCarsAndParts(Call& call, const CarsAndParts& won = {});

}  // namespace server
