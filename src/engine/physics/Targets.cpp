#include "engine/physics/Targets.h"

namespace engine::physics {

const BoxTree& Targets::BuildTree() {
  std::vector<BoxTree::Box> boxes;
  boxes.reserve(staticSolids.size());
  for (StaticSolid* solid : staticSolids) {
    const btBroadphaseProxy& proxy = *solid->staticObject.getBroadphaseHandle();
    boxes.push_back({ToFloat4(proxy.m_aabbMin), ToFloat4(proxy.m_aabbMax)});
  }
  isTreeValid = true;
  tree = BoxTree(boxes);
  return tree;
}

Targets::Group& Targets::GroupOf(const MovingSolid& solid) {
  const bool isDynamic = solid.IsDynamic();
  const auto found =
      std::ranges::find_if(groups, [&](const Group& g) { return g.layers == solid.layers && g.isDynamic == isDynamic; });
  return found == groups.end() ? groups.emplace_back(Group{solid.layers, isDynamic, {}}) : *found;
}

const std::vector<Targets::Group>& Targets::BuildGroups() {
  for (Group& group : groups) group.bodies.clear();  // keeps the lists' memory
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    if (!solid->isInWorld) continue;
    solid->UpdateLayers();
    GroupOf(*solid).bodies.push_back(solid->rigidBody.getBroadphaseHandle());
  }
  areGroupsValid = true;
  return groups;
}

}  // namespace engine::physics
