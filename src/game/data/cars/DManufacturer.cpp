#include "game/data/cars/DManufacturer.h"
#include "game/data/sheets/cars/Manufacturers.h"
#include "game/data/sheets/cars/car.h"
#include "toolkit/assets/Assets.h"

std::string DManufacturer::GetIcon() const { return Assets::GetSprite(Assets::garageSpriteAtlas, "manufacturerLogo_" + id); }

int DManufacturer::GetNumCarsForManufacturer(bool filterHiddenCars) const {
  int count = 0;
  for (Row<DCar> car : Data_Cars::car())
    count += car->IsPlayable && car->manufacturer == this && (!filterHiddenCars || car->ShouldShowInShowroom());
  return count;
}

std::vector<Row<DManufacturer>> DManufacturer::GetValidManufacturers(bool filterHiddenCars) {
  std::vector<Row<DManufacturer>> valid;
  for (Row<DManufacturer> maker : Data_Cars::Manufacturers())
    if (maker != Data_Cars::Manufacturers().UNBRANDED() && maker->GetNumCarsForManufacturer(filterHiddenCars) > 0)
      valid.push_back(maker);
  return valid;
}
