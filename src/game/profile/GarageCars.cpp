#include "game/profile/GarageCars.h"
#include "game/profile/Storage.h"

using Car = GarageCars::Car;
using ModelsByGuid = engine::OrderedMap<std::string, std::string>;  // ids of the models

Car GarageCars::Find(const std::string& guid) const {
  const auto found = byGuid.find(guid);
  return found == byGuid.end() ? nullptr : found->second;
}
Car GarageCars::Find(Row<DCar> model) const {
  const auto found = latestByModel.find(model);
  return found == latestByModel.end() ? nullptr : found->second;
}

void GarageCars::Add(const Car& car) {
  byGuid[car->GUID()] = car;
  latestByModel[car->DCar()] = car;
}

Car GarageCars::Remove(const std::string& guid) {
  const Car removed = Find(guid);
  if (!removed) return nullptr;
  byGuid.erase(guid);
  latestByModel.erase(removed->DCar());
  // If the player has other cars of this model, the latest of them takes its place.
  for (auto& [otherGuid, other] : byGuid)
    if (other->DCar() == removed->DCar()) latestByModel[other->DCar()] = other;
  return removed;
}

void GarageCars::Load(const std::string& key) {
  byGuid.clear();
  latestByModel.clear();
  for (auto& [guid, model] : Storage::GetDict<ModelsByGuid>(key)) {
    const Car car = engine::MakeShared<UserCarData>(guid, model);
    if (!car->DCar()) continue;  // this version of the game doesn't have the car
    car->LoadCache();
    Add(car);
  }
}
void GarageCars::Save(const std::string& key) const {
  ModelsByGuid models;
  for (auto& [guid, car] : byGuid) models[guid] = car->CarID();
  Storage::SetDict(key, models);
}
