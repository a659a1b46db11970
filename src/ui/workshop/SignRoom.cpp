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
  for (PartSign* sign : hanging) sign->middle.y = std::max(sign->part.y - reach, LowestAt(sign->middle.x) + size.y / 2);
  for (PartSign* sign : standing) sign->middle.y = std::min(sign->part.y + reach, above.max.y - size.y / 2 - step);
  for (PartSign* sign : highest) {
    const float usual = sign->part.y + reach;
    sign->middle.y = usual;
    for (const PartSign* lower : standing)
      sign->middle.y = std::max(sign->middle.y, Lerp(usual, lower->middle.y + step, lower->share));
    sign->middle.y = std::min(sign->middle.y, above.max.y - size.y / 2);
  }
}

// Each as near to its part as the others allow: signs that would lie over one another stand together round the middle of their parts.
void SignRoom::SetSideBySide(Signs& row, const Box& room) const {
  std::ranges::stable_sort(row, {}, &PartSign::order);
  std::vector<float> before;  // what each and those on its left take, up to its middle
  float taken = 0;
  for (const PartSign* sign : row) {
    const float half = sign->share * (size.x + gap) / 2;
    before.push_back(taken + half);
    taken += 2 * half;
  }
  const auto beginOf = [&](size_t first, size_t last) {  // these, if they stood together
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
      float least = INFINITY;
      for (size_t last = i; last < row.size(); ++last) least = std::min(least, beginOf(first, last));
      begin = std::max(begin, least);
    }
    row[i]->middle.x = Clamp(begin, room.min.x, std::max(room.min.x, room.max.x - taken)) + before[i];
  }
}

// Where a sign with its middle there may end: above the buttons, or beside them.
float SignRoom::LowestAt(float x) const {
  constexpr float wayDown = 300;  // on which it gives way
  const float beside = std::max(buttons.min.x - x, x - buttons.max.x) - size.x / 2 - gap;
  return Lerp(buttons.max.y + gap, below.min.y, Clamp01(beside / wayDown));
}
