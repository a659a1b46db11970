#include "engine/interface/RectPacker.h"
#include <algorithm>

namespace engine {

std::optional<RectPacker::Position> RectPacker::Add(int width, int height) {
  std::optional<size_t> bestStep;
  int bestTop = 0;
  for (size_t step = 0; step < skyline.size() && skyline[step].left + width <= sheetWidth; ++step) {
    const int top = TopAt(step, width);
    const bool fits = top + height <= sheetHeight;
    const bool isHigher = !bestStep || top < bestTop;
    if (!fits || !isHigher) continue;
    bestStep = step;
    bestTop = top;
  }
  if (!bestStep) return std::nullopt;

  const Position position{skyline[*bestStep].left, bestTop};
  const int bottom = position.y + height;
  Occupy(*bestStep, position.x + width, bottom);
  usedHeight = std::max(usedHeight, bottom);
  return position;
}

int RectPacker::TopAt(size_t firstStep, int width) const {
  const int right = skyline[firstStep].left + width;
  int top = 0;
  for (size_t i = firstStep; i < skyline.size() && skyline[i].left < right; ++i) top = std::max(top, skyline[i].y);
  return top;
}

void RectPacker::Occupy(size_t firstStep, int right, int bottom) {
  size_t lastStep = firstStep;
  while (RightOf(lastStep) < right) ++lastStep;
  const bool hasRemainder = RightOf(lastStep) > right;
  const Step remainder{right, skyline[lastStep].y};  // the part of the last step to the right of the new area

  // The first step takes the place of all steps that the new area covers.
  skyline[firstStep].y = bottom;
  const auto afterFirst = skyline.begin() + ptrdiff_t(firstStep) + 1;
  const auto afterLast = skyline.begin() + ptrdiff_t(lastStep) + 1;
  const auto next = skyline.erase(afterFirst, afterLast);
  if (hasRemainder) skyline.insert(next, remainder);
}

}  // namespace engine
