#pragma once
#include <string>
#include "engine/core/OrderedMap.h"
#include "game/profile/UserCarData.h"

// A list of the player's cars, in which they can be found by id and by model. UserGarageData has one for the player's own cars, and
// one for those on loan.
class GarageCars {
 public:
  using Car = engine::Shared<UserCarData>;
  using Cars = engine::OrderedMap<std::string, Car>;  // by guid

  const Cars& ByGuid() const { return byGuid; }
  Car Find(const std::string& guid) const;  // null if there is no such car
  Car Find(Row<DCar> model) const;          // the last car of this model; null if there is none
  void Add(const Car& car);                 // replaces a car with the same guid
  Car Remove(const std::string& guid);      // returns the removed car; null if there was no such car

  // ---- cache on the device. key: storage key of the list
  void Load(const std::string& key);
  void Save(const std::string& key) const;

 private:
  Cars byGuid;
  engine::OrderedMap<Row<DCar>, Car> latestByModel;
};
