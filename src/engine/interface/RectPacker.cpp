#include "engine/interface/RectPacker.h"
#include <algorithm>

namespace engine {

std::optional<RectPacker::Position> RectPacker::Add(int w, int h) {
  std::optional<size_t> best;     // step of the skyline at which the rectangle comes highest on the sheet
  int topmostY = height - h + 1;  // at first, one more than the last y at which it fits
  for (size_t i = 0; i < skyline.size() && skyline[i].x + w <= width; ++i) {
    int y = skyline[i].y;  // the rectangle begins where the free area does in all steps that it spans
    for (size_t next = i + 1; y < topmostY && next < skyline.size() && skyline[next].x < skyline[i].x + w; ++next)
      y = std::max(y, skyline[next].y);
    if (y < topmostY) {
      best = i;
      topmostY = y;
    }
  }
  if (!best) return std::nullopt;
  const Position position{skyline[*best].x, topmostY};
  Occupy(*best, position.x + w, position.y + h);
  usedHeight = std::max(usedHeight, position.y + h);
  return position;
}

void RectPacker::Occupy(size_t first, int right, int y) {
  size_t last = first;  // the last step that the new area touches
  while (End(last) < right) ++last;
  const int oldY = skyline[last].y;
  const bool isCut = End(last) > right;  // the last step goes on to the right of the new area
  skyline[first].y = y;
  skyline.erase(skyline.begin() + ptrdiff_t(first) + 1, skyline.begin() + ptrdiff_t(last) + 1);
  if (isCut) skyline.insert(skyline.begin() + ptrdiff_t(first) + 1, {right, oldY});
}

}  // namespace engine
