#include "game/data/events/DPrize.h"
#include "game/data/sheets/ui/Copy/General.h"

std::string DPrize::GetPositionExtension(int rank) {
  const std::vector<std::string> endings = UICopy::General_PositionExtensions()->ToArray();  // for 1, 2, 3 and all others
  const int last = rank % 10;
  const bool isTeen = rank >= 11 && rank <= 13;
  return std::to_string(rank) + endings.at(last >= 1 && last <= 3 && !isTeen ? last - 1 : 3);
}
