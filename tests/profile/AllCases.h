#pragma once
#include <vector>
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/SlotCases.h"

inline std::vector<Row<DCase>> AllCases() {
  std::vector<Row<DCase>> cases;
  for (const Row<DCase> one : Data_Common::SlotCases().As<DCase>()) cases.push_back(one);
  for (const Row<DCase> one : Data_Common::InstantCases().As<DCase>()) cases.push_back(one);
  return cases;
}
