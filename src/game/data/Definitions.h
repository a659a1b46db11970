#pragma once
#include <memory>
#include <utility>
#include <vector>
#include "engine/core/Static.h"
#include "game/data/DData.h"

// Owns the definitions that the game creates at run time. They are passed as plain pointers, like the rows of sheets, and exist
// just as long.
class Definitions {
 public:
  template <class D> static Row<D> Keep(std::unique_ptr<D> definition) {
    D* row = definition.get();
    definitions.push_back(std::move(definition));
    return row;
  }

 private:
  static engine::Static<std::vector<std::unique_ptr<DData>>> definitions;
};
