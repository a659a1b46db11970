/*
 * Keeps one speed limit for each 10 m of road: Foresee fills the list forwards from the first
 * node, then lowers it backwards, and At reads it, with infinity as long as it is empty.
 */
#include "game/race/opponents/BendPace.h"

namespace KovraEngine {

static constexpr float faster = 1.35f;  // share of what its bends let people do, and of what the road recommends
static constexpr float slowsBy = 18;    // m/s²
static constexpr float step = 10;       // m

void BendPace::Foresee(engine::Ref<AISteeringNode> near, const RoadPace& road) {
  const auto isBefore = [](const AISteeringNode& a, const AISteeringNode& b) {
    return a.trackProgressValue < b.trackProgressValue;
  };
  while (near && near->prevNode && isBefore(*near->prevNode, *near)) near = near->prevNode;
  for (; near; near = near->nextNode) {
    const size_t at = size_t(std::max(near->trackProgressValue, 0.f) / step);
    while (_most.size() <= at) _most.push_back(faster * road.BendAt(step * float(_most.size())));
    if (near->recommendMaxSpeed) _most[at] = std::min(_most[at], faster * near->recommendedMaxSpeed);
  }
  // Each slot gets at most the speed from which braking over one step reaches the next slot's: 20
  // m/s there allows √(400 + 360) = 27.6 m/s here.
  for (size_t at = _most.size(); at-- > 1;)
    _most[at - 1] = std::min(_most[at - 1], std::sqrt(_most[at] * _most[at] + 2 * slowsBy * step));
}

float BendPace::At(float way) const {
  return _most.empty() ? engine::Infinity : _most[size_t(engine::Clamp(way / step, 0, float(_most.size() - 1)))];
}

}  // namespace KovraEngine
