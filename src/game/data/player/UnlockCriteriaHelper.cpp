#include "game/data/player/UnlockCriteriaHelper.h"
#include <charconv>
#include "core/extensions/EnumHelpers.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DLadder.h"

using Criteria = eUnlockCriteria;

static double ToNumber(const std::string& text) {  // 0 if it isn't a number
  double number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

bool UnlockCriteriaHelper::IsUnlockCriteriaMet(const Texts& criteria, const Texts& values1, const Texts& values2) {
  auto valueAt = [](const Texts& texts, size_t i) { return i < texts.size() ? texts[i] : ""; };
  for (size_t i = 0; i < criteria.size(); ++i)
    if (!IsUnlockCriteriaMet(EnumHelpers::ToEnum(criteria[i], Criteria::NULL_), valueAt(values1, i), valueAt(values2, i)))
      return false;
  return true;
}

bool UnlockCriteriaHelper::IsUnlockCriteriaMet(Criteria criteria, const std::string& value1, const std::string& value2) {
  UserData& user = Storage::User();
  switch (criteria) {
    case Criteria::NULL_: return true;
    case Criteria::Ladder: {
      const Row<DLadder> ladder = DLadder::FindLadderFromID(value1);
      if (!ladder) return false;
      const std::string races = value2.empty() ? std::to_string(ladder->GetRaceCount() - 1) : value2;
      return IsUnlockCriteriaMet(criteria, value1, races, value1, user.ProgressData().GetLadderRoundProgress(value1));
    }
    case Criteria::Challenge: return IsUnlockCriteriaMet(criteria, value1, value2, value1, {});
    case Criteria::UserLevel: return IsUnlockCriteriaMet(criteria, value1, value2, user.UserLevel(), {});
    case Criteria::Currency: {
      const auto currency = EnumHelpers::ToEnum(value1, eCurrencyType::None);
      return IsUnlockCriteriaMet(criteria, value1, value2, int(currency), user.InventoryData().GetCurrencyAmount(currency));
    }
    default: return false;
  }
}

bool UnlockCriteriaHelper::IsUnlockCriteriaMet(Criteria criteria, const std::string& needed1, const std::string& needed2,
    const engine::Value& value1, const engine::Value& value2) {
  switch (criteria) {
    case Criteria::NULL_: return true;
    case Criteria::Ladder: return needed1 == value1.AsText() && ToNumber(needed2) < value2.AsDouble();
    case Criteria::Challenge: {
      const auto challenge = Data_Gameplay::Challenges().Item(needed1);
      return challenge && challenge->IsInLevelRange();
    }
    case Criteria::UserLevel:
    case Criteria::CarTier: return value1.AsDouble() >= ToNumber(needed1);
    case Criteria::Currency:
      return int(EnumHelpers::ToEnum(needed1, eCurrencyType::None)) == value1.AsInt() && value2.AsDouble() >= ToNumber(needed2);
    case Criteria::CarPI:
      return (needed1.empty() || needed1 == value1.AsText()) && (needed2.empty() || value2.AsDouble() >= ToNumber(needed2));
    default: return false;
  }
}
