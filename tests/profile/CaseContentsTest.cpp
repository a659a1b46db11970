// The rewards that the game draws for a case.
#include <map>
#include <set>
#include <vector>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/meta/cases/CaseRewardGenerator.h"
#include "server/CaseOdds.h"
#include "tests/profile/AllCases.h"
#include "tests/profile/Player.h"

// A player who owns a civic and an escort, and an empty case. Most tests specify what `chest` contains.
struct CaseContents : Player {
  struct CardsOfCar {
    Row<DCar> car;
    int cards;
  };

  // Draw and MayHold pass this case by its address, so a test can change it between two calls and
  // the next call sees the new values.
  DCase chest;

  CaseContents() { Start(existingPlayer); }
  // leagueBonus: null for the bonus of the player's league
  auto Draw(Row<DVersusBonus> leagueBonus = nullptr) { return CaseRewardGenerator::GenerateCaseRewards(&chest, leagueBonus); }
  // Asks the generator's own filter about a single car, which gives a definite answer without any
  // random draw.
  bool MayHold(Row<DCar> car) { return CaseRewardGenerator::IsCarValidForGeneration(&chest, car); }

  static std::vector<CardsOfCar> ListCards(const RewardData& rewards) {
    std::vector<CardsOfCar> list;
    // The rewards mix cars with currencies. The cast gives null for whatever isn't a car, so cash
    // and gold are left out of the counts.
    for (auto& [reward, amount] : rewards.AllRewards())
      if (const Row<DCar> car = dynamic_cast<DCar*>(reward.Get())) list.push_back({car, amount});
    return list;
  }
  static int CountCards(const RewardData& rewards) {
    int total = 0;
    for (auto& [car, cards] : ListCards(rewards)) total += cards;
    return total;
  }
  // Rarities without cards get no entry. Loops over the result therefore meet just the rarities
  // that the case holds, while operator[] gives 0 for the others.
  static std::map<eRarity, int> CountCardsByRarity(const RewardData& rewards) {
    std::map<eRarity, int> totals;
    for (auto& [car, cards] : ListCards(rewards)) totals[car->rarity] += cards;
    return totals;
  }
};

// ---- amounts

// A case with 60 cards for up to 5 cars. At least 9 of the cards are for a rare car.
struct CaseWithRareCards : CaseContents {
  static constexpr int maxCars = 5;
  static constexpr int totalCards = 60;
  static constexpr int guaranteedRareCards = 9;

  CaseWithRareCards() {
    chest.uniqueCards = maxCars;
    chest.totalCards = totalCards;
    chest.uniqueRare = 1;
    chest.maxRare = guaranteedRareCards;  // in spite of its name, this isn't a limit
  }
};

TEST_F(CaseWithRareCards, HasTheSpecifiedNumberOfCards) {
  size_t mostCars = 0;
  for (int draws = 0; draws < 50; ++draws) {
    const auto rewards = Draw();
    EXPECT_EQ(CountCards(*rewards), totalCards);
    // A draw may have fewer cars than permitted, so only the highest number of all draws is
    // compared. Equality with 5 means that no draw had more and that at least one reached the
    // limit.
    mostCars = std::max(mostCars, ListCards(*rewards).size());
  }
  EXPECT_EQ(mostCars, maxCars);
}

TEST_F(CaseWithRareCards, HasTheGuaranteedRareCards) {
  // If a draw has no rare card, operator[] returns 0, which is below 9 and fails.
  for (int draws = 0; draws < 50; ++draws) EXPECT_GE(CountCardsByRarity(*Draw())[eRarity::Rare], guaranteedRareCards);
}

TEST_F(CaseWithRareCards, HasOnlyCardsOfPermittedCars) {
  for (int draws = 0; draws < 50; ++draws)
    for (auto& [car, cards] : ListCards(*Draw())) EXPECT_TRUE(MayHold(car)) << car->id;
}

TEST_F(CaseContents, IncreaseWithTheLeague) {
  chest.uniqueCards = 1;
  chest.totalCards = 60;
  chest.guaranteedGold = 7;
  DVersusBonus league;
  league.totalBonusCards = .5f;
  league.totalBonusGold = 1;
  const auto rewards = Draw(&league);
  // The league adds its share to the case's own amounts: 60 cards * (1 + .5) = 90, and 7 gold * (1
  // + 1) = 14.
  EXPECT_EQ(CountCards(*rewards), 90);
  EXPECT_EQ(rewards->GetCurrenyReward("Gold"), 14);
}

TEST_F(CaseContents, WithoutCardsDoNotIncreaseWithTheLeague) {
  chest.guaranteedGold = 7;
  DVersusBonus league;
  league.totalBonusGold = 1;
  // The same league would double the gold to 14 if the case had cards. Without any, the gold stays
  // at 7.
  EXPECT_EQ(Draw(&league)->GetCurrenyReward("Gold"), 7);
}

TEST_F(CaseContents, AreUpToAQuarterMoreThanTheGuaranteedCash) {
  chest.guaranteedCash = 100;
  std::set<int> amounts;
  for (int draws = 0; draws < 200; ++draws) amounts.insert(Draw()->GetCurrenyReward("Cash"));
  // A quarter more than 100 is 125, and the highest multiple of 10 up to there is 120. Comparing
  // whole sets also requires each of the three amounts to turn up, which is why there are so many
  // draws.
  EXPECT_EQ(amounts, (std::set{100, 110, 120})) << "amounts are multiples of 10";
}

// ---- permitted cars

TEST_F(CaseContents, AreOnlyForTheCarsOfARestrictedCase) {
  chest.restrictedCars = {Data_Cars::car().civic()->id};
  EXPECT_TRUE(MayHold(Data_Cars::car().civic()));
  // The player owns the escort too, so it's the restriction that excludes it.
  EXPECT_FALSE(MayHold(Data_Cars::car().escort()));
}

TEST_F(CaseContents, OfARestrictedCaseAreForOwnedCarsUnlessTheCaseAllowsOthers) {
  const Row<DCar> notOwned = Data_Cars::car().challenger1970();
  chest.restrictedCars = {notOwned->id};
  // Relies on a new DCase requiring ownership by default.
  EXPECT_FALSE(MayHold(notOwned));
  chest.mustOwnRestrictedCar = false;
  EXPECT_TRUE(MayHold(notOwned));
}

TEST_F(CaseContents, AreForCarsThatThePlayersLevelPermits) {
  for (const Row<DCar> car : Data_Cars::car()) {
    // Only cars that unlock by level can be too high for the player. The test says nothing about
    // the others, which may be excluded for different reasons.
    const bool needsHigherLevel = car->unlockType == eUnlockType::UserLevel && car->userUnlockLevel > User().UserLevel();
    if (!needsHigherLevel) continue;
    EXPECT_FALSE(MayHold(car)) << car->id;
  }
}

TEST_F(CaseContents, OfARestrictedCaseCanIgnoreTheLevel) {
  const Row<DCar> camaro = Data_Cars::car().camaro();
  // Without this condition the camaro would be permitted anyway, and the test would prove nothing
  // about the level.
  ASSERT_GT(camaro->userUnlockLevel, User().UserLevel());
  chest.restrictedCars = {camaro->id};
  // Removes the need to own the camaro, so that only the level is left to exclude it.
  chest.mustOwnRestrictedCar = false;
  EXPECT_FALSE(MayHold(camaro));
  chest.restrictedCarIgnoresGarageLevel = true;
  EXPECT_TRUE(MayHold(camaro));
}

TEST_F(CaseContents, OfCasesBoughtWithRealMoneyIgnoreTheLevel) {
  const Row<DCar> camaro = Data_Cars::car().camaro();
  ASSERT_GT(camaro->userUnlockLevel, User().UserLevel());
  // The case has no restricted cars here, so its type alone lifts the limit.
  chest.caseType = eCaseType::IAP;
  EXPECT_TRUE(MayHold(camaro));
}

TEST_F(CaseContents, AreNotForACarThatNeedsNoMoreCards) {
  // Starts the player again with the civic at its last level and with this number of spare cards.
  // The rest of the profile stays as it was.
  const auto startWithUpgradedCivic = [this](int cards) {
    Value profile = engine::ReadJson(existingPlayer);
    profile.EditMap()["cars"].EditMap()["g1"].Set("upgrade", lastLevel);
    profile.EditMap()["items"].Set("u_civic", cards);
    Start(profile);
  };
  const int enough = Data_Upgrades::Settings().Globals()->maxExcessCarCards;
  // The limit is inclusive. If it were 100, a player with 100 cards could still find more, and one
  // with 101 couldn't.
  startWithUpgradedCivic(enough);
  EXPECT_TRUE(MayHold(Data_Cars::car().civic()));
  startWithUpgradedCivic(enough + 1);
  EXPECT_FALSE(MayHold(Data_Cars::car().civic()));
}

// ---- promises to the player

TEST_F(CaseContents, HaveEachRarityAsOftenAsTheHelpSays) {
  constexpr int draws = 2000;
  // The deviation is largest for a share of one half: sqrt(.5 * .5 / 2000) is about .011, and 5
  // times that is about .056. With fewer draws, this limit would have to grow.
  constexpr double maxError = .06;  // more than 5 standard deviations of a share that is measured with so many draws
  // The escort belongs to an event. The help leaves out the cards of such cars, which only their owners find.
  Data_Cars::car().escort()->IsPlayable = false;
  for (const std::string id : {"RunnerUp", "Common", "Rare", "Legendary"}) {
    std::map<eRarity, int> casesWith;  // number of cases with cards of this rarity
    for (int i = 0; i < draws; ++i) {
      const auto rewards = CaseRewardGenerator::GenerateCaseRewards(DCase::GetCase(id), nullptr);
      // Counts a case once for each rarity in it, no matter how many cards it has. 500 of 2000
      // cases with a rare card give a share of .25.
      for (auto& [rarity, cards] : CountCardsByRarity(*rewards)) ++casesWith[rarity];
    }
    // Uses the level of the same player for whom the cases are drawn, since the level decides
    // which cars are permitted.
    const server::CaseOdds odds = server::CalculateCaseOdds(id, User().UserLevel());
    for (size_t rarity = 0; rarity < odds.size(); ++rarity)  // server::rarities has the order of eRarity
      EXPECT_NEAR(casesWith[eRarity(rarity)] / double(draws), odds[rarity], maxError) << id << ": " << server::rarities[rarity];
  }
}

TEST_F(CaseContents, HaveAtLeastTheGuaranteedCards) {
  for (const Row<DCase> dCase : AllCases()) {
    // One draw for each case is enough, because a guarantee has to hold every time. Both this call
    // and GetGuaranteedCards get null for the league, so they use the same bonus.
    std::map<eRarity, int> cards = CountCardsByRarity(*CaseRewardGenerator::GenerateCaseRewards(dCase, nullptr));
    for (const eRarity rarity : {eRarity::Common, eRarity::Uncommon, eRarity::Rare, eRarity::Epic, eRarity::Legendary}) {
      // A rarity without a guarantee counts as 0, which any draw fulfils.
      const int guaranteed = CaseRewardGenerator::GetGuaranteedCards(rarity, *dCase, nullptr).value_or(0);
      EXPECT_GE(cards[rarity], guaranteed) << dCase->id << ": " << engine::EnumNames<eRarity>::Of(rarity);
    }
  }
}
