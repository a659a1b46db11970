#include "ui/workshop/SignLayout.h"
#include <algorithm>
#include "engine/core/Maths.h"

using namespace engine;

void SignLayout::Arrange(std::vector<PartSign>& signs) const {
  const auto inRow = [&](PartSign::Row row) {
    SignRow rowSigns;
    for (PartSign& sign : signs)
      if (sign.row == row) rowSigns.push_back(&sign);
    return rowSigns;
  };
  SignRow hanging = inRow(PartSign::Row::Hanging);
  SignRow standing = inRow(PartSign::Row::Standing);
  SignRow highest = inRow(PartSign::Row::Highest);
  PlaceSideBySide(hanging, below);
  PlaceSideBySide(standing, above);
  PlaceSideBySide(highest, above);
  PlaceHanging(hanging);
  PlaceStanding(standing);
  PlaceHighest(highest, standing);
}

// ---- x

// A row of signs with the minimum distance between them, centred on their parts.
struct SignGroup {
  size_t signCount;
  float weight;            // sum of their spaceFractions
  float weightedStartSum;  // sum of each sign's spaceFraction times the row start that would place it at its part
  // Where a row without free space has to begin so that this group is where its signs want it. All groups refer to the same row, so
  // two groups overlap if the right one wants an earlier start.
  float RowStart() const { return weightedStartSum / weight; }
};

// Adds a group at the right end of the row. If it overlaps its neighbour, the two become one, which may overlap the next one.
static void AddGroup(std::vector<SignGroup>& groups, SignGroup group) {
  while (!groups.empty() && group.RowStart() < groups.back().RowStart()) {
    const SignGroup left = groups.back();
    groups.pop_back();
    group.signCount += left.signCount;
    group.weight += left.weight;
    group.weightedStartSum += left.weightedStartSum;
  }
  groups.push_back(group);
}

// Places each sign as close to its part as the others allow. Signs that would overlap form a group: two signs that need 100 units
// each, with parts at 290 and 310, get the positions 250 and 350.
void SignLayout::PlaceSideBySide(SignRow& row, const Box& area) const {
  std::ranges::stable_sort(row, {}, &PartSign::order);
  std::vector<float> offsets;  // for each sign, the distance from the start of a row without free space to the sign's centre
  std::vector<SignGroup> groups;
  float totalWidth = 0;
  for (const PartSign* sign : row) {
    const float halfWidth = sign->spaceFraction * (signSize.x + gap) / 2;
    offsets.push_back(totalWidth + halfWidth);
    totalWidth += 2 * halfWidth;

    const float rowStart = sign->partPosition.x - offsets.back();
    AddGroup(groups, {.signCount = 1, .weight = sign->spaceFraction, .weightedStartSum = sign->spaceFraction * rowStart});
  }

  const float maxStart = std::max(area.min.x, area.max.x - totalWidth);  // a row that is too wide begins at the left edge
  size_t i = 0;
  for (const SignGroup& group : groups) {
    const float start = Clamp(group.RowStart(), area.min.x, maxStart);
    const size_t end = i + group.signCount;
    while (i < end) {
      row[i]->center.x = start + offsets[i];
      ++i;
    }
  }
}

// ---- y

void SignLayout::PlaceHanging(const SignRow& row) const {
  for (PartSign* sign : row) {
    const float lowestCenter = MinYAt(sign->center.x) + signSize.y / 2;
    sign->center.y = std::max(sign->partPosition.y - HandleOffset(), lowestCenter);
  }
}

// Above the buttons, the minimum is their upper edge. To the left and right of them, it sinks to the lower edge of the area.
float SignLayout::MinYAt(float x) const {
  constexpr float transitionWidth = 300;  // units over which a sign moves down beside the buttons
  const float buttonDistance = std::max(buttons.min.x - x, x - buttons.max.x) - signSize.x / 2 - gap;
  return Lerp(buttons.max.y + gap, below.min.y, Clamp01(buttonDistance / transitionWidth));
}

void SignLayout::PlaceStanding(const SignRow& row) const {
  const float highestCenter = above.max.y - signSize.y / 2 - RowHeight();  // leaves space for the highest row
  for (PartSign* sign : row) sign->center.y = std::min(sign->partPosition.y + HandleOffset(), highestCenter);
}

// The highest signs rise while the standing signs below them appear: with a spaceFraction of .5, they have risen by half.
void SignLayout::PlaceHighest(const SignRow& row, const SignRow& standing) const {
  const float highestCenter = above.max.y - signSize.y / 2;
  for (PartSign* sign : row) {
    const float usualY = sign->partPosition.y + HandleOffset();
    float y = usualY;
    for (const PartSign* lower : standing) {
      const float yAboveLower = lower->center.y + RowHeight();
      y = std::max(y, Lerp(usualY, yAboveLower, lower->spaceFraction));
    }
    sign->center.y = std::min(y, highestCenter);
  }
}
