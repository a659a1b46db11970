#pragma once
#include <memory>
#include "engine/core/Static.h"
#include "game/data/DData.h"

// Definitions that the game makes at run time travel beside the rows of sheets, as plain pointers: they live as long.
class Definitions {
 public:
  template <class D> static Row<D> Keep(std::unique_ptr<D> definition) {
    D* row = definition.get();
    kept.push_back(std::move(definition));
    return row;
  }

 private:
  static engine::Static<std::vector<std::unique_ptr<DData>>> kept;
};
