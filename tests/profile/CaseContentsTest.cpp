// The rewards that the game draws for a case.
#include <numeric>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/meta/cases/CaseRewardGenerator.h"
#include "server/CaseOdds.h"
#include "tests/profile/AllCases.h"
#include "tests/profile/Player.h"

// Most tests specify the contents of `chest`, which may hold cards of all cars that the player owns.
struct CaseContents : Player {
  DCase chest;

  CaseContents() {
    Start(existingPlayer);
    chest.restrictedCarType = eCarType::None;  // cards of cars of all types
  }
  auto Draw(Row<DVersusBonus> leagueBonus = nullptr) { return CaseRewardGenerator::GenerateCaseRewards(&chest, leagueBonus); }
  bool MayHold(Row<DCar> car) { return CaseRewardGenerator::IsCarValidForGeneration(&chest, car); }
  static std::map<eRarity, int> CardsByRarity(const RewardData& rewards) {
    std::map<eRarity, int> cards;
    for (auto& [reward, amount] : rewards.AllRewards())
      if (dynamic_cast<DCar*>(reward.Get())) cards[reward->rarity] += amount;
    return cards;
  }
};

// ---- amounts

TEST_F(CaseContents, AreTheSpecifiedNumbersOfCards) {
  chest.uniqueCards = 5;
  chest.totalCards = 60;
  chest.uniqueRare = 1;
  constexpr int guaranteedCards = 9;
  chest.maxRare = guaranteedCards;  // the cards of the one rare car; more rare cars may be drawn by chance
  size_t maxCars = 0;
  for (int draws = 0; draws < 50; ++draws) {
    const auto rewards = Draw();
    std::vector<int> cards;  // number of cards for each car
    for (auto& [reward, amount] : rewards->AllRewards()) {
      const auto car = dynamic_cast<DCar*>(reward.Get());
      if (!car) continue;
      cards.push_back(amount);
      EXPECT_TRUE(MayHold(car)) << car->id;
    }
    maxCars = std::max(maxCars, cards.size());
    EXPECT_EQ(std::accumulate(cards.begin(), cards.end(), 0), 60);
    EXPECT_GE(CardsByRarity(*rewards)[eRarity::Rare], guaranteedCards);
  }
  EXPECT_EQ(maxCars, 5);
}

TEST_F(CaseContents, IncreaseWithTheLeague) {
  chest.uniqueCards = 1;
  chest.totalCards = 60;
  chest.guaranteedGold = 7;
  DVersusBonus league;
  league.totalBonusCards = .5f;
  league.totalBonusGold = 1;
  const auto rewards = Draw(&league);
  int cards = 0;
  for (auto& [rarity, amount] : CardsByRarity(*rewards)) cards += amount;
  EXPECT_EQ(cards, 90);
  EXPECT_EQ(rewards->GetCurrenyReward("Gold"), 14);
}

TEST_F(CaseContents, AreUpToAQuarterMoreThanTheGuaranteedCash) {
  chest.guaranteedCash = 100;
  DVersusBonus generousLeague;
  generousLeague.totalBonusCash = 1;
  std::set<int> amounts;
  for (int draws = 0; draws < 200; ++draws) amounts.insert(Draw(&generousLeague)->GetCurrenyReward("Cash"));
  EXPECT_EQ(amounts, (std::set{100, 110, 120}))
      << "amounts are multiples of 10, and a case with only fixed amounts gets no bonus of the league";
}

// ---- cars

TEST_F(CaseContents, AreForTheCarsOfARestrictedCase) {
  const Row<DCar> owned = Data_Cars::car().civic(), other = Data_Cars::car().challenger1970();
  EXPECT_TRUE(MayHold(owned));
  chest.restrictedCars = {owned->id, other->id};
  EXPECT_TRUE(MayHold(owned));
  EXPECT_FALSE(MayHold(other)) << "the player doesn't own the car";
  chest.mustOwnRestrictedCar = false;
  chest.restrictedCarIgnoresGarageLevel = true;
  EXPECT_TRUE(MayHold(other));
  EXPECT_FALSE(MayHold(Data_Cars::car().escort())) << "the car isn't in the list";
}

TEST_F(CaseContents, AreForCarsThatThePlayersLevelPermits) {
  for (const Row<DCar> car : Data_Cars::car()) {
    const bool needsHigherLevel = car->unlockType == eUnlockType::UserLevel && car->userUnlockLevel > User().UserLevel();
    EXPECT_FALSE(needsHigherLevel && MayHold(car)) << car->id;
  }
}

TEST_F(CaseContents, OfBoughtCasesDoNotDependOnTheLevel) {
  chest.caseType = eCaseType::IAP;
  EXPECT_TRUE(MayHold(Data_Cars::car().challenger1970()));
}

TEST_F(CaseContents, AreNotForACarThatNeedsNoMoreCards) {
  const int enough = Data_Upgrades::Settings().Globals()->maxExcessCarCards;
  for (const int cards : {enough, enough + 1}) {
    Value profile = engine::ReadJson(existingPlayer);
    profile.EditMap()["cars"].EditMap()["g1"].Set("upgrade", 10000);  // the last level, see existingPlayer
    profile.EditMap()["items"].Set("u_civic", cards);
    Start(profile);
    EXPECT_EQ(MayHold(Data_Cars::car().civic()), cards == enough) << cards;
  }
}

// ---- promises to the player

TEST_F(CaseContents, HaveEachRarityAsOftenAsTheHelpSays) {
  constexpr int draws = 2000;
  constexpr double maxError = .06;  // how far a measured share may be from the promised one, after so many draws
  // The help leaves out event cars, whose cards only their owners find.
  Data_Cars::car().escort()->IsPlayable = false;
  for (const std::string id : {"RunnerUp", "Common", "Rare", "Legendary"}) {
    std::map<eRarity, int> casesWith;
    for (int i = 0; i < draws; ++i) {
      const auto rewards = CaseRewardGenerator::GenerateCaseRewards(DCase::GetCase(id), nullptr);
      for (auto& [rarity, cards] : CardsByRarity(*rewards)) ++casesWith[rarity];
    }
    const server::CaseOdds odds = server::CalculateCaseOdds(id, User().UserLevel());
    for (size_t rarity = 0; rarity < odds.size(); ++rarity)  // server::rarities has the order of eRarity
      EXPECT_NEAR(casesWith[eRarity(rarity)] / double(draws), odds[rarity], maxError) << id << ": " << server::rarities[rarity];
  }
}

TEST_F(CaseContents, HaveAtLeastTheGuaranteedCards) {
  for (const Row<DCase> dCase : AllCases()) {
    std::map<eRarity, int> cards = CardsByRarity(*CaseRewardGenerator::GenerateCaseRewards(dCase, nullptr));
    for (int i = int(eRarity::Common); i <= int(eRarity::Legendary); ++i) {
      const auto rarity = eRarity(i);
      EXPECT_GE(cards[rarity], CaseRewardGenerator::GetGuaranteedCards(rarity, *dCase, nullptr).value_or(0))
          << dCase->id << " " << i;
    }
  }
}
