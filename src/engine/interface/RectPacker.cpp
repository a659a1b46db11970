#include "engine/interface/RectPacker.h"
#include <algorithm>

namespace engine {

int RectPacker::TopAt(size_t first, int w) const {
  const int right = skyline[first].x + w;
  int top = skyline[first].y;
  for (size_t i = first + 1; i < skyline.size() && skyline[i].x < right; ++i) top = std::max(top, skyline[i].y);
  return top;
}

std::optional<RectPacker::Position> RectPacker::Add(int w, int h) {
  std::optional<size_t> bestStep;
  int bestTop = 0;
  for (size_t step = 0; step < skyline.size() && skyline[step].x + w <= width; ++step) {
    const int top = TopAt(step, w);
    const bool fits = top + h <= height;
    if (!fits || (bestStep && top >= bestTop)) continue;
    bestStep = step;
    bestTop = top;
  }
  if (!bestStep) return std::nullopt;

  const Position position{skyline[*bestStep].x, bestTop};
  Occupy(*bestStep, position.x + w, position.y + h);
  usedHeight = std::max(usedHeight, position.y + h);
  return position;
}

void RectPacker::Occupy(size_t first, int right, int bottom) {
  size_t last = first;  // the last step that the new area touches
  while (End(last) < right) ++last;
  const Step remainder{right, skyline[last].y};  // the part of the last step to the right of the new area
  const bool hasRemainder = End(last) > right;

  // A single step of the skyline replaces all steps that the new area covers.
  skyline[first].y = bottom;
  const auto afterFirst = skyline.begin() + ptrdiff_t(first) + 1;
  const auto afterLast = skyline.begin() + ptrdiff_t(last) + 1;
  const auto next = skyline.erase(afterFirst, afterLast);
  if (hasRemainder) skyline.insert(next, remainder);
}

}  // namespace engine
