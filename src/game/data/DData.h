#pragma once
#include <string>
#include <vector>
#include "engine/core/Pointers.h"

using engine::Row;

// Base of every definition: a row of a data sheet, or one that the game makes at run time. Rows live for the whole run;
// a reload of their sheet writes new columns into them and calls Init again.
class DData {
 public:
  DData() = default;
  virtual ~DData() = default;
  DData(const DData&) = delete;
  DData& operator=(const DData&) = delete;

  virtual void Init() {}  // works out what follows from the columns

  std::string id;  // look-ups take the first row that has it
};
