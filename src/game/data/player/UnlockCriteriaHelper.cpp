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

bool UnlockCriteriaHelper::IsUnlockCriteriaMet(const Texts& criteria, const Texts& needed1, const Texts& needed2) {
  auto valueAt = [](const Texts& texts, size_t i) { return i < texts.size() ? texts[i] : ""; };
  for (size_t i = 0; i < criteria.size(); ++i)
    if (!IsUnlockCriteriaMet(EnumHelpers::ToEnum(criteria[i], Criteria::NULL_), valueAt(needed1, i), valueAt(needed2, i)))
      return false;
  return true;
}

bool UnlockCriteriaHelper::IsUnlockCriteriaMet(Criteria criterion, const std::string& needed1, const std::string& needed2) {
  UserData& user = Storage::User();
  switch (criterion) {
    case Criteria::Ladder: {
      const Row<DLadder> ladder = DLadder::FindLadderFromID(needed1);
      if (!ladder) return false;
      const int allButOne = ladder->GetRaceCount() - 1;  // the player must have completed more races than this
      const std::string races = needed2.empty() ? std::to_string(allButOne) : needed2;
      return IsUnlockCriteriaMet(criterion, needed1, races, ladder->id, user.ProgressData().GetLadderRoundProgress(ladder->id));
    }
    case Criteria::UserLevel: return IsUnlockCriteriaMet(criterion, needed1, needed2, user.UserLevel(), {});
    case Criteria::Currency: {
      const auto currency = EnumHelpers::ToEnum(needed1, eCurrencyType::None);
      return IsUnlockCriteriaMet(criterion, needed1, needed2, int(currency), user.InventoryData().GetCurrencyAmount(currency));
    }
    case Criteria::CarTier:
    case Criteria::CarPI: return false;                                        // these apply to a single car
    default: return IsUnlockCriteriaMet(criterion, needed1, needed2, {}, {});  // the others need no values
  }
}

// For the meaning of the values, see the table in the header.
bool UnlockCriteriaHelper::IsUnlockCriteriaMet(Criteria criterion, const std::string& needed1, const std::string& needed2,
    const engine::Value& value1, const engine::Value& value2) {
  switch (criterion) {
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
