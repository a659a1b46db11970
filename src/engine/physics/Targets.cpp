#include "engine/physics/Targets.h"

namespace engine::physics {

const BoxTree& Targets::MakeTree() {
  std::vector<BoxTree::Box> boxes;
  boxes.reserve(still.size());
  for (StaticSolid* solid : still) {
    const btBroadphaseProxy& box = *solid->still.getBroadphaseHandle();
    boxes.push_back({ToFloat4(box.m_aabbMin), ToFloat4(box.m_aabbMax)});
  }
  isTreeValid = true;
  return tree = BoxTree(boxes);
}

const std::vector<Targets::Group>& Targets::MakeGroups() {
  for (Group& group : groups) group.bodies.clear();
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    if (!solid->inWorld) continue;
    solid->ReadLayers();
    const bool isDynamic = solid->IsDynamic();
    auto group =
        std::ranges::find_if(groups, [&](const Group& g) { return g.layers == solid->layers && g.isDynamic == isDynamic; });
    if (group == groups.end()) group = groups.insert(group, {solid->layers, isDynamic, {}});
    group->bodies.push_back(solid->rigid.getBroadphaseHandle());
  }
  areGroupsValid = true;
  return groups;
}

}  // namespace engine::physics
