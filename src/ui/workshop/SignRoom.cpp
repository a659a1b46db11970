#include "ui/workshop/SignRoom.h"
#include <algorithm>
#include "engine/core/Maths.h"

using namespace engine;

void SignRoom::Arrange(std::vector<PartSign>& signs) const {
  const auto inRow = [&](PartSign::Row row) {
    Signs found;
    for (PartSign& sign : signs)
      if (sign.row == row) found.push_back(&sign);
    return found;
  };
  Signs hanging = inRow(PartSign::Row::Hanging), standing = inRow(PartSign::Row::Standing), highest = inRow(PartSign::Row::Highest);
  SetSideBySide(hanging, below);
  SetSideBySide(standing, above);
  SetSideBySide(highest, above);

  const float reach = handle + size.y / 2, step = size.y + gap;
  for (PartSign* sign : hanging) sign->middle.y = std::max(sign->part.y - reach, GetMinY(sign->middle.x) + size.y / 2);
  for (PartSign* sign : standing) sign->middle.y = std::min(sign->part.y + reach, above.max.y - size.y / 2 - step);
  for (PartSign* sign : highest) {
    const float defaultY = sign->part.y + reach;
    sign->middle.y = defaultY;
    for (const PartSign* lower : standing)
      sign->middle.y = std::max(sign->middle.y, Lerp(defaultY, lower->middle.y + step, lower->share));
    sign->middle.y = std::min(sign->middle.y, above.max.y - size.y / 2);
  }
}

// Places each sign as close to its part as the others allow: signs that would overlap form a group around the centre of their
// parts. This is an isotonic regression, solved by its min-max formula.
void SignRoom::SetSideBySide(Signs& row, const Box& room) const {
  std::ranges::stable_sort(row, {}, &PartSign::order);
  std::vector<float> before;  // for each sign, the width taken up to its centre
  float taken = 0;
  for (const PartSign* sign : row) {
    const float half = sign->share * (size.x + gap) / 2;
    before.push_back(taken + half);
    taken += 2 * half;
  }
  const auto beginOf = [&](size_t first, size_t last) {  // beginning of the group that these signs would form
    float sum = 0, weight = 0;
    for (size_t i = first; i <= last; ++i) {
      sum += row[i]->share * (row[i]->part.x - before[i]);
      weight += row[i]->share;
    }
    return sum / weight;
  };
  for (size_t i = 0; i < row.size(); ++i) {
    float begin = -INFINITY;
    for (size_t first = 0; first <= i; ++first) {
      float minBegin = INFINITY;
      for (size_t last = i; last < row.size(); ++last) minBegin = std::min(minBegin, beginOf(first, last));
      begin = std::max(begin, minBegin);
    }
    row[i]->middle.x = Clamp(begin, room.min.x, std::max(room.min.x, room.max.x - taken)) + before[i];
  }
}

// Returns the minimum y for a sign centred at x: above the buttons, or further down beside them.
float SignRoom::GetMinY(float x) const {
  constexpr float transitionWidth = 300;  // units over which a sign moves down beside the buttons
  const float beside = std::max(buttons.min.x - x, x - buttons.max.x) - size.x / 2 - gap;
  return Lerp(buttons.max.y + gap, below.min.y, Clamp01(beside / transitionWidth));
}
