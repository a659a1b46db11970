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
  PlaceHanging(hanging);
  PlaceStanding(standing);
  PlaceHighest(highest, standing);
}

void SignLayout::PlaceHanging(const Signs& row) const {
  for (PartSign* sign : row) {
    const float lowestCenter = GetMinY(sign->center.x) + signSize.y / 2;
    sign->center.y = std::max(sign->partPosition.y - HandleOffset(), lowestCenter);
  }
}

void SignLayout::PlaceStanding(const Signs& row) const {
  const float highestCenter = above.max.y - signSize.y / 2 - RowHeight();  // leaves space for the highest row
  for (PartSign* sign : row) sign->center.y = std::min(sign->partPosition.y + HandleOffset(), highestCenter);
}

// Places the highest signs above the standing signs. The highest signs rise while the standing signs appear: with a spaceFraction
// of .5, they have risen by half.
void SignLayout::PlaceHighest(const Signs& row, const Signs& standing) const {
  const float highestCenter = above.max.y - signSize.y / 2;
  for (PartSign* sign : row) {
    const float defaultY = sign->partPosition.y + HandleOffset();
    float y = defaultY;
    for (const PartSign* lower : standing) y = std::max(y, Lerp(defaultY, lower->center.y + RowHeight(), lower->spaceFraction));
    sign->center.y = std::min(y, highestCenter);
  }
}

// Places each sign as close to its part as the others allow. Signs that would overlap form a group around the centre of their
// parts: two signs of width 100 with parts at 290 and 310 get the positions 250 and 350. This is an isotonic regression, solved by
// its min-max formula. The group of sign i starts at the maximum, over all first <= i, of the minimum, over all last >= i, of
// groupStart(first, last).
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
    float start = -INFINITY;  // of the group to which sign i belongs
    for (size_t first = 0; first <= i; ++first) {
      float minStart = INFINITY;
      for (size_t last = i; last < row.size(); ++last) minStart = std::min(minStart, groupStart(first, last));
      start = std::max(start, minStart);
    }
    const float maxStart = std::max(area.min.x, area.max.x - totalWidth);  // a row that is too wide begins at the left edge
    row[i]->center.x = Clamp(start, area.min.x, maxStart) + offsets[i];
  }
}

// Returns the minimum y for a sign centred at x: above the buttons, or further down beside them.
float SignLayout::GetMinY(float x) const {
  constexpr float transitionWidth = 300;  // units over which a sign moves down beside the buttons
  const float buttonDistance = std::max(buttons.min.x - x, x - buttons.max.x) - signSize.x / 2 - gap;
  return Lerp(buttons.max.y + gap, below.min.y, Clamp01(buttonDistance / transitionWidth));
}
