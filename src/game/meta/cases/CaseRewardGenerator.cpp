#include "game/meta/cases/CaseRewardGenerator.h"
#include <set>
#include "core/RandomNorv.h"
#include "game/data/Definitions.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/data/store/DCurrency.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/services/AnalyticsUtilities.h"

using Analytics::Utilities;
using Items = std::vector<Row<DRewardable>>;

// Returns true if cases can still contain cards of this car, which the player owns. After the last upgrade, that ends when the
// player has more than maxExcessCarCards.
static bool CanUseMoreCards(const UserCarData& car) {
  return !car.IsMaxUpgradeLevel() || car.GetNumberOfCards() <= Data_Upgrades::Settings().Globals()->maxExcessCarCards;
}

bool CaseRewardGenerator::IsCarValidForGeneration(Row<DCase> dCase, Row<DCar> car) {
  const bool isRestricted = dCase->HasCarRestriction();
  if (!car->IsPlayable || (isRestricted && !dCase->ValidateCarRestriction(car))) return false;
  UserData& user = Storage::User();
  if (const auto owned = user.GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include)) return CanUseMoreCards(*owned);

  // The following conditions apply to cars that the player doesn't have yet.
  if (dCase->caseType == eCaseType::IAP) return true;
  if (isRestricted && dCase->mustOwnRestrictedCar) return false;
  const bool ignoresLevel = isRestricted && dCase->restrictedCarIgnoresGarageLevel;
  const bool needsLevel = car->unlockType == eUnlockType::UserLevel && !ignoresLevel;
  if (needsLevel && user.UserLevel() < car->userUnlockLevel) return false;
  const bool isSpecialPrize = car->IsSpecialEventUnlocked() || car->IsHeroUnlocked() || car->IsLeagueUnlocked();
  return !isSpecialPrize;
}

namespace {
// Draws the contents of one case.
struct CaseDraw {
  const Row<DCase> dCase;
  const Row<DVersusBonus> bonus;  // never null
  RewardData& rewards;
  Items candidates{};
  int itemCount = 0;  // different items drawn so far
  int cardCount = 0;  // cards drawn so far
  const Row<DRewardable> cash = Data_Common::CurrencyRewards().Cash(), gold = Data_Common::CurrencyRewards().Gold();

  // ---- chances

  float BonusWeight(eRarity rarity) const {
    switch (rarity) {
      case eRarity::Common: return bonus->totalBonusRarityCommon;
      case eRarity::Uncommon: return bonus->totalBonusRarityUncommon;
      case eRarity::Rare: return bonus->totalBonusRarityRare;
      case eRarity::Epic: return bonus->totalBonusRarityEpic;
      case eRarity::Legendary: return bonus->totalBonusRarityLegendary;
      default: return 0;
    }
  }
  float DropRate(Row<DRewardable> item) const {
    if (item == cash) return dCase->cashDropRate;
    return item == gold ? dCase->goldDropRate : item->GetWeightFromRarity();
  }
  std::vector<float> GetWeights(const Items& items) const {
    std::vector<float> weights;
    for (Row<DRewardable> item : items) {
      const float weight = DropRate(item);
      weights.push_back(weight > 0 ? weight + BonusWeight(item->rarity) : weight);
    }
    return weights;
  }

  // ---- contents

  Items ChooseDifferent(const Items& items, size_t count) const {
    Items chosen;
    std::vector<float> weights = GetWeights(items);
    while (chosen.size() < count) {
      const size_t next = RandomNorv::ChooseByWeight(weights);
      chosen.push_back(items[next]);
      weights[next] = 0;
    }
    return chosen;
  }

  // Returns the cars of a rarity; None: all cars. Without such cars, returns cash and gold.
  Items ItemsOf(eRarity rarity) const {
    Items cars;
    std::ranges::copy_if(candidates, std::back_inserter(cars),
        [&](Row<DRewardable> car) { return rarity == eRarity::None || car->rarity == rarity; });
    return cars.empty() ? Items{cash, gold} : cars;
  }

  // Distributes the cards among 1 to maxItems different items. If the items are cash and gold, a "card" is a unit of money, which
  // Multiply() turns into an amount.
  void AddCards(int maxItems, int totalCards, eRarity rarity) {
    const size_t count = size_t(RandomNorv::RangeWithNewSeed(1, maxItems + 1));
    Items items = ItemsOf(rarity);
    if (items.size() > count) items = ChooseDifferent(items, count);

    std::vector<int> cards(items.size());
    if (items.size() == 1) {
      cards[0] = totalCards;
    } else {
      const std::vector<float> weights = GetWeights(items);
      for (int card = 0; card < totalCards; ++card) ++cards[RandomNorv::ChooseByWeight(weights)];
    }
    for (size_t i = 0; i < items.size(); ++i) {
      if (cards[i] <= 0) continue;
      rewards.AddRewards(items[i], cards[i]);
      ++itemCount;
      cardCount += cards[i];
    }
  }

  // Multiplies the amount that was drawn. RewardData can only add, so this adds the difference.
  void Multiply(Row<DRewardable> currency, float factor) {
    const auto amount = float(rewards.GetCurrenyReward(currency->id));
    rewards.AddRewards(currency, int(std::floor(factor * amount - amount)));
  }
  void AddLeagueBonus(Row<DRewardable> currency, float share) {
    const int amount = rewards.GetCurrenyReward(currency->id);
    rewards.AddRewards(currency, DVersusBonus::ConvertBonusAmount(amount, share) - amount);
  }

  void AddGuaranteedMoney() {
    if (const int minCash = dCase->guaranteedCash; minCash > 0) {  // adds up to a quarter, in steps of 10
      const float extraCash = RandomNorv::RangeWithNewSeed(0.f, .25f * float(minCash));
      rewards.AddRewards(cash, minCash + int(std::nearbyint(extraCash / 10)) * 10);
    }
    rewards.AddRewards(gold, std::max(dCase->guaranteedGold, 0));
  }

  void AddFixedParts() {
    const Row<DCar> car = dCase->fixedPartsCar.empty() ? nullptr : Data_Cars::car().Item(dCase->fixedPartsCar);
    if (!car || !car->IsPlayable) return;
    for (const std::string& id : dCase->fixedParts)
      if (const Row<DPart> part = DPart::FindPart(id); part && DPart::IsPartValidForCar(car, part))
        // The rewards refer to this row, so it has to outlive them.
        rewards.AddRewards(Definitions::Keep(std::make_unique<DCustomiseUnlock>(car, part)), 1);
  }

  // Adds the cards that are missing to the guaranteed number, which includes the league's bonus. They can have any rarity. Does
  // nothing if the case already has all its different items.
  void AddRemainingCards() {
    const int total = CaseRewardGenerator::GetGuaranteedContents(*dCase, bonus).cards;
    const int missingItems = dCase->uniqueCards - itemCount;
    if (missingItems > 0) AddCards(missingItems, total - cardCount, eRarity::None);
  }

  void DrawContents() {
    for (Row<DCar> car : Data_Cars::car())
      if (CaseRewardGenerator::IsCarValidForGeneration(dCase, car)) candidates.push_back(car);
    const struct {
      int maxItems;
      int cards;
      eRarity rarity;
    } passes[] = {
        {dCase->uniqueLegendary, dCase->maxLegendary, eRarity::Legendary},
        {dCase->uniqueEpic, dCase->maxEpic, eRarity::Epic},
        {dCase->uniqueRare, dCase->maxRare, eRarity::Rare},
        {dCase->uniqueUncommon, dCase->maxUncommon, eRarity::Uncommon},
        {dCase->uniqueCommon, dCase->maxCommon, eRarity::Common},
    };
    for (auto& pass : passes)
      if (pass.maxItems > 0) AddCards(pass.maxItems, pass.cards, pass.rarity);
    AddRemainingCards();

    // The order matters: the multipliers apply to drawn money only, the league's bonus also to the guaranteed money.
    const bool hasDrawnItems = !rewards.Inventory().empty();
    const auto settings = Data_Common::Settings().Globals();
    Multiply(cash, settings->casesCashMultiplier);
    Multiply(gold, settings->casesGoldMultiplier);
    AddGuaranteedMoney();
    if (hasDrawnItems) {  // a case that has only fixed amounts gets no bonus
      AddLeagueBonus(cash, bonus->totalBonusCash);
      AddLeagueBonus(gold, bonus->totalBonusGold);
    }
    AddFixedParts();
  }

  // ---- analytics

  void Track() const {
    for (auto& [reward, amount] : rewards.AllRewards()) {
      const Row<DCar> car = dynamic_cast<DCar*>(reward.Get());
      if (car) TrackCards(car, amount);
      else if (reward == cash || reward == gold) TrackMoney(reward, amount);
    }
  }
  void TrackCards(Row<DCar> car, int amount) const {
    const auto owned = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
    Utilities::ClearTransactionCounts();
    Utilities::SetCar(*car);
    Utilities::COUNT = owned ? owned->GetNumberOfCards() : 0;
    Utilities::TYPE = engine::EnumNames<eCaseType>::Of(dCase->caseType);
    Data_Common::Tracking().Event_Metric_Case_CarCard_Reward()->LogEvent({.label = {"Card"}, .value = amount});
  }
  void TrackMoney(Row<DRewardable> currency, int amount) const {
    Utilities::ClearTransactionCounts();
    if (currency == cash) Utilities::TRANSACTION_CASH = amount;
    else Utilities::TRANSACTION_GOLD = amount;
    Utilities::TYPE = engine::EnumNames<eCaseType>::Of(dCase->caseType);
    Data_Common::Tracking().Event_Metric_Case_Currency_Reward()->LogEvent({.label = {currency->id}});
  }
};
}  // namespace

CaseRewardGenerator::GuaranteedContents CaseRewardGenerator::GetGuaranteedContents(const DCase& dCase, Row<DVersusBonus> bonus) {
  if (!bonus) bonus = DVersusBonus::GetPlayerVersusBonus();
  return {DVersusBonus::ConvertBonusAmount(dCase.guaranteedCash, bonus->totalBonusCash),
      DVersusBonus::ConvertBonusAmount(dCase.guaranteedGold, bonus->totalBonusGold),
      DVersusBonus::ConvertBonusAmount(dCase.totalCards, bonus->totalBonusCards)};
}

std::optional<int> CaseRewardGenerator::GetGuaranteedCards(eRarity rarity, const DCase& dCase, Row<DVersusBonus> bonus) {
  std::set<eRarity> availableRarities;
  for (Row<DCar> car : Data_Cars::car())
    if (car->IsPlayable && dCase.ValidateCarRestriction(car)) availableRarities.insert(car->rarity);
  if (!availableRarities.contains(rarity)) return {};
  // With a single rarity, all cards of the case have it. Otherwise, only those that are drawn for this rarity are certain.
  return availableRarities.size() > 1 ? dCase.GetCardsAmountOfRarity(rarity) : GetGuaranteedContents(dCase, bonus).cards;
}

engine::Shared<RewardData> CaseRewardGenerator::GenerateCaseRewards(Row<DCase> dCase, Row<DVersusBonus> bonus) {
  const auto rewards = engine::MakeShared<RewardData>();
  CaseDraw caseDraw{dCase, bonus ? bonus : DVersusBonus::GetPlayerVersusBonus(), *rewards};
  caseDraw.DrawContents();
  caseDraw.Track();
  return rewards;
}
