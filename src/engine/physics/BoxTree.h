#pragma once
#include <vector>
#include "engine/physics/Way.h"

namespace engine::physics {

// A tree that finds the boxes on a way. Each node has four children, which are tested at once, and fits into a cache line, since
// searches spend most of their time waiting for memory.
class BoxTree {
 public:
  struct Box {
    Float4 low, high;
  };
  BoxTree() = default;
  explicit BoxTree(const std::vector<Box>& boxes);

  // Calls `visit` with the index of each box on the way, the nearest first, up to `nearest`: the nearest hit as a share of the way,
  // which the calls may reduce. margin: half the size of the moving shape.
  template <class Visit>
  void NearestFirst(const btVector3& from, const btVector3& to, const btVector3& margin, const float& nearest, Visit visit) const;

 private:
  static constexpr int MaxDepth = 40;  // levels

  struct alignas(64) Node {
    uint16_t sides[3][2][4];  // low and high sides of four boxes along each axis, in `steps` from `low`
    int32_t below[4];         // nodes, or boxes as ~index; 0: none
  };
  class Builder;

  std::vector<Node> nodes;                 // the first is the root
  btVector3 low{0, 0, 0}, steps{1, 1, 1};  // low: corner of the area with all boxes; steps: per metre
};

template <class Visit>
void BoxTree::NearestFirst(
    const btVector3& from, const btVector3& to, const btVector3& margin, const float& nearest, Visit visit) const {
  struct Axis {  // where the way enters boxes along this axis, and where it leaves them
    int first;
    Float4 enters, leaves, perStep;
  } axes[3];
  for (int i = 0; i < 3; ++i) {
    const float start = (from[i] - low[i]) * steps[i], way = (to[i] - from[i]) * steps[i], around = margin[i] * steps[i];
    const bool back = way < 0;
    axes[i] = {back, Splat(back ? start - around : start + around), Splat(back ? start + around : start - around),
        Splat(way == 0 ? BT_LARGE_FLOAT : 1 / way)};
  }

  int waiting[3 * MaxDepth + 1], count = !nodes.empty();  // stack of nodes, the nearest on top
  float at[3 * MaxDepth + 1];                             // where the way enters these nodes
  waiting[0] = 0;
  at[0] = 0;
  while (count--) {
    if (at[count] > nearest) continue;
    if (waiting[count] < 0) {
      visit(~waiting[count]);
      continue;
    }
    const Node& node = nodes[waiting[count]];
    Float4 in = Splat(0), out = Splat(nearest);
    for (int i = 0; i < 3; ++i) {
      in = Max(in, (ToFloat4(node.sides[i][axes[i].first]) - axes[i].enters) * axes[i].perStep);
      out = Min(out, (ToFloat4(node.sides[i][!axes[i].first]) - axes[i].leaves) * axes[i].perStep);
    }
    const int nearer = count;
    for (int hits = LessOrEqual(in, out); hits; hits &= hits - 1) {
      const int i = __builtin_ctz(hits);
      if (!node.below[i]) continue;  // a margin larger than the whole area reaches even missing children
      int place = count++;
      for (; place > nearer && at[place - 1] < in[i]; --place) {
        at[place] = at[place - 1];
        waiting[place] = waiting[place - 1];
      }
      at[place] = in[i];
      waiting[place] = node.below[i];
    }
  }
}

}  // namespace engine::physics
