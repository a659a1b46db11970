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

  // Calls `visit` with the index of each box on the path, roughly the nearest first. halfSize: of the moving shape; 0 for a ray.
  // end: where the search ends, as a fraction of the path; `visit` returns the new value, which is smaller if it has found a hit.
  template <class Visit>
  void VisitNearestFirst(const btVector3& from, const btVector3& to, const btVector3& halfSize, float end, Visit visit) const;

 private:
  class Builder;
  class Bins;

  // ---- nodes

  // What a node contains: another node, or one of the boxes.
  struct Child {
    int32_t code;  // index of a node, or ~index of a box; 0: none, since node 0 is the root, which is nobody's child
    static Child ToNode(int index) { return {index}; }
    static Child ToBox(int index) { return {~index}; }
    bool Exists() const { return code != 0; }
    bool IsBox() const { return code < 0; }
    int Index() const { return IsBox() ? ~code : code; }
  };
  enum Side { Low, High };

  struct alignas(64) Node {
    uint16_t sides[3][2][4];  // of the boxes around the children, in steps: [axis][Side][child]
    Child children[4];
  };
  static constexpr int maxStep = 65535;  // the area with all boxes is divided into this many steps along each axis
  static constexpr int maxDepth = 40;    // levels

  std::vector<Node> nodes;    // the first is the root
  btVector3 origin{0, 0, 0};  // low corner of the area with all boxes, in m
  btVector3 stepsPerMeter{1, 1, 1};

  // ---- searches

  // The path of a shape's centre along one axis, in steps. Where the shape enters and leaves a box, as fractions of the path:
  //   (entrySide - entryStart) / direction
  //   (exitSide - exitStart) / direction
  // Both starts are shifted by half the size of the shape, which saves enlarging each box by it.
  struct AxisPath {
    Side entrySide;
    Side exitSide;
    Float4 entryStart;
    Float4 exitStart;
    Float4 inverseDirection;
  };
  AxisPath PathAlong(int axis, const btVector3& from, const btVector3& to, const btVector3& halfSize) const;

  // What remains to be visited, the nearest on top.
  class SearchStack {
   public:
    struct Entry {
      Child child;
      float fraction;  // where the path enters the child
    };
    int Size() const { return size; }
    Entry Pop() { return entries[--size]; }
    // Inserts an entry among those above `base`, which are sorted. The entries below belong to higher levels, and are visited
    // later.
    void Insert(const Entry& entry, int base) {
      int slot = size++;
      for (; slot > base && entries[slot - 1].fraction < entry.fraction; --slot) entries[slot] = entries[slot - 1];
      entries[slot] = entry;
    }

   private:
    int size = 0;
    Entry entries[3 * maxDepth + 1];  // on each level, a search leaves up to three children for later
  };
};

inline BoxTree::AxisPath BoxTree::PathAlong(int axis, const btVector3& from, const btVector3& to, const btVector3& halfSize) const {
  const float start = (from[axis] - origin[axis]) * stepsPerMeter[axis];
  const float direction = (to[axis] - from[axis]) * stepsPerMeter[axis];
  const float extent = halfSize[axis] * stepsPerMeter[axis];
  const bool isBackward = direction < 0;
  return {
      .entrySide = isBackward ? High : Low,
      .exitSide = isBackward ? Low : High,
      .entryStart = Splat(isBackward ? start - extent : start + extent),
      .exitStart = Splat(isBackward ? start + extent : start - extent),
      // A path that doesn't move along this axis is between the two sides of a box all the time, or never.
      .inverseDirection = Splat(direction == 0 ? BT_LARGE_FLOAT : 1 / direction),
  };
}

template <class Visit>
void BoxTree::VisitNearestFirst(
    const btVector3& from, const btVector3& to, const btVector3& halfSize, float end, Visit visit) const {
  if (nodes.empty()) return;
  const AxisPath path[3] = {PathAlong(0, from, to, halfSize), PathAlong(1, from, to, halfSize), PathAlong(2, from, to, halfSize)};
  SearchStack stack;
  stack.Insert({.child = Child::ToNode(0), .fraction = 0}, /*base=*/0);
  while (stack.Size() > 0) {
    const auto [current, fraction] = stack.Pop();
    if (fraction > end) continue;
    if (current.IsBox()) {
      end = visit(current.Index());
      continue;
    }

    // Where the path enters and leaves the boxes around the four children.
    const Node& node = nodes[size_t(current.Index())];
    Float4 entry = Splat(0);
    Float4 exit = Splat(end);
    for (int axis = 0; axis < 3; ++axis) {
      const AxisPath& along = path[axis];
      entry = Max(entry, (ToFloat4(node.sides[axis][along.entrySide]) - along.entryStart) * along.inverseDirection);
      exit = Min(exit, (ToFloat4(node.sides[axis][along.exitSide]) - along.exitStart) * along.inverseDirection);
    }

    const int base = stack.Size();
    int hits = LessOrEqual(entry, exit);   // a bit for each child that is hit
    for (; hits != 0; hits &= hits - 1) {  // clears the lowest bit
      const int i = __builtin_ctz(hits);
      const Child child = node.children[i];  // may not exist: a very large shape can hit the inverted box of a missing child
      if (child.Exists()) stack.Insert({.child = child, .fraction = entry[i]}, base);
    }
  }
}

}  // namespace engine::physics
