#pragma once
#include <cstdint>
#include <vector>
#include "engine/physics/CastPath.h"

namespace engine::physics {

// A bounding volume hierarchy, which finds the boxes on the path of a ray or a moving shape. Each node has four children, which are
// tested at once, and fits into a cache line, since searches spend most of their time waiting for memory.
class BoxTree {
 public:
  struct Box {
    Float4 low;
    Float4 high;
  };
  BoxTree() = default;
  explicit BoxTree(const std::vector<Box>& boxes);

  // Calls `visit` with the index of each box on the path, the nearest first. nearest: the nearest hit so far, as a fraction of the
  // path; `visit` may reduce it, which ends the search earlier. margin: half the size of the moving shape.
  template <class Visit>
  void VisitNearestFirst(
      const btVector3& from, const btVector3& to, const btVector3& margin, const float& nearest, Visit visit) const;

 private:
  static constexpr int MaxDepth = 40;  // levels

  struct alignas(64) Node {
    uint16_t sides[3][2][4];  // low and high sides of four boxes along each axis, in steps from the origin
    int32_t children[4];      // nodes, or boxes as ~index; 0: none
  };
  class Builder;

  std::vector<Node> nodes;    // the first is the root
  btVector3 origin{0, 0, 0};  // low corner of the area with all boxes
  btVector3 stepsPerMetre{1, 1, 1};
};

template <class Visit>
void BoxTree::VisitNearestFirst(
    const btVector3& from, const btVector3& to, const btVector3& margin, const float& nearest, Visit visit) const {
  // entrySide: side of a box that is reached first, 0: low, 1: high; entryStart, exitStart: start of the path, moved by the margin
  struct Axis {
    int entrySide;
    Float4 entryStart;
    Float4 exitStart;
    Float4 inverseDirection;
  } axes[3];
  for (int i = 0; i < 3; ++i) {
    const float start = (from[i] - origin[i]) * stepsPerMetre[i], direction = (to[i] - from[i]) * stepsPerMetre[i],
                extent = margin[i] * stepsPerMetre[i];
    const bool isBackward = direction < 0;
    axes[i] = {isBackward, Splat(isBackward ? start - extent : start + extent), Splat(isBackward ? start + extent : start - extent),
        Splat(direction == 0 ? BT_LARGE_FLOAT : 1 / direction)};
  }

  int stack[3 * MaxDepth + 1];             // nodes to visit, the nearest on top
  float entryFractions[3 * MaxDepth + 1];  // where the path enters these nodes
  stack[0] = 0;
  entryFractions[0] = 0;
  int count = nodes.empty() ? 0 : 1;
  while (count > 0) {
    --count;
    if (entryFractions[count] > nearest) continue;
    if (stack[count] < 0) {
      visit(~stack[count]);
      continue;
    }
    const Node& node = nodes[stack[count]];
    Float4 entry = Splat(0), exit = Splat(nearest);
    for (int i = 0; i < 3; ++i) {
      entry = Max(entry, (ToFloat4(node.sides[i][axes[i].entrySide]) - axes[i].entryStart) * axes[i].inverseDirection);
      exit = Min(exit, (ToFloat4(node.sides[i][!axes[i].entrySide]) - axes[i].exitStart) * axes[i].inverseDirection);
    }
    const int base = count;
    for (int hits = LessOrEqual(entry, exit); hits; hits &= hits - 1) {  // a bit for each child that is hit
      const int i = __builtin_ctz(hits);
      if (!node.children[i]) continue;  // a margin larger than the whole area reaches even missing children
      int slot = count;
      ++count;
      while (slot > base && entryFractions[slot - 1] < entry[i]) {
        entryFractions[slot] = entryFractions[slot - 1];
        stack[slot] = stack[slot - 1];
        --slot;
      }
      entryFractions[slot] = entry[i];
      stack[slot] = node.children[i];
    }
  }
}

}  // namespace engine::physics
