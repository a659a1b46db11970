#pragma once
#include "data/DData.h"

// A row with a text in each of the game's languages; base of everything that has a name.
class DCopy : public DData {
 public:
  std::string en, es, zh, ja, ko, fr, de, it, pt, ru, zt;              // zh: simplified, zt: traditional Chinese
};
