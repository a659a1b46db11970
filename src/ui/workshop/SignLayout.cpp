#include "ui/workshop/SignLayout.h"
#include <algorithm>
#include "engine/core/Maths.h"

using namespace engine;

void SignLayout::Arrange(std::vector<PartSign>& signs) const {
  const auto inRow = [&](PartSign::Row row) {
    Signs rowSigns;
    for (PartSign& sign : signs)
      if (sign.row == row) rowSigns.push_back(&sign);
    return rowSigns;
  };
  Signs hanging = inRow(PartSign::Row::Hanging);
  Signs standing = inRow(PartSign::Row::Standing);
  Signs highest = inRow(PartSign::Row::Highest);
  SetSideBySide(hanging, below);
  SetSideBySide(standing, above);
  SetSideBySide(highest, above);

  const float partDistance = handleLength + signSize.y / 2;
  const float rowHeight = signSize.y + gap;
  for (PartSign* sign : hanging)
    sign->center.y = std::max(sign->partPosition.y - partDistance, GetMinY(sign->center.x) + signSize.y / 2);
  for (PartSign* sign : standing)
    sign->center.y = std::min(sign->partPosition.y + partDistance, above.max.y - signSize.y / 2 - rowHeight);

  // These signs are above the standing ones. They rise only as far as the standing signs below have appeared.
  for (PartSign* sign : highest) {
    const float defaultY = sign->partPosition.y + partDistance;
    sign->center.y = defaultY;
    for (const PartSign* lower : standing)
      sign->center.y = std::max(sign->center.y, Lerp(defaultY, lower->center.y + rowHeight, lower->spaceFraction));
    sign->center.y = std::min(sign->center.y, above.max.y - signSize.y / 2);
  }
}

// Places each sign as close to its part as the others allow. Signs that would overlap form a group around the centre of their
// parts: two signs of width 100 with parts at 290 and 310 get the positions 250 and 350. This is an isotonic regression, solved by
// its min-max formula.
void SignLayout::SetSideBySide(Signs& row, const Box& area) const {
  std::ranges::stable_sort(row, {}, &PartSign::order);
  std::vector<float> offsets;  // for each sign, the distance from the row's start to the sign's centre
  float totalWidth = 0;
  for (const PartSign* sign : row) {
    const float halfWidth = sign->spaceFraction * (signSize.x + gap) / 2;
    offsets.push_back(totalWidth + halfWidth);
    totalWidth += 2 * halfWidth;
  }

  // Returns where the group of these signs would begin.
  const auto groupStart = [&](size_t first, size_t last) {
    float sum = 0, weight = 0;
    for (size_t i = first; i <= last; ++i) {
      sum += row[i]->spaceFraction * (row[i]->partPosition.x - offsets[i]);
      weight += row[i]->spaceFraction;
    }
    return sum / weight;
  };

  for (size_t i = 0; i < row.size(); ++i) {
    float start = -INFINITY;
    for (size_t first = 0; first <= i; ++first) {
      float minStart = INFINITY;
      for (size_t last = i; last < row.size(); ++last) minStart = std::min(minStart, groupStart(first, last));
      start = std::max(start, minStart);
    }
    row[i]->center.x = Clamp(start, area.min.x, std::max(area.min.x, area.max.x - totalWidth)) + offsets[i];
  }
}

// Returns the minimum y for a sign centred at x: above the buttons, or further down beside them.
float SignLayout::GetMinY(float x) const {
  constexpr float transitionWidth = 300;  // units over which a sign moves down beside the buttons
  const float buttonDistance = std::max(buttons.min.x - x, x - buttons.max.x) - signSize.x / 2 - gap;
  return Lerp(buttons.max.y + gap, below.min.y, Clamp01(buttonDistance / transitionWidth));
}
