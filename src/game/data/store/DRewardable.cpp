#include "game/data/store/DRewardable.h"
#include "core/QuonLog.h"
#include "core/RandomNorv.h"
#include "core/extensions/EnumHelpers.h"
#include "engine/core/Clock.h"
#include "engine/interface/Graphics.h"
#include "game/data/Definitions.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/RarityWeights.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/upgrades/Powerups.h"
#include "game/data/store/Prices.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIColors.h"

using Importance = QuonLog::Importance;

std::string DRewardable::GetIcon(IconType) const { return Assets::iconMissingSprite; }
void DRewardable::GetIconAsync(engine::Ref<engine::Image> image, IconType type) const {
  if (image) image->SetSprite(GetIcon(type));
}

float DRewardable::GetWeightFromRarity() const {
  const auto& weights = Data_Common::RarityWeights();
  const bool hasWeight = int(rarity) >= 0 && int(rarity) < weights.Length();  // the sheet is in the order of eRarity
  return hasWeight ? weights.Item(int(rarity))->randomWeight : 0;
}

std::string DRewardable::ToString() const {
  return "DRewardable - Name: " + Name() + " Type: " + std::string(engine::EnumNames<eRewardType>::Of(rewardType));
}

engine::Color DRewardable::GetRarityColor(eRarity rarity) {
  switch (rarity) {
    case eRarity::Uncommon: return UIColors::Performance;
    case eRarity::Rare: return UIColors::Custom;
    case eRarity::Epic: return UIColors::Epic;
    case eRarity::Legendary: return UIColors::Legendary;
    default: return UIColors::Stock;
  }
}

// Returns false for values that select several rarities.
static bool IsSingleRarity(eRarity rarity) { return rarity >= eRarity::Common && rarity <= eRarity::Legendary; }

std::string DRewardable::GetNameOfRarity(eRarity rarity) {
  return UICopy::General_Rarity()->ToArray().at(int(IsSingleRarity(rarity) ? rarity : eRarity::Common));
}

// ---- rewards by name

Row<DRewardable> DRewardable::FindRewardOfType(eRewardType type, const std::string& id) {
  if (auto rarity = engine::EnumNames<eRarity>::Find(id)) return CreateGeneric(type, *rarity);
  switch (type) {
    case eRewardType::Currency: return Data_Common::CurrencyRewards().Item(id);
    case eRewardType::CustomisationPart: return DPart::FindPart(id);
    case eRewardType::Powerup: return Data_Upgrades::Powerups().Item(id);
    case eRewardType::Car: return Data_Cars::car().Item(id);
    default: QuonLog::LogError("Reward " + id + " is unknown"); return nullptr;
  }
}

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
  reward->id = "Generic_" + std::string(engine::EnumNames<eRarity>::Of(IsSingleRarity(rarity) ? rarity : eRarity::Common));
  reward->rewardType = type;
  reward->rarity = rarity;
  reward->IsGeneric = true;
  return reward;
}

Row<DRewardable> DRewardable::GetRewardForCurrency(eCurrencyType currency) {
  const auto& rewards = Data_Common::CurrencyRewards();
  return int(currency) >= 0 && int(currency) < rewards.Length() ? rewards.Item(int(currency)) : nullptr;
}

static void WarnOfNoRewards() { QuonLog::LogWarning("Rewards were not defined", Importance::Beta); }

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
  for (size_t i = 0; i < rewards.size(); ++i) {
    const float chance = chances.empty() ? 1 : chances.at(i);
    if (!rewards[i] || amounts.at(i) == 0 || chance <= 0) continue;
    // Without chances, the player gets every entry, so there is no need to merge equal entries.
    const auto equal = std::ranges::find_if(
        valid, [&](auto& other) { return !chances.empty() && other.reward == rewards[i] && other.chance == chance; });
    if (equal != valid.end()) equal->amount += amounts[i];
    else valid.push_back({rewards[i], amounts[i], chance});
  }

  rewards.clear();
  amounts.clear();
  for (const ValidReward& entry : valid) {
    rewards.push_back(entry.reward);
    amounts.push_back(entry.amount);
  }
}

// ---- choosing at random

Row<DRewardable> DRewardable::FindRandomRewardableOfRarity(eRewardType type, eRarity rarity) {
  auto choose = [&](const auto& sheet) { return FindRandomRewardableOfRarity(rarity, sheet.ToArray().List()); };
  switch (type) {
    case eRewardType::Powerup: return choose(Data_Upgrades::Powerups());
    case eRewardType::Car: return choose(Data_Cars::car());
    case eRewardType::CustomisationPart: {
      const Row<DCar> car = choose(Data_Cars::car());
      const Row<DPart> part = car ? FindRandomRewardableOfRarity(rarity, DPart::GetPartsForCar(car)) : nullptr;
      return part ? Definitions::Keep(std::make_unique<DCustomiseUnlock>(car, part)) : nullptr;
    }
    default: return nullptr;
  }
}

size_t DRewardable::ChooseByWeight(const std::vector<float>& weights) { return RandomNorv::ChooseByWeight(weights); }

bool DRewardable::IsOfRarity(eRarity rarity, eRarity selector) {  // selector: a rarity, or a value that selects several
  switch (selector) {
    case eRarity::UncommonOrLower: return rarity <= eRarity::Uncommon;
    case eRarity::RareOrLower: return rarity <= eRarity::Rare;
    case eRarity::EpicOrLower: return rarity <= eRarity::Epic;
    case eRarity::UncommonOrHigher: return rarity >= eRarity::Uncommon;
    case eRarity::RareOrHigher: return rarity >= eRarity::Rare;
    case eRarity::EpicOrHigher: return rarity >= eRarity::Epic;
    default: return int(selector) < 0 || rarity == selector;
  }
}

int DRewardable::CalculateRushCost(int64_t ticksRemaining) {
  const auto settings = Data_Common::Settings().Globals();
  constexpr int64_t ticksPerMinute = 60 * engine::Clock::TicksPerSecond;
  const float seconds = std::ceil(float(ticksRemaining) / ticksPerMinute * 60);  // converts to minutes first, like the server
  return Prices::Rush(seconds, settings->rushGoldPerMinute, settings->minRushGoldCost);
}
