#include "game/data/cars/DManufacturer.h"
#include "game/data/sheets/cars/Manufacturers.h"
#include "game/data/sheets/cars/car.h"
#include "toolkit/assets/Assets.h"

std::string DManufacturer::GetIcon() const { return Assets::GetSprite(Assets::garageSpriteAtlas, "manufacturerLogo_" + id); }

int DManufacturer::GetNumCarsForManufacturer(bool filterHiddenCars) const {
  int count = 0;
  for (Row<DCar> car : Data_Cars::car()) {
    const bool isIncluded = !filterHiddenCars || car->ShouldShowInShowroom();
    if (car->IsPlayable && car->manufacturer == this && isIncluded) ++count;
  }
  return count;
}

std::vector<Row<DManufacturer>> DManufacturer::GetValidManufacturers(bool filterHiddenCars) {
  std::vector<Row<DManufacturer>> manufacturers;
  for (Row<DManufacturer> manufacturer : Data_Cars::Manufacturers())
    if (manufacturer->GetNumCarsForManufacturer(filterHiddenCars) > 0) manufacturers.push_back(manufacturer);
  return manufacturers;
}
