#include "engine/interface/Packing.h"
#include <algorithm>

namespace engine {

std::optional<Packing::Place> Packing::Add(int w, int h) {
  size_t best = outline.size();
  int top = height - h + 1;  // y has to be less than this
  for (size_t i = 0; i < outline.size() && outline[i].x + w <= width; ++i) {
    int y = outline[i].y;
    for (size_t under = i + 1; y < top && under < outline.size() && outline[under].x < outline[i].x + w; ++under)
      y = std::max(y, outline[under].y);
    if (y < top) {
      best = i;
      top = y;
    }
  }
  if (best == outline.size()) return std::nullopt;
  const Place place{outline[best].x, top};
  Raise(best, place.x + w, top + h);
  used = std::max(used, top + h);
  return place;
}

void Packing::Raise(size_t first, int right, int y) {
  size_t last = first;  // last step below the right edge
  while (End(last) < right) ++last;
  const int behind = outline[last].y;
  const bool isCut = End(last) > right;
  outline[first].y = y;
  outline.erase(outline.begin() + ptrdiff_t(first) + 1, outline.begin() + ptrdiff_t(last) + 1);
  if (isCut) outline.insert(outline.begin() + ptrdiff_t(first) + 1, {right, behind});
}

}  // namespace engine
