#pragma once
#include <btBulletDynamicsCommon.h>
#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace engine::physics {

// Four numbers that the processor reckons with at once: x, y, z, and one that doesn't matter.
using Numbers = float __attribute__((vector_size(16)));
inline Numbers ToNumbers(const btVector3& v) {
  Numbers numbers;
  std::memcpy(&numbers, v.m_floats, sizeof numbers);
  return numbers;
}
#ifdef __SSE2__                                        // one instruction each, which the compiler doesn't find by itself
inline Numbers Least(Numbers a, Numbers b) { return _mm_min_ps(a, b); }
inline Numbers Most(Numbers a, Numbers b) { return _mm_max_ps(a, b); }
#else
inline Numbers Least(Numbers a, Numbers b) { return a < b ? a : b; }
inline Numbers Most(Numbers a, Numbers b) { return a < b ? b : a; }
#endif

// A straight way, made ready for the many boxes that are tried against it. Places on it are shares of its length.
class Way {
 public:
  Way(const btVector3& from, const btVector3& to) : from(ToNumbers(from)) {
    for (int i = 0; i < 3; ++i) perMetre[i] = to[i] == from[i] ? BT_LARGE_FLOAT : 1 / (to[i] - from[i]);
  }
  // Where it enters a box, 0 if it begins inside; beyond `most` if it misses the box, or comes there later than that.
  float Enters(Numbers low, Numbers high, float most) const {
    const Numbers a = (low - from) * perMetre, b = (high - from) * perMetre;
    const Numbers in = Least(a, b), out = Most(a, b);
    const float enters = std::max(0.f, std::max(std::max(in[0], in[1]), in[2]));
    const float leaves = std::min(most, std::min(std::min(out[0], out[1]), out[2]));
    return enters <= leaves ? enters : BT_LARGE_FLOAT;
  }

 private:
  Numbers from, perMetre{};
};

// Goes down a tree of boxes, the nearer half first. What lies beyond the nearest hit, which may come closer on the way, is
// left out; the library's own walks visit everything. Tree: Node, IsLeaf, Halves, Enters and Visit.
template <class Tree> void NearestFirst(Tree& tree, typename Tree::Node node, const float& nearest) {
  while (!tree.IsLeaf(node)) {
    auto [first, second] = tree.Halves(node);
    float atFirst = tree.Enters(first, nearest), atSecond = tree.Enters(second, nearest);
    if (atSecond < atFirst) std::swap(first, second), std::swap(atFirst, atSecond);
    if (atFirst > nearest) return;
    if (atSecond <= nearest) {
      NearestFirst(tree, first, nearest);
      if (atSecond > nearest) return;
      first = second;
    }
    node = first;
  }
  tree.Visit(node);
}

}  // namespace engine::physics
