#pragma once
#include <string>
#include <vector>
#include "engine/core/Pointers.h"

using engine::Row;

// Base of all definitions: rows of a data sheet, and rows that the game creates at run time. Rows exist until the program ends;
// reloading their sheet overwrites the columns and calls Init again.
class DData {
 public:
  DData() = default;
  virtual ~DData() = default;
  DData(const DData&) = delete;
  DData& operator=(const DData&) = delete;

  virtual void Init() {}  // derives further values from the columns

  std::string id;  // lookups return the first row with that id
};
