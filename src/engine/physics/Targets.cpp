/*
 * Rebuilds the data for casts on demand: the tree copies the boxes of static colliders, while the
 * groups point to the bodies' broadphase proxies, so a body's movement doesn't outdate them.
 */
#include "engine/physics/Targets.h"

namespace engine::physics {

const BoxTree& Targets::BuildTree() {
  std::vector<BoxTree::Box> boxes;
  boxes.reserve(staticSolids.size());
  // Box i must belong to staticSolids[i], since StaticAt takes the tree's index.
  for (StaticSolid* solid : staticSolids) {
    const btBroadphaseProxy& proxy = *solid->staticObject.getBroadphaseHandle();
    boxes.push_back({.low = ToFloat4(proxy.m_aabbMin), .high = ToFloat4(proxy.m_aabbMax)});
  }
  tree = BoxTree(boxes);
  isTreeValid = true;
  return tree;
}

const std::vector<Targets::Group>& Targets::BuildGroups() {
  for (Group& group : groups) group.bodies.clear();  // keeps the lists' memory
  for (MovingSolid* solid : Solver::Get().MovingSolids()) {
    if (!solid->isInWorld) continue;
    // Must precede FindOrAddGroup, which compares the layers.
    solid->UpdateLayers();
    FindOrAddGroup(*solid).bodies.push_back(solid->rigidBody.getBroadphaseHandle());
  }
  areGroupsValid = true;
  return groups;
}

Targets::Group& Targets::FindOrAddGroup(const MovingSolid& solid) {
  const bool isDynamic = solid.IsDynamic();
  for (Group& group : groups)
    if (group.layers == solid.layers && group.isDynamic == isDynamic) return group;
  // May relocate the existing groups, so a reference returned earlier mustn't be used after this.
  return groups.emplace_back(Group{.layers = solid.layers, .isDynamic = isDynamic, .bodies = {}});
}

}  // namespace engine::physics
