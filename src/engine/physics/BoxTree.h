#pragma once
#include <vector>
#include "engine/physics/Way.h"

namespace engine::physics {

// Finds boxes that lie on a way. Below each node are four, tried at once; it fills one line of the processor's cache, since
// most of a search is waiting for memory.
class BoxTree {
 public:
  struct Box {
    Numbers low, high;
  };
  BoxTree() = default;
  explicit BoxTree(const std::vector<Box>& boxes);

  // Calls with the number of each box on the way, the nearest first, as long as they begin before the nearest hit: a share of
  // the way, which the calls may bring closer. margin: half the size of what moves.
  template <class Visit>
  void NearestFirst(const btVector3& from, const btVector3& to, const btVector3& margin, const float& nearest, Visit visit) const;

 private:
  static constexpr int Deepest = 40;  // levels

  struct alignas(64) Node {
    uint16_t sides[3][2][4];  // of four boxes along each axis: low, high; in steps of the whole
    int32_t below[4];         // nodes, or boxes as ~number; 0: none
  };
  class Builder;

  std::vector<Node> nodes;                 // the first is the top
  btVector3 low{0, 0, 0}, steps{1, 1, 1};  // of the whole; steps for each metre
};

template <class Visit>
void BoxTree::NearestFirst(
    const btVector3& from, const btVector3& to, const btVector3& margin, const float& nearest, Visit visit) const {
  struct Axis {  // as the way passes it: where it enters boxes, and where it leaves them
    int first;
    Numbers enters, leaves, perStep;
  } axes[3];
  for (int i = 0; i < 3; ++i) {
    const float start = (from[i] - low[i]) * steps[i], way = (to[i] - from[i]) * steps[i], around = margin[i] * steps[i];
    const bool back = way < 0;
    axes[i] = {back, Four(back ? start - around : start + around), Four(back ? start + around : start - around),
        Four(way == 0 ? BT_LARGE_FLOAT : 1 / way)};
  }

  int waiting[3 * Deepest + 1], count = !nodes.empty();  // the nearest last
  float at[3 * Deepest + 1];                             // where the way enters them
  waiting[0] = 0;
  at[0] = 0;
  while (count--) {
    if (at[count] > nearest) continue;
    if (waiting[count] < 0) {
      visit(~waiting[count]);
      continue;
    }
    const Node& node = nodes[waiting[count]];
    Numbers in = Four(0), out = Four(nearest);
    for (int i = 0; i < 3; ++i) {
      in = Most(in, (ToNumbers(node.sides[i][axes[i].first]) - axes[i].enters) * axes[i].perStep);
      out = Least(out, (ToNumbers(node.sides[i][!axes[i].first]) - axes[i].leaves) * axes[i].perStep);
    }
    const int nearer = count;
    for (int hits = NoMore(in, out); hits; hits &= hits - 1) {
      const int i = __builtin_ctz(hits);
      if (!node.below[i]) continue;  // a margin wider than the whole reaches even what is not there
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
