#pragma once
#include <string>
#include <vector>
#include "game/data/DCopy.h"

// A car manufacturer.
class DManufacturer : public DCopy {
 public:
  std::string GetIcon() const;                                 // sprite of the logo
  int GetNumCarsForManufacturer(bool filterHiddenCars) const;  // number of cars that players can own

  // ---- not called by the game yet
  static std::vector<Row<DManufacturer>> GetValidManufacturers(bool filterHiddenCars);  // manufacturers with such cars
};
