/*
 * Decides in three stages whether the player meets criteria. The overload for lists splits them
 * into single criteria, the next one fetches the player's values from the profile, and the last
 * one compares values with what is needed. The needed values stay texts until that comparison.
 */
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

// Stops at the first criterion that isn't met. An empty list of criteria counts as met.
bool UnlockCriteriaHelper::IsUnlockCriteriaMet(const Texts& criteria, const Texts& needed1, const Texts& needed2) {
  const auto valueAt = [](const Texts& texts, size_t i) { return i < texts.size() ? texts[i] : ""; };
  for (size_t i = 0; i < criteria.size(); ++i) {
    const auto criterion = EnumHelpers::ToEnum(criteria[i], Criteria::NULL_);
    if (!IsUnlockCriteriaMet(criterion, valueAt(needed1, i), valueAt(needed2, i))) return false;
  }
  return true;
}

bool UnlockCriteriaHelper::IsUnlockCriteriaMet(Criteria criterion, const std::string& needed1, const std::string& needed2) {
  const auto isMetBy = [&](const engine::Value& value1, const engine::Value& value2) {
    return IsUnlockCriteriaMet(criterion, needed1, needed2, value1, value2);
  };
  UserData& user = Storage::User();
  switch (criterion) {
    case Criteria::Ladder: {
      const Row<DLadder> ladder = DLadder::FindLadderFromID(needed1);
      if (!ladder) return false;
      const int completedRaces = user.ProgressData().GetLadderRoundProgress(ladder->id);
      // An empty needed2 must be handled here, because the comparison would read it as 0 and
      // accept a single completed race.
      return needed2.empty() ? completedRaces >= ladder->GetRaceCount() : isMetBy(ladder->id, completedRaces);
    }
    case Criteria::UserLevel: return isMetBy(user.UserLevel(), {});
    case Criteria::Currency: {
      const auto currency = EnumHelpers::ToEnum(needed1, eCurrencyType::None);
      // The currency is passed along as a number because the comparison checks it again before it
      // looks at the amount.
      return isMetBy(int(currency), user.InventoryData().GetCurrencyAmount(currency));
    }
    case Criteria::CarTier:
    case Criteria::CarPI: return false;
    default: return isMetBy({}, {});  // the other criteria don't compare values
  }
}

static double ToNumber(const std::string& text) {  // 0 if it isn't a number
  double number = 0;
  // If the text doesn't begin with a number, from_chars leaves the 0 in place. It ignores what
  // follows a number, so "12x" gives 12, but it accepts no leading space or plus sign.
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

bool UnlockCriteriaHelper::IsUnlockCriteriaMet(Criteria criterion, const std::string& needed1, const std::string& needed2,
    const engine::Value& value1, const engine::Value& value2) {
  switch (criterion) {
    case Criteria::NULL_: return true;
    // Unlike the other limits, this one must be exceeded: with needed2 "3", 3 completed races
    // aren't enough, but 4 are.
    case Criteria::Ladder: return value1.AsText() == needed1 && value2.AsDouble() > ToNumber(needed2);
    case Criteria::Challenge: {
      // The values aren't used here: the challenge itself tells whether the level fits, and an
      // unknown id is never met.
      const auto challenge = Data_Gameplay::Challenges().Item(needed1);
      return challenge && challenge->IsInLevelRange();
    }
    case Criteria::UserLevel:
    case Criteria::CarTier: return value1.AsDouble() >= ToNumber(needed1);
    case Criteria::Currency: {
      const auto currency = EnumHelpers::ToEnum(needed1, eCurrencyType::None);
      return value1.AsInt() == int(currency) && value2.AsDouble() >= ToNumber(needed2);
    }
    case Criteria::CarPI: {
      const bool isRightCar = needed1.empty() || value1.AsText() == needed1;
      // An empty needed2 sets no lower limit, so any performance index will do.
      return isRightCar && (needed2.empty() || value2.AsDouble() >= ToNumber(needed2));
    }
    default: return false;
  }
}
