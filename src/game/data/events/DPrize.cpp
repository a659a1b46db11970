#include "game/data/events/DPrize.h"
#include "game/data/sheets/ui/Copy/General.h"

// Returns the index of a rank's ending in the list "st, nd, rd, th", or in that of another language.
static int IndexOfEnding(int rank) {
  constexpr int usualEnding = 3;
  if (DCopy::Language() == DCopy::eLanguage::fr) return rank == 1 ? 0 : usualEnding;  // "1er", but "21e"
  const int lastDigit = rank % 10;
  const bool isTeen = rank / 10 % 10 == 1;  // "11th", "112th"
  return lastDigit >= 1 && lastDigit <= 3 && !isTeen ? lastDigit - 1 : usualEnding;
}

std::string DPrize::GetPositionExtension(int rank) {
  const std::vector<std::string> endings = UICopy::General_PositionExtensions()->ToArray();
  return std::to_string(rank) + endings.at(size_t(IndexOfEnding(rank)));
}
