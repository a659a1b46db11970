/*
 * Turns the text cells of a sheet into reward rows. Type names become eRewardType, then
 * FindRewardOfType looks up the id in the sheet of that type, or builds a generic reward if the id
 * names a rarity. The list version resolves each entry this way and then passes the result to the
 * second overload, which drops unusable entries and merges equal ones. Rewards, amounts and
 * chances are parallel lists, matched by index.
 */
#include "core/QuonLog.h"
#include "core/extensions/EnumHelpers.h"
#include "game/data/Definitions.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/upgrades/Powerups.h"
#include "game/data/store/DRewardable.h"

// ---- not called by the game yet

Row<DRewardable> DRewardable::FindRewardOfType(eRewardType type, const std::string& id) {
  // Names of rarities take precedence over ids, whatever the type, so a row whose id equals such a
  // name can't be found here.
  if (auto rarity = engine::EnumNames<eRarity>::Find(id)) return CreateGeneric(type, *rarity);
  switch (type) {
    case eRewardType::Currency: return Data_Common::CurrencyRewards().Item(id);
    case eRewardType::CustomisationPart: return DPart::FindPart(id);
    case eRewardType::Powerup: return Data_Upgrades::Powerups().Item(id);
    case eRewardType::Car: return Data_Cars::car().Item(id);
    default: QuonLog::LogError("Reward " + id + " is unknown"); return nullptr;
  }
}

// The object needs the concrete class of its type, since callers may use the row as that class and
// virtual functions such as GetIcon depend on it.
static std::unique_ptr<DRewardable> MakeOfType(eRewardType type) {
  switch (type) {
    case eRewardType::Currency: return std::make_unique<DCurrency>();
    case eRewardType::CustomisationPart: return std::make_unique<DPart>();
    case eRewardType::Powerup: return std::make_unique<DPowerup>();
    case eRewardType::Car: return std::make_unique<DCar>();
    default: return std::make_unique<DRewardable>();
  }
}

Row<DRewardable> DRewardable::CreateGeneric(eRewardType type, eRarity rarity) {
  Row<DRewardable> reward = Definitions::Keep(MakeOfType(type));
  // Only the id falls back to Common. A generic reward for RareOrHigher is called Generic_Common,
  // but its rarity stays RareOrHigher.
  reward->id = "Generic_" + std::string(engine::EnumNames<eRarity>::Of(IsSingleRarity(rarity) ? rarity : eRarity::Common));
  reward->rewardType = type;
  reward->rarity = rarity;
  reward->IsGeneric = true;
  return reward;
}

// ---- names from the cells of a sheet

static void WarnOfNoRewards() { QuonLog::LogWarning("Rewards were not defined", QuonLog::Importance::Beta); }

// An unknown type name becomes None, which FindRewardOfType logs as an error unless the id is the
// name of a rarity.
Row<DRewardable> DRewardable::ParseAndValidateSheetsReward(const std::string& rewardType, const std::string& rewardID) {
  if (!rewardType.empty()) return FindRewardOfType(EnumHelpers::ToEnum(rewardType, eRewardType::None), rewardID);
  WarnOfNoRewards();
  return nullptr;
}

void DRewardable::ParseAndValidateSheetsRewards(const std::vector<std::string>& types, const std::vector<std::string>& ids,
    Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& chances) {
  rewards.clear();
  if (types.empty()) {
    WarnOfNoRewards();
    amounts.clear();
    return;
  }
  // Rewards that aren't found are added as null, which keeps the indices in step with amounts and
  // chances until the validation removes them. There must be at least as many ids as types, or
  // at() throws.
  for (size_t i = 0; i < types.size(); ++i)
    rewards.push_back(FindRewardOfType(EnumHelpers::ToEnum(types[i], eRewardType::None), ids.at(i)));
  ParseAndValidateSheetsRewards(rewards, amounts, chances);
}

void DRewardable::ParseAndValidateSheetsRewards(Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& chances) {
  struct ValidReward {
    Row<DRewardable> reward;
    int amount;
    float chance;
  };
  std::vector<ValidReward> valid;
  // Without chances, the player gets every entry, so there is no need to merge equal entries.
  const auto findEqual = [&](Row<DRewardable> reward, float chance) {
    const auto isEqual = [&](const ValidReward& other) { return other.reward == reward && other.chance == chance; };
    return chances.empty() ? valid.end() : std::ranges::find_if(valid, isEqual);
  };
  // Example: the same reward with amounts 5, 3 and 2 and chances 0.2, 0.2 and 0.5 becomes two
  // entries, 8 at 0.2 and 2 at 0.5. Without chances all three stay.
  for (size_t i = 0; i < rewards.size(); ++i) {
    const float chance = chances.empty() ? 1 : chances.at(i);
    // Null rewards are tested first, so their amounts aren't read. For the others, at() throws if
    // amounts is too short.
    if (!rewards[i] || amounts.at(i) == 0 || chance <= 0) continue;
    const auto equal = findEqual(rewards[i], chance);
    if (equal != valid.end()) equal->amount += amounts[i];
    else valid.push_back({rewards[i], amounts[i], chance});
  }

  // The lists are the input of the loop above, so they can be replaced only now. Entries keep the
  // order in which they first appeared.
  rewards.clear();
  amounts.clear();
  for (const ValidReward& entry : valid) {
    rewards.push_back(entry.reward);
    amounts.push_back(entry.amount);
  }
}
