/*
 * Gathers the slot cases, then the instant cases, in one list, so that tests can go through both
 * sheets in one loop.
 */
#pragma once
#include <vector>
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/SlotCases.h"

// Returns the cases of both sheets.
inline std::vector<Row<DCase>> AllCases() {
  std::vector<Row<DCase>> cases;
  for (const Row<DCase> row : Data_Common::SlotCases().As<DCase>()) cases.push_back(row);
  for (const Row<DCase> row : Data_Common::InstantCases().As<DCase>()) cases.push_back(row);
  return cases;
}
