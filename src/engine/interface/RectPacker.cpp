#include "engine/interface/RectPacker.h"
#include <algorithm>

namespace engine {

std::optional<RectPacker::Position> RectPacker::Add(int w, int h) {
  std::optional<size_t> best;  // step of the skyline at which it lies lowest
  int lowestY = height - h + 1;
  for (size_t i = 0; i < skyline.size() && skyline[i].x + w <= width; ++i) {
    int y = skyline[i].y;  // has to be above all steps below the new rectangle
    for (size_t next = i + 1; y < lowestY && next < skyline.size() && skyline[next].x < skyline[i].x + w; ++next)
      y = std::max(y, skyline[next].y);
    if (y < lowestY) {
      best = i;
      lowestY = y;
    }
  }
  if (!best) return std::nullopt;
  const Position position{skyline[*best].x, lowestY};
  Raise(*best, position.x + w, position.y + h);
  usedHeight = std::max(usedHeight, position.y + h);
  return position;
}

void RectPacker::Raise(size_t first, int right, int y) {
  size_t last = first;  // last step below the right edge
  while (End(last) < right) ++last;
  const int oldY = skyline[last].y;
  const bool isCut = End(last) > right;
  skyline[first].y = y;
  skyline.erase(skyline.begin() + ptrdiff_t(first) + 1, skyline.begin() + ptrdiff_t(last) + 1);
  if (isCut) skyline.insert(skyline.begin() + ptrdiff_t(first) + 1, {right, oldY});
}

}  // namespace engine
