#pragma once
#include "game/data/DCopy.h"

// A maker of cars.
class DManufacturer : public DCopy {
 public:
  std::string GetIcon() const;                                                          // its logo, a sprite
  int GetNumCarsForManufacturer(bool filterHiddenCars) const;                           // that players may see
  static std::vector<Row<DManufacturer>> GetValidManufacturers(bool filterHiddenCars);  // those with cars
};
