/*
 * Builds the texts once in the constructor and returns copies by index; the function that built
 * them is kept for indices outside the range.
 */
#include "ui/hud/HUDStrings.h"
#include <stdexcept>
#include "engine/core/Log.h"
#include "engine/text/NumberFormat.h"

namespace UI {

HUDStrings::HUDStrings(int count, StringConstructor stringConstructor) : mStringConstructor(std::move(stringConstructor)) {
  if (count < 1) throw std::out_of_range("count: Value must be greater than zero");
  mStrings.reserve(size_t(count));
  // Uses the member, since the parameter was moved from and may be empty.
  for (int i = 0; i < count; ++i) mStrings.push_back(mStringConstructor(i));
}

// The lambda copies the pattern because Get may call it long after the argument is gone.
HUDStrings::HUDStrings(int count, const std::string& pattern)
    : HUDStrings(count, [pattern](int number) { return engine::FormatNumber(number, pattern); }) {}

std::string HUDStrings::Get(int index) const {
  if (index >= 0 && index < Capacity()) return mStrings[size_t(index)];
  engine::LogWarning("HUDString index is out of range. Consider increasing the capacity of the collection. Capacity:[" +
      std::to_string(Capacity()) + "] + Index:[" + std::to_string(index) + " ]");
  return mStringConstructor(index);
}

}  // namespace UI
