#pragma once
#include <memory>
#include <utility>
#include <vector>
#include "engine/core/Static.h"
#include "game/data/DData.h"

// Owns rows that the game creates itself instead of reading them from a data sheet, such as the parts in a case. Like the rows of
// sheets, they are referred to by Row, and exist until the game restarts.
class Definitions {
 public:
  // Takes ownership of a row, and returns a reference to it.
  template <class D> static Row<D> Keep(std::unique_ptr<D> definition) {
    D* row = definition.get();
    definitions.push_back(std::move(definition));
    return row;
  }

 private:
  static engine::Static<std::vector<std::unique_ptr<DData>>> definitions;
};
