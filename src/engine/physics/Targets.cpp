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

const std::vector<Targets::Group>& Targets::BuildGroups() {
  for (Group& group : groups) group.bodies.clear();
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    if (!solid->isInWorld) continue;
    solid->UpdateLayers();
    const bool isDynamic = solid->IsDynamic();
    auto group =
        std::ranges::find_if(groups, [&](const Group& g) { return g.layers == solid->layers && g.isDynamic == isDynamic; });
    Group& ownGroup = group == groups.end() ? groups.emplace_back(Group{solid->layers, isDynamic, {}}) : *group;
    ownGroup.bodies.push_back(solid->rigidBody.getBroadphaseHandle());
  }
  areGroupsValid = true;
  return groups;
}

}  // namespace engine::physics
