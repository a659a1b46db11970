#include "engine/physics/Targets.h"

namespace engine::physics {

const BoxTree& Targets::MakeTree() {
  std::vector<BoxTree::Box> boxes;
  boxes.reserve(still.size());
  for (StillSolid* solid : still) {
    const btBroadphaseProxy& box = *solid->still.getBroadphaseHandle();
    boxes.push_back({ToNumbers(box.m_aabbMin), ToNumbers(box.m_aabbMax)});
  }
  treeHolds = true;
  return tree = BoxTree(boxes);
}

const std::vector<Targets::Group>& Targets::MakeGroups() {
  for (Group& group : groups) group.bodies.clear();
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    if (!solid->inWorld) continue;
    solid->ReadLayers();
    const bool feels = solid->Feels();
    auto group = std::ranges::find_if(groups, [&](const Group& g) { return g.layers == solid->layers && g.feels == feels; });
    if (group == groups.end()) group = groups.insert(group, {solid->layers, feels, {}});
    group->bodies.push_back(solid->rigid.getBroadphaseHandle());
  }
  groupsHold = true;
  return groups;
}

}  // namespace engine::physics
