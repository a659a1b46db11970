#pragma once
#include "engine/core/Frame.h"
#include "engine/physics/BoxTree.h"
#include "engine/physics/Solver.h"

namespace engine::physics {

// What rays and shapes can be cast against. What stands still lies in a tree. Bodies move all the time, and most casts want
// none of them, so they stand in groups that can be passed over.
class Targets {
 public:
  struct Group {
    uint32_t layers;                                   // as they are at first in a frame: anybody may write them
    bool feels;                                        // what others do to it
    std::vector<MovingSolid*> bodies;
  };
  const BoxTree& Tree() { return treeHolds ? tree : MakeTree(); }
  StillSolid& Still(int number) const { return *still[size_t(number)]; }               // as the tree has them
  const std::vector<Group>& Groups() { return grouped == Clock::frame ? groups : MakeGroups(); }

  void Add(StillSolid& solid) { still.push_back(&solid), StillMoved(); }
  void Remove(StillSolid& solid) { std::erase(still, &solid), StillMoved(); }
  void StillMoved() { treeHolds = false; }
  void BodiesChanged() { grouped = -1; }               // some came or went, or have other settings; not: they moved

 private:
  const BoxTree& MakeTree();
  const std::vector<Group>& MakeGroups();

  std::vector<StillSolid*> still;
  BoxTree tree;
  std::vector<Group> groups;
  bool treeHolds = true;
  int64_t grouped = -1;                                // the frame in which they were
};

}  // namespace engine::physics
