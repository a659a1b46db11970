#pragma once
#include "engine/physics/BoxTree.h"
#include "engine/physics/Solver.h"

namespace engine::physics {

// What rays and shapes can be cast against. What stands still lies in a tree. Bodies move all the time, and most casts want
// none of them, so they stand in groups that can be passed over.
class Targets {
 public:
  struct Group {
    uint32_t layers;                               // as they were in the last step
    bool feels;                                    // what others do to it
    std::vector<const btBroadphaseProxy*> bodies;  // their boxes, as they move
  };
  const BoxTree& Tree() { return treeHolds ? tree : MakeTree(); }
  StillSolid& Still(int number) const { return *still[size_t(number)]; }  // as the tree has them
  const std::vector<Group>& Groups() { return groupsHold ? groups : MakeGroups(); }

  void Add(StillSolid& solid) {
    still.push_back(&solid);
    StillMoved();
  }
  void Remove(StillSolid& solid) {
    std::erase(still, &solid);
    StillMoved();
  }
  void StillMoved() { treeHolds = false; }
  void BodiesChanged() { groupsHold = false; }  // some came or went, or have other layers or settings; not: they moved

 private:
  const BoxTree& MakeTree();
  const std::vector<Group>& MakeGroups();

  std::vector<StillSolid*> still;
  BoxTree tree;
  std::vector<Group> groups;
  bool treeHolds = true, groupsHold = true;
};

}  // namespace engine::physics
