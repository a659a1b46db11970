#include "engine/physics/BoxTree.h"
#include <numeric>
#include <span>

namespace engine::physics {

static constexpr int MaxStep = 65535;  // maximum of a node's quantised sides

static BoxTree::Box Nothing() { return {Splat(BT_LARGE_FLOAT), Splat(-BT_LARGE_FLOAT)}; }
static void Include(BoxTree::Box& box, const BoxTree::Box& other) {
  box.low = Min(box.low, other.low);
  box.high = Max(box.high, other.high);
}
static float Surface(const BoxTree::Box& box) {  // half of it: proportional to the chance that a ray hits the box
  const Float4 size = box.high - box.low;
  return size[0] * size[1] + size[1] * size[2] + size[2] * size[0];
}

class BoxTree::Builder {
 public:
  Builder(BoxTree& tree, const std::vector<Box>& boxes) : tree(tree), boxes(boxes), order(boxes.size()) {
    std::iota(order.begin(), order.end(), 0);
    Add(order, 0);
  }

 private:
  using Part = std::span<int>;  // of `order`

  Box Around(Part part) const {
    Box around = Nothing();
    for (int i : part) Include(around, boxes[i]);
    return around;
  }
  // Splits a part where searches are expected to be cheapest, or into equal halves.
  size_t Cut(Part part, bool intoHalves) const {
    constexpr int slices = 16;
    Box middles = Nothing();  // doubled centres of the boxes
    for (int i : part) {
      const Float4 middle = boxes[i].low + boxes[i].high;
      Include(middles, {middle, middle});
    }
    const Float4 size = middles.high - middles.low;
    const int axis = size[0] >= size[1] && size[0] >= size[2] ? 0 : size[1] >= size[2] ? 1 : 2;
    const float perSlice = size[axis] > 0 ? slices * .9999f / size[axis] : 0;
    const auto sliceOf = [&](int i) { return int((boxes[i].low[axis] + boxes[i].high[axis] - middles.low[axis]) * perSlice); };

    Box slice[slices];
    int counts[slices] = {};
    std::fill_n(slice, slices, Nothing());
    for (int i : part) {
      Include(slice[sliceOf(i)], boxes[i]);
      ++counts[sliceOf(i)];
    }
    float after[slices];  // cost of the boxes from this slice on
    Box around = Nothing();
    int count = 0;
    for (int s = slices; s--;) {
      Include(around, slice[s]);
      count += counts[s];
      after[s] = count ? Surface(around) * float(count) : 0;
    }
    around = Nothing();
    count = 0;
    int best = 0;
    float minCost = BT_LARGE_FLOAT;
    for (int s = 1; s < slices; ++s) {
      Include(around, slice[s - 1]);
      count += counts[s - 1];
      if (!count || count == int(part.size())) continue;
      const float cost = Surface(around) * float(count) + after[s];
      if (cost < minCost) {
        minCost = cost;
        best = s;
      }
    }
    const size_t half = part.size() / 2;
    if (best && !intoHalves)
      return size_t(std::partition(part.begin(), part.end(), [&](int i) { return sliceOf(i) < best; }) - part.begin());
    std::nth_element(part.begin(), part.begin() + half, part.end(), [&](int a, int b) { return sliceOf(a) < sliceOf(b); });
    return half;
  }

  int Add(Part part, int level) {
    Part parts[4] = {part};
    Box around[4] = {Around(part)};
    int count = 1;
    while (count < 4) {  // splits the largest part again
      int largest = -1;
      for (int i = 0; i < count; ++i)
        if (parts[i].size() > 1 && (largest < 0 || Surface(around[i]) > Surface(around[largest]))) largest = i;
      if (largest < 0) break;
      const Part whole = parts[largest];
      const size_t cut = Cut(whole, level > MaxDepth / 2);
      parts[largest] = whole.first(cut);
      parts[count] = whole.subspan(cut);
      around[largest] = Around(parts[largest]);
      around[count] = Around(parts[count]);
      ++count;
    }
    const int at = int(tree.nodes.size());
    tree.nodes.emplace_back();
    for (int i = 0; i < 4; ++i) {
      for (int axis = 0; axis < 3; ++axis) {
        const auto step = [&](float side) { return (side - tree.low[axis]) * tree.steps[axis]; };
        auto& sides = tree.nodes[at].sides[axis];
        // Missing children get an inverted box, which no ray enters.
        sides[0][i] = i < count ? uint16_t(std::max(0.f, step(around[i].low[axis]) - 1)) : MaxStep;
        sides[1][i] = i < count ? uint16_t(std::min(float(MaxStep), step(around[i].high[axis]) + 2)) : 0;
      }
      const int below = i >= count ? 0 : parts[i].size() == 1 ? ~parts[i][0] : Add(parts[i], level + 1);
      tree.nodes[at].below[i] = below;
    }
    return at;
  }

  BoxTree& tree;
  const std::vector<Box>& boxes;
  std::vector<int> order;
};

BoxTree::BoxTree(const std::vector<Box>& boxes) {
  if (boxes.empty()) return;
  Box whole = Nothing();
  for (const Box& box : boxes) Include(whole, box);
  for (int i = 0; i < 3; ++i) {
    const float size = whole.high[i] - whole.low[i], edge = size / 1000 + .001f;  // m; so that boxes on the boundary are found, too
    low[i] = whole.low[i] - edge;
    steps[i] = MaxStep / (size + 2 * edge);
  }
  nodes.reserve(boxes.size() / 2 + 1);
  Builder(*this, boxes);
  nodes.shrink_to_fit();
}

}  // namespace engine::physics
