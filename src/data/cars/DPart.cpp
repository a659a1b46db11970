/*
 * Decides by the lists alone: once filterWhite has an entry, filterBlack is not looked at.
 */
#include "data/cars/DPart.h"
#include <algorithm>
#include "data/cars/DCar.h"

bool DPart::IsAllowedForCar(Row<DCar> car) const {
  auto isIn = [&](auto& list) { return std::find(list.begin(), list.end(), car) != list.end(); };
  return filterWhite.empty() ? !isIn(filterBlack) : isIn(filterWhite);
}
