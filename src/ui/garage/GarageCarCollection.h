#pragma once
#include <map>
#include <optional>
#include <stdexcept>
#include "game/data/cars/DCar.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// How one car of the garage differs from what the player owns.
struct GarageCarOverrides {
  std::optional<bool> AllowRace;
  engine::Shared<KovraEngine::Vehicles::VehicleDescriptor> Descriptor;  // another look
  int UpgradeLevel = 0;                                                 // of a car that nobody owns
};

// Cars in the order in which they are shown.
struct GarageCarCollection {
  std::vector<Row<DCar>> CarList;  // empty: whatever the view shows by itself
  std::map<DCar*, GarageCarOverrides> CarOverrides;
  GarageCarOverrides GetCarOverrides(Row<DCar> car) const {
    const auto found = CarOverrides.find(car);
    return found == CarOverrides.end() ? GarageCarOverrides() : found->second;
  }
  GarageCarOverrides& GetOrCreateCarOverride(Row<DCar> car) {
    if (!car) throw std::invalid_argument("car");
    return CarOverrides[car];
  }
};
