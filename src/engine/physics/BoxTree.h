#pragma once
#include <cstdint>
#include <vector>
#include "engine/physics/Float4.h"

namespace engine::physics {

// A bounding volume hierarchy, which finds the boxes on the path of a ray or a moving shape. Each node has four children, which are
// tested at once, and fits into a cache line, since searches spend most of their time waiting for memory.
class BoxTree {
 public:
  struct Box {  // in m; the fourth number is unused
    Float4 low;
    Float4 high;
  };
  BoxTree() = default;
  explicit BoxTree(const std::vector<Box>& boxes);

  // Calls `visit` with the index of each box on the path, roughly the nearest first. nearest: fraction of the path at which the
  // search ends; `visit` returns the new value, smaller if it has found a hit there. margin: half the size of the moving shape.
  template <class Visit>
  void VisitNearestFirst(const btVector3& from, const btVector3& to, const btVector3& margin, float nearest, Visit visit) const;

 private:
  static constexpr int MaxDepth = 40;  // levels

  struct alignas(64) Node {
    // Sides of the children's boxes as whole numbers: [axis][low or high][child]. A step is 1/65535 of the tree's extent on that
    // axis.
    uint16_t sides[3][2][4];
    int32_t children[4];  // nodes, or boxes as ~index; 0 (the root, which is nobody's child): none
  };

  // The path of the shape's centre along one axis, in steps. Instead of enlarging each box by the margin, it moves the start of the
  // path:
  //   from ---> [low … high]
  // The shape touches `low` when its centre is `margin` before it, as if the centre had started `margin` further ahead. It leaves
  // `high` when its centre is `margin` behind it, as if the centre had started `margin` further back.
  struct AxisPath {
    int entrySide;  // side of a box through which the path enters: 0 for low, 1 for high
    Float4 entryStart;
    Float4 exitStart;
    Float4 inverseDirection;
  };
  AxisPath PathAlong(int axis, const btVector3& from, const btVector3& to, const btVector3& margin) const;

  // Nodes and boxes to visit, the nearest on top.
  struct SearchStack {
    // enough for all levels: on each, a search leaves up to three children for later
    static constexpr int capacity = 3 * MaxDepth + 1;
    int count = 0;
    int children[capacity];
    float entryFractions[capacity];  // where the path enters them

    // Inserts a child among those from `base` on, which are sorted. The entries below `base` belong to higher levels, and wait
    // until these are done.
    void Insert(int child, float entryFraction, int base) {
      int slot = count;
      ++count;
      for (; slot > base && entryFractions[slot - 1] < entryFraction; --slot) {
        entryFractions[slot] = entryFractions[slot - 1];
        children[slot] = children[slot - 1];
      }
      entryFractions[slot] = entryFraction;
      children[slot] = child;
    }
  };
  class Builder;

  std::vector<Node> nodes;    // the first is the root
  btVector3 origin{0, 0, 0};  // low corner of the area with all boxes
  btVector3 stepsPerMeter{1, 1, 1};
};

inline BoxTree::AxisPath BoxTree::PathAlong(int axis, const btVector3& from, const btVector3& to, const btVector3& margin) const {
  const float start = (from[axis] - origin[axis]) * stepsPerMeter[axis];
  const float direction = (to[axis] - from[axis]) * stepsPerMeter[axis];
  const float extent = margin[axis] * stepsPerMeter[axis];
  const bool isBackward = direction < 0;
  return {
      .entrySide = isBackward ? 1 : 0,
      .entryStart = Splat(isBackward ? start - extent : start + extent),
      .exitStart = Splat(isBackward ? start + extent : start - extent),
      // Without movement on this axis, the path is inside the box all the time, or never.
      .inverseDirection = Splat(direction == 0 ? BT_LARGE_FLOAT : 1 / direction),
  };
}

template <class Visit>
void BoxTree::VisitNearestFirst(
    const btVector3& from, const btVector3& to, const btVector3& margin, float nearest, Visit visit) const {
  if (nodes.empty()) return;
  const AxisPath path[3] = {PathAlong(0, from, to, margin), PathAlong(1, from, to, margin), PathAlong(2, from, to, margin)};
  SearchStack stack;
  stack.Insert(/*child=*/0, /*entryFraction=*/0, /*base=*/0);
  while (stack.count > 0) {
    --stack.count;
    const int current = stack.children[stack.count];
    if (stack.entryFractions[stack.count] > nearest) continue;
    if (current < 0) {
      nearest = visit(~current);
      continue;
    }
    const Node& node = nodes[size_t(current)];
    Float4 entry = Splat(0), exit = Splat(nearest);  // where the path enters and leaves the boxes of the four children
    for (int axis = 0; axis < 3; ++axis) {
      const AxisPath& along = path[axis];
      entry = Max(entry, (ToFloat4(node.sides[axis][along.entrySide]) - along.entryStart) * along.inverseDirection);
      exit = Min(exit, (ToFloat4(node.sides[axis][!along.entrySide]) - along.exitStart) * along.inverseDirection);
    }
    const int base = stack.count;
    for (int hits = LessOrEqual(entry, exit); hits; hits &= hits - 1) {  // a bit for each child that is hit
      const int i = __builtin_ctz(hits);
      const bool exists = node.children[i] != 0;  // false for an empty slot, which a very large margin may reach
      if (exists) stack.Insert(node.children[i], entry[i], base);
    }
  }
}

}  // namespace engine::physics
