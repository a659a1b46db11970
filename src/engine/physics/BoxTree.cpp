#include "engine/physics/BoxTree.h"
#include <numeric>
#include <optional>
#include <span>

namespace engine::physics {

static constexpr int maxStep = 65535;  // maximum of a node's quantized sides

static BoxTree::Box EmptyBox() { return {Splat(BT_LARGE_FLOAT), Splat(-BT_LARGE_FLOAT)}; }
static void Extend(BoxTree::Box& box, const BoxTree::Box& other) {
  box.low = Min(box.low, other.low);
  box.high = Max(box.high, other.high);
}
static float HalfSurface(const BoxTree::Box& box) {  // proportional to the chance that a ray hits the box
  const Float4 size = box.high - box.low;
  return size[0] * size[1] + size[1] * size[2] + size[2] * size[0];
}

static int LongestAxis(const Float4& size) {
  if (size[0] >= size[1] && size[0] >= size[2]) return 0;
  return size[1] >= size[2] ? 1 : 2;
}

class BoxTree::Builder {
 public:
  Builder(BoxTree& tree, const std::vector<Box>& boxes) : tree(tree), boxes(boxes), indices(boxes.size()) {}
  void Build() {
    std::iota(indices.begin(), indices.end(), 0);
    AddNode(indices, 0);
  }

 private:
  using Range = std::span<int>;  // of `indices`

  Box BoundsOf(Range range) const {
    Box bounds = EmptyBox();
    for (int i : range) Extend(bounds, boxes[i]);
    return bounds;
  }
  // Groups a range of boxes by their centres, along one axis.
  class Bins {
   public:
    Bins(Range range, const std::vector<Box>& boxes) : boxes(boxes), total(int(range.size())) {
      // Searches for the axis on which the centres are furthest apart.
      Box centers = EmptyBox();
      for (int i : range) {
        const Float4 center = boxes[i].low + boxes[i].high;  // doubled, which saves a multiplication; BinOf does the same
        Extend(centers, {center, center});
      }
      const Float4 size = centers.high - centers.low;
      axis = LongestAxis(size);
      begin = centers.low[axis];
      constexpr float almostAll = .9999f;  // slightly less than 1, so that the last centre is in the last bin, not beyond it
      binsPerUnit = size[axis] > 0 ? binCount * almostAll / size[axis] : 0;

      std::fill_n(bounds, binCount, EmptyBox());
      for (int i : range) {
        Extend(bounds[BinOf(i)], boxes[i]);
        ++counts[BinOf(i)];
      }
    }
    int BinOf(int box) const { return int((boxes[box].low[axis] + boxes[box].high[axis] - begin) * binsPerUnit); }

    // Splits the bins so that searches are as cheap as possible, and returns the first bin of the second part; nothing if all boxes
    // are in one bin. The cost of a part is the chance that a path reaches it, which grows with its surface, times the number of
    // its boxes.
    std::optional<int> BestSplit() const {
      float costFrom[binCount];  // cost of the boxes from this bin on
      Box covered = EmptyBox();
      int count = 0;
      for (int bin = binCount - 1; bin >= 0; --bin) {
        Extend(covered, bounds[bin]);
        count += counts[bin];
        costFrom[bin] = count ? HalfSurface(covered) * float(count) : 0;
      }
      covered = EmptyBox();
      count = 0;
      std::optional<int> best;
      float minCost = BT_LARGE_FLOAT;
      for (int bin = 1; bin < binCount; ++bin) {
        Extend(covered, bounds[bin - 1]);
        count += counts[bin - 1];
        if (!count || count == total) continue;
        const float cost = HalfSurface(covered) * float(count) + costFrom[bin];
        if (cost < minCost) {
          minCost = cost;
          best = bin;
        }
      }
      return best;
    }

   private:
    static constexpr int binCount = 16;
    const std::vector<Box>& boxes;
    const int total;
    int axis;
    float begin;
    float binsPerUnit;  // a unit is half a metre, since the centres are doubled
    Box bounds[binCount];
    int counts[binCount] = {};
  };

  // Splits a range by the surface area heuristic, which makes searches cheap, or into equal halves, which limits the tree's depth.
  size_t Split(Range range, bool intoHalves) const {
    const Bins bins(range, boxes);
    const std::optional<int> split = intoHalves ? std::nullopt : bins.BestSplit();
    if (split)
      return size_t(std::partition(range.begin(), range.end(), [&](int i) { return bins.BinOf(i) < *split; }) - range.begin());
    // The order within a bin doesn't matter: these boxes are close to each other.
    const size_t half = range.size() / 2;
    std::nth_element(range.begin(), range.begin() + half, range.end(), [&](int a, int b) { return bins.BinOf(a) < bins.BinOf(b); });
    return half;
  }

  // Writes the sides of a child. Missing children (null) get an inverted box, so that hardly any path enters them.
  void SetSides(Node& node, int child, const Box* bounds) const {
    for (int axis = 0; axis < 3; ++axis) {
      const auto toSteps = [&](float position) { return (position - tree.origin[axis]) * tree.stepsPerMeter[axis]; };
      auto& [low, high] = node.sides[axis];
      // The conversion to whole steps rounds down. One more step on each side makes up for errors of the floats.
      low[child] = bounds ? uint16_t(std::max(0.f, toSteps(bounds->low[axis]) - 1)) : maxStep;
      high[child] = bounds ? uint16_t(std::min(float(maxStep), toSteps(bounds->high[axis]) + 2)) : 0;
    }
  }

  // Splits ranges[0] into up to four ranges, and returns their number. bounds: the boxes around them; bounds[0] has to be set.
  int SplitIntoFour(Range (&ranges)[4], Box (&bounds)[4], bool intoHalves) const {
    int count = 1;
    while (count < 4) {  // in each pass, splits the largest range
      int largest = -1;
      for (int i = 0; i < count; ++i)
        if (ranges[i].size() > 1 && (largest < 0 || HalfSurface(bounds[i]) > HalfSurface(bounds[largest]))) largest = i;
      if (largest < 0) break;
      const Range parent = ranges[largest];
      const size_t middle = Split(parent, intoHalves);
      ranges[largest] = parent.first(middle);
      ranges[count] = parent.subspan(middle);
      bounds[largest] = BoundsOf(ranges[largest]);
      bounds[count] = BoundsOf(ranges[count]);
      ++count;
    }
    return count;
  }

  int AddNode(Range range, int level) {
    Range ranges[4] = {range};
    Box bounds[4] = {BoundsOf(range)};
    const bool intoHalves = level > MaxDepth / 2;  // limits the depth: the remaining levels suffice for any mesh
    const int count = SplitIntoFour(ranges, bounds, intoHalves);
    const int index = int(tree.nodes.size());
    tree.nodes.emplace_back();
    for (int i = 0; i < 4; ++i) {
      SetSides(tree.nodes[index], i, i < count ? &bounds[i] : nullptr);
      int child = 0;  // 0: no child; see Node::children for the other values
      if (i < count && ranges[i].size() == 1) child = ~ranges[i][0];
      else if (i < count) child = AddNode(ranges[i], level + 1);
      tree.nodes[index].children[i] = child;
    }
    return index;
  }

  BoxTree& tree;
  const std::vector<Box>& boxes;
  std::vector<int> indices;
};

BoxTree::BoxTree(const std::vector<Box>& boxes) {
  if (boxes.empty()) return;
  Box bounds = EmptyBox();
  for (const Box& box : boxes) Extend(bounds, box);
  for (int i = 0; i < 3; ++i) {
    const float size = bounds.high[i] - bounds.low[i];
    const float padding = size / 1000 + .001f;  // m; so that boxes on the boundary are found, too
    origin[i] = bounds.low[i] - padding;
    stepsPerMeter[i] = maxStep / (size + 2 * padding);
  }
  nodes.reserve(boxes.size() / 2 + 1);
  Builder(*this, boxes).Build();
  nodes.shrink_to_fit();
}

}  // namespace engine::physics
