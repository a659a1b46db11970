#pragma once
#include <string>
#include <vector>
#include "game/data/DCopy.h"

class DManufacturer : public DCopy {
 public:
  std::string GetIcon() const;  // sprite of the logo
  // Returns the number of cars that players can own. filterHiddenCars leaves out event cars that the player doesn't own.
  int GetNumCarsForManufacturer(bool filterHiddenCars) const;

  // ---- not called by the game yet
  // Returns the manufacturers for which GetNumCarsForManufacturer isn't 0.
  static std::vector<Row<DManufacturer>> GetValidManufacturers(bool filterHiddenCars);
};
