#pragma once
#include <cstdint>
#include <vector>
#include "engine/physics/BoxTree.h"
#include "engine/physics/Solver.h"

namespace engine::physics {

// The colliders for ray and shape casts. Static ones are in a tree. Bodies move all the time, and most casts ignore them, so they
// are in groups that can be skipped. Each group has the bodies with the same layers; dynamic bodies are in groups of their own.
class Targets {
 public:
  struct Group {
    uint32_t layers;                               // as of the last step
    bool isDynamic;                                // its bodies react to forces and collisions
    std::vector<const btBroadphaseProxy*> bodies;  // current bounding boxes
  };
  const BoxTree& Tree() { return isTreeValid ? tree : BuildTree(); }
  // returns a static object by its index in the tree
  StaticSolid& StaticAt(int index) const { return *staticSolids[size_t(index)]; }
  const std::vector<Group>& Groups() { return areGroupsValid ? groups : BuildGroups(); }

  void Add(StaticSolid& solid) {
    staticSolids.push_back(&solid);
    StaticsChanged();
  }
  void Remove(StaticSolid& solid) {
    std::erase(staticSolids, &solid);
    StaticsChanged();
  }
  void StaticsChanged() { isTreeValid = false; }
  // To be called after bodies were added or removed, or their layers or settings have changed. Moves don't matter.
  void BodiesChanged() { areGroupsValid = false; }

 private:
  const BoxTree& BuildTree();
  const std::vector<Group>& BuildGroups();
  Group& GroupOf(const MovingSolid& solid);  // returns the group for a body, after adding it if necessary

  std::vector<StaticSolid*> staticSolids;
  BoxTree tree;
  std::vector<Group> groups;
  bool isTreeValid = true;
  bool areGroupsValid = true;
};

}  // namespace engine::physics
