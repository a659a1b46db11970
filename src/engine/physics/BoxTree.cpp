#include "engine/physics/BoxTree.h"
#include <numeric>
#include <optional>
#include <span>

namespace engine::physics {

// ---- boxes

static BoxTree::Box EmptyBox() { return {.low = Splat(BT_LARGE_FLOAT), .high = Splat(-BT_LARGE_FLOAT)}; }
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

// ---- groups of neighbouring boxes

// Groups boxes by their centres, along the axis on which the centres are furthest apart.
class BoxTree::Bins {
 public:
  Bins(std::span<const int> indices, const std::vector<Box>& boxes) : boxes(boxes), total(int(indices.size())) {
    Box centers = EmptyBox();
    for (const int i : indices) Extend(centers, {DoubledCenter(i), DoubledCenter(i)});
    const Float4 size = centers.high - centers.low;
    axis = LongestAxis(size);
    lowestCenter = centers.low[axis];
    constexpr float almostAll = .9999f;  // slightly less than 1, so that the last centre is in the last bin, not beyond it
    binsPerUnit = size[axis] > 0 ? binCount * almostAll / size[axis] : 0;

    for (const int i : indices) bins[BinOf(i)].Add({.bounds = boxes[i], .count = 1});
  }

  int BinOf(int box) const { return int((DoubledCenter(box)[axis] - lowestCenter) * binsPerUnit); }

  // Splits the bins so that searches are as cheap as possible. Returns the first bin of the second part; nothing if all boxes are
  // in one bin.
  std::optional<int> BestSplit() const {
    float costFrom[binCount];  // cost of the boxes from this bin on
    Group after;
    for (int bin = binCount - 1; bin >= 0; --bin) {
      after.Add(bins[bin]);
      costFrom[bin] = after.Cost();
    }

    std::optional<int> best;
    float minCost = BT_LARGE_FLOAT;
    Group before;
    for (int bin = 1; bin < binCount; ++bin) {
      before.Add(bins[bin - 1]);
      if (before.count == 0 || before.count == total) continue;
      const float cost = before.Cost() + costFrom[bin];
      if (cost < minCost) {
        minCost = cost;
        best = bin;
      }
    }
    return best;
  }

 private:
  struct Group {
    Box bounds = EmptyBox();
    int count = 0;  // number of boxes
    void Add(const Group& other) {
      Extend(bounds, other.bounds);
      count += other.count;
    }
    // The chance that a search reaches the group, times the boxes that it then has to test.
    float Cost() const { return count ? HalfSurface(bounds) * float(count) : 0; }
  };
  static constexpr int binCount = 16;

  Float4 DoubledCenter(int box) const { return boxes[box].low + boxes[box].high; }  // saves halving each centre

  const std::vector<Box>& boxes;
  const int total;
  int axis;
  float lowestCenter;  // doubled
  float binsPerUnit;   // a unit is half a metre, since the centres are doubled
  Group bins[binCount];
};

// ---- building the tree

class BoxTree::Builder {
 public:
  Builder(BoxTree& tree, const std::vector<Box>& boxes) : tree(tree), boxes(boxes), indices(boxes.size()) {}
  void Build() {
    std::iota(indices.begin(), indices.end(), 0);
    AddNode(indices, /*level=*/0);
  }

 private:
  struct Part {
    std::span<int> boxes;  // a range of `indices`
    Box bounds;
  };
  Part PartWith(std::span<int> range) const {
    Part part{.boxes = range, .bounds = EmptyBox()};
    for (const int i : range) Extend(part.bounds, boxes[i]);
    return part;
  }

  // Adds a node for these boxes, and others below it. Returns its index.
  int AddNode(std::span<int> range, int level) {
    Part parts[4] = {PartWith(range)};
    const int count = SplitIntoFour(parts, level);
    const int index = int(tree.nodes.size());
    tree.nodes.push_back(NodeWithoutChildren());
    for (int i = 0; i < count; ++i) {
      const std::span<int> part = parts[i].boxes;
      const Child child = part.size() == 1 ? Child::ToBox(part[0]) : Child::ToNode(AddNode(part, level + 1));
      Node& node = tree.nodes[index];  // AddNode may have moved the nodes
      node.children[i] = child;
      SetSides(node, i, parts[i].bounds);
    }
    return index;
  }

  // Splits the first part, until there are four or each has only one box. Returns the number of parts.
  int SplitIntoFour(Part (&parts)[4], int level) const {
    int count = 1;
    for (; count < 4; ++count) {
      Part* largest = LargestDivisible({parts, size_t(count)});
      if (!largest) break;
      const std::span<int> range = largest->boxes;
      const size_t middle = Partition(range, level);
      *largest = PartWith(range.first(middle));
      parts[count] = PartWith(range.subspan(middle));
    }
    return count;
  }

  static Part* LargestDivisible(std::span<Part> parts) {
    Part* largest = nullptr;
    for (Part& part : parts)
      if (part.boxes.size() > 1 && (!largest || HalfSurface(part.bounds) > HalfSurface(largest->bounds))) largest = &part;
    return largest;
  }

  // Divides a range into two groups of neighbouring boxes, and returns the size of the first.
  size_t Partition(std::span<int> range, int level) const {
    const Bins bins(range, boxes);
    // Far below the root, equal halves limit the depth of the tree: the remaining levels then suffice for any mesh.
    const std::optional<int> split = level > maxDepth / 2 ? std::nullopt : bins.BestSplit();
    if (split)
      return size_t(std::partition(range.begin(), range.end(), [&](int i) { return bins.BinOf(i) < *split; }) - range.begin());

    // The order within a bin doesn't matter: these boxes are close to each other.
    const size_t half = range.size() / 2;
    std::nth_element(range.begin(), range.begin() + half, range.end(), [&](int a, int b) { return bins.BinOf(a) < bins.BinOf(b); });
    return half;
  }

  // Missing children have inverted boxes, so that hardly any path enters them.
  static Node NodeWithoutChildren() {
    Node node{};
    for (auto& axis : node.sides) std::ranges::fill(axis[Low], maxStep);
    return node;
  }

  void SetSides(Node& node, int child, const Box& bounds) const {
    for (int axis = 0; axis < 3; ++axis) {
      const auto toSteps = [&](float position) { return (position - tree.origin[axis]) * tree.stepsPerMeter[axis]; };
      // The conversion to whole steps rounds down. One more step on each side makes up for errors of the floats.
      node.sides[axis][Low][child] = uint16_t(std::max(0.f, toSteps(bounds.low[axis]) - 1));
      node.sides[axis][High][child] = uint16_t(std::min(float(maxStep), toSteps(bounds.high[axis]) + 2));
    }
  }

  BoxTree& tree;
  const std::vector<Box>& boxes;
  std::vector<int> indices;  // of the boxes, sorted so that each node's boxes are next to each other
};

BoxTree::BoxTree(const std::vector<Box>& boxes) {
  if (boxes.empty()) return;
  Box bounds = EmptyBox();
  for (const Box& box : boxes) Extend(bounds, box);
  for (int axis = 0; axis < 3; ++axis) {
    const float size = bounds.high[axis] - bounds.low[axis];
    const float padding = size / 1000 + .001f;  // m; so that boxes on the boundary are found, too
    origin[axis] = bounds.low[axis] - padding;
    stepsPerMeter[axis] = maxStep / (size + 2 * padding);
  }
  nodes.reserve(boxes.size() / 2 + 1);
  Builder(*this, boxes).Build();
  nodes.shrink_to_fit();
}

}  // namespace engine::physics
