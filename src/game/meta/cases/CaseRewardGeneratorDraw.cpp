#include "core/RandomNorv.h"
#include "game/data/Definitions.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/store/DCurrency.h"
#include "game/meta/cases/CaseRewardGenerator.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/services/AnalyticsUtilities.h"

using Analytics::Utilities;

namespace {

// Draws the contents of one case: first a certain number of cards of each rarity, then the remaining cards, then money and parts.
class CaseDraw {
 public:
  CaseDraw(Row<DCase> dCase, Row<DVersusBonus> bonus) : dCase(dCase), bonus(bonus) {
    for (Row<DCar> car : Data_Cars::car())
      if (CaseRewardGenerator::IsCarValidForGeneration(dCase, car)) permittedCars.push_back(car);
  }

  engine::Shared<RewardData> Draw() {
    AddCardsOfEachRarity();
    AddRemainingCards();
    const bool hasDrawnItems = !rewards->Inventory().empty();
    // The order matters: the league's bonus also applies to the guaranteed money, the multipliers don't.
    MultiplyDrawnMoney();
    AddGuaranteedMoney();
    if (hasDrawnItems) AddLeagueBonusToMoney();  // a case that has only fixed amounts gets no bonus
    AddFixedParts();
    return rewards;
  }

 private:
  using Items = std::vector<Row<DRewardable>>;  // cars, or cash and gold

  // ---- cards

  void AddCardsOfEachRarity() {
    const struct {
      eRarity rarity;
      int maxCars;
      int cards;
    } groups[] = {
        {eRarity::Legendary, dCase->uniqueLegendary, dCase->maxLegendary},
        {eRarity::Epic, dCase->uniqueEpic, dCase->maxEpic},
        {eRarity::Rare, dCase->uniqueRare, dCase->maxRare},
        {eRarity::Uncommon, dCase->uniqueUncommon, dCase->maxUncommon},
        {eRarity::Common, dCase->uniqueCommon, dCase->maxCommon},
    };
    for (const auto& [rarity, maxCars, cards] : groups)
      if (maxCars > 0) AddCards(PermittedCarsOf(rarity), maxCars, cards);
  }

  // Adds the cards that are missing to the total, which includes the league's bonus. They can have any rarity. A case that already
  // has all its different cars gets no further cards.
  void AddRemainingCards() {
    const int totalCards = CaseRewardGenerator::GetGuaranteedContents(*dCase, bonus).cards;
    const int missingCars = dCase->uniqueCards - itemCount;
    if (missingCars > 0) AddCards(permittedCars, missingCars, totalCards - cardCount);
  }

  Items PermittedCarsOf(eRarity rarity) const {
    Items cars;
    std::ranges::copy_if(permittedCars, std::back_inserter(cars), [&](Row<DRewardable> car) { return car->rarity == rarity; });
    return cars;
  }

  // Distributes the cards among some of the cars, at least one and at most maxCars. If there are no cars to choose from, the case
  // gets units of cash and gold instead, which MultiplyDrawnMoney turns into amounts.
  void AddCards(const Items& cars, int maxCars, int totalCards) {
    const int count = RandomNorv::RangeWithNewSeed(1, maxCars + 1);
    const Items items = DrawItems(cars.empty() ? Items{cash, gold} : cars, size_t(count));
    const std::vector<int> cards = Distribute(totalCards, items);
    for (size_t i = 0; i < items.size(); ++i) {
      if (cards[i] <= 0) continue;
      rewards->AddRewards(items[i], cards[i]);
      ++itemCount;
      cardCount += cards[i];
    }
  }

  Items DrawItems(const Items& items, size_t count) const {
    if (items.size() <= count) return items;
    Items drawn;
    std::vector<float> weights = WeightsOf(items);
    while (drawn.size() < count) {
      const size_t next = RandomNorv::ChooseByWeight(weights);
      drawn.push_back(items[next]);
      weights[next] = 0;  // each item is drawn once
    }
    return drawn;
  }

  // Returns the number of cards for each item.
  std::vector<int> Distribute(int totalCards, const Items& items) const {
    if (items.size() == 1) return {totalCards};
    std::vector<int> cards(items.size());
    const std::vector<float> weights = WeightsOf(items);
    for (int card = 0; card < totalCards; ++card) ++cards[RandomNorv::ChooseByWeight(weights)];
    return cards;
  }

  std::vector<float> WeightsOf(const Items& items) const {
    std::vector<float> weights;
    for (Row<DRewardable> item : items) {
      float weight = DropRate(item);
      if (weight > 0) weight += BonusWeight(item->rarity);  // 0: the item is never drawn
      weights.push_back(weight);
    }
    return weights;
  }
  float DropRate(Row<DRewardable> item) const {
    if (item == cash) return dCase->cashDropRate;
    if (item == gold) return dCase->goldDropRate;
    return item->GetWeightFromRarity();
  }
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

  // ---- money. RewardData can only add, so these functions add the difference to the new amount.

  void MultiplyDrawnMoney() {
    const auto settings = Data_Common::Settings().Globals();
    Multiply(cash, settings->casesCashMultiplier);
    Multiply(gold, settings->casesGoldMultiplier);
  }
  void Multiply(Row<DRewardable> currency, float factor) {
    const auto amount = float(rewards->GetCurrenyReward(currency->id));
    rewards->AddRewards(currency, int(std::floor(factor * amount - amount)));
  }

  // Players get up to a quarter more than the guaranteed cash, in steps of 10.
  void AddGuaranteedMoney() {
    if (const int minCash = dCase->guaranteedCash; minCash > 0) {
      const float extraCash = RandomNorv::RangeWithNewSeed(0.f, .25f * float(minCash));
      rewards->AddRewards(cash, minCash + int(std::nearbyint(extraCash / 10)) * 10);
    }
    if (dCase->guaranteedGold > 0) rewards->AddRewards(gold, dCase->guaranteedGold);
  }

  void AddLeagueBonusToMoney() {
    AddLeagueBonus(cash, bonus->totalBonusCash);
    AddLeagueBonus(gold, bonus->totalBonusGold);
  }
  void AddLeagueBonus(Row<DRewardable> currency, float share) {
    const int amount = rewards->GetCurrenyReward(currency->id);
    rewards->AddRewards(currency, DVersusBonus::ConvertBonusAmount(amount, share) - amount);
  }

  // ---- parts

  void AddFixedParts() {
    const Row<DCar> car = dCase->fixedPartsCar.empty() ? nullptr : Data_Cars::car().Item(dCase->fixedPartsCar);
    if (!car || !car->IsPlayable) return;
    for (const std::string& id : dCase->fixedParts) {
      const Row<DPart> part = DPart::FindPart(id);
      if (!part || !DPart::IsPartValidForCar(car, part)) continue;
      // The rewards refer to this row, so it has to outlive them.
      rewards->AddRewards(Definitions::Keep(std::make_unique<DCustomiseUnlock>(car, part)), 1);
    }
  }

  const Row<DCase> dCase;
  const Row<DVersusBonus> bonus;
  const Row<DRewardable> cash = Data_Common::CurrencyRewards().Cash();
  const Row<DRewardable> gold = Data_Common::CurrencyRewards().Gold();
  Items permittedCars;

  const engine::Shared<RewardData> rewards = engine::MakeShared<RewardData>();
  int itemCount = 0;  // different cars drawn so far; cash and gold count, too
  int cardCount = 0;
};

}  // namespace

// ---- analytics

static void TrackCards(const DCase& dCase, Row<DCar> car, int amount) {
  const auto owned = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  Utilities::ClearTransactionCounts();
  Utilities::SetCar(*car);
  Utilities::COUNT = owned ? owned->GetNumberOfCards() : 0;
  Utilities::TYPE = engine::EnumNames<eCaseType>::Of(dCase.caseType);
  Data_Common::Tracking().Event_Metric_Case_CarCard_Reward()->LogEvent({.label = {"Card"}, .value = amount});
}

static void TrackMoney(const DCase& dCase, const DCurrency& currency, int amount) {
  Utilities::ClearTransactionCounts();
  if (currency.currencyType == eCurrencyType::Cash) Utilities::TRANSACTION_CASH = amount;
  else Utilities::TRANSACTION_GOLD = amount;
  Utilities::TYPE = engine::EnumNames<eCaseType>::Of(dCase.caseType);
  Data_Common::Tracking().Event_Metric_Case_Currency_Reward()->LogEvent({.label = {currency.id}});
}

static void TrackContents(const DCase& dCase, const RewardData& rewards) {
  for (auto& [reward, amount] : rewards.AllRewards()) {
    if (const Row<DCar> car = dynamic_cast<DCar*>(reward.Get())) TrackCards(dCase, car, amount);
    else if (const auto* currency = dynamic_cast<const DCurrency*>(reward.Get())) TrackMoney(dCase, *currency, amount);
  }
}

engine::Shared<RewardData> CaseRewardGenerator::GenerateCaseRewards(Row<DCase> dCase, Row<DVersusBonus> bonus) {
  const auto rewards = CaseDraw(dCase, bonus ? bonus : DVersusBonus::GetPlayerVersusBonus()).Draw();
  TrackContents(*dCase, *rewards);
  return rewards;
}
