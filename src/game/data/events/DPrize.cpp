#include "game/data/events/DPrize.h"
#include "game/data/sheets/ui/Copy/General.h"

std::string DPrize::GetPositionExtension(int rank) {
  const std::vector<std::string> endings = UICopy::General_PositionExtensions()->ToArray();  // for 1, 2, 3 and all others
  const int lastDigit = rank % 10;
  const bool isTeen = rank / 10 % 10 == 1;  // "11th", "112th"
  bool hasOwnEnding = lastDigit >= 1 && lastDigit <= 3 && !isTeen;
  if (DCopy::Language() == DCopy::eLanguage::fr) hasOwnEnding = rank == 1;  // "1er", but "21e"
  return std::to_string(rank) + endings.at(hasOwnEnding ? lastDigit - 1 : 3);
}
