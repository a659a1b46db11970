#pragma once
#include <string>
#include <vector>
#include "game/data/DCopy.h"

// Returns a row's text in each language, beginning with English.
inline std::vector<std::string> Translations(const DCopy& row) {
  return {row.en, row.de, row.es, row.zh, row.zt, row.ja, row.ko, row.fr, row.it, row.pt, row.ru};
}
