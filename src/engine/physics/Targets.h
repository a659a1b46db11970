#pragma once
#include <cstdint>
#include <vector>
#include "engine/physics/BoxTree.h"
#include "engine/physics/Solver.h"

namespace engine::physics {

// All colliders, grouped for fast ray and shape casts. Static colliders are in a tree. Bodies move all the time, and most casts
// ignore them, so they are in groups that can be skipped. Tree and groups are built at the first cast after a change.
class Targets {
 public:
  // ---- static colliders
  const BoxTree& Tree() { return isTreeValid ? tree : BuildTree(); }
  StaticSolid& StaticAt(int index) const { return *staticSolids[size_t(index)]; }  // index: from the tree
  void Add(StaticSolid& solid) {
    staticSolids.push_back(&solid);
    StaticsChanged();
  }
  void Remove(StaticSolid& solid) {
    std::erase(staticSolids, &solid);
    StaticsChanged();
  }
  void StaticsChanged() { isTreeValid = false; }  // to be called after a static collider was moved

  // ---- bodies
  struct Group {                                   // all bodies that agree in the first two members
    uint32_t layers;                               // bit mask: layers of a body's colliders, as of the last step
    bool isDynamic;                                // a body reacts to forces and collisions
    std::vector<const btBroadphaseProxy*> bodies;  // their current bounding boxes
  };
  const std::vector<Group>& Groups() { return areGroupsValid ? groups : BuildGroups(); }
  // To be called after bodies were added or removed, or their layers or settings have changed. Moves don't matter.
  void BodiesChanged() { areGroupsValid = false; }

 private:
  const BoxTree& BuildTree();
  const std::vector<Group>& BuildGroups();
  Group& FindOrAddGroup(const MovingSolid& solid);

  std::vector<StaticSolid*> staticSolids;
  BoxTree tree;
  bool isTreeValid = true;
  std::vector<Group> groups;
  bool areGroupsValid = true;
};

}  // namespace engine::physics
