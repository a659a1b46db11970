#include "game/data/sheets/events/LadderEventRaces.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"
#include "server/Database.h"
#include "tests/server/ServerTest.h"

namespace {

// The game reports the cash that races bring, and the server limits it to what is possible. InventedRewardsTest.cpp tests the
// limits of other rewards.
struct EarningsTest : PlayerTest {
  const std::string database = engine::Files::DataFolder() + "/server.db";

  EarningsTest() : PlayerTest(Rewards::Limited) {}
  bool HasCutRewards() const {
    return std::ranges::any_of(log, [](const std::string& line) { return line.find("can't have earned") != line.npos; });
  }
  // The game starts again, and reports the cash of its last race.
  void ExpectLastRaceIsPaid() {
    device.Call("sessionInit");
    device.Give("c_Cash", 2500);
    EXPECT_EQ(device.AmountOf("c_Cash"), 2500);
    EXPECT_FALSE(HasCutRewards());
  }
};

// Returns the cash for the best possible statistics of a race.
int64_t HighestStatisticsCash() {
  StatsTrackingManager best;
  for (const Row<DStatsTracking> statistic : Data_Gameplay::StatsTracking()) best.SetStat(statistic, 1e9f);
  int64_t cash = 0;
  for (auto& [statistic, result] : best.GetFormattedRaceStats()) cash += result.cash;
  EXPECT_GT(cash, 1000);
  return cash;
}

// ---- limits for players on other machines, since their games could be forged

// Players need a minute to earn the highest cash for statistics, and can triple this cash by watching an advert.
TEST_F(EarningsTest, CashNeedsTime) {
  device.from = "203.0.113.5";
  constexpr int races = 5;
  const auto bookedCash = [this](int seconds) {  // cash that the server accepts after races of this duration
    for (int i = 0; i < races; ++i) {
      const Value race = device.StartRace();
      server.PassTime(seconds);
      device.EndRace(race);
    }
    const int64_t previousCash = device.AmountOf("c_Cash");
    device.Give("c_Cash", 1'000'000);
    return device.AmountOf("c_Cash") - previousCash;
  };
  const int64_t cashPerSecond = 3 * HighestStatisticsCash() / 60;
  for (const int seconds : {0, 15, 60}) {
    constexpr int64_t rounding = 100;
    const int maxSeconds = seconds + 1;  // the clock may advance by a second in each race
    const int64_t cash = bookedCash(seconds);
    EXPECT_GT(cash, races * cashPerSecond * seconds - rounding) << seconds;
    EXPECT_LT(cash, races * (cashPerSecond + 1) * maxSeconds + rounding) << seconds;
  }
}

// A race with the most cash that it can bring, besides the cash for statistics.
struct BestRace {
  std::string type;
  int duration = 60;           // s
  int64_t winBonus = 0;        // cash for winning
  int64_t checkpointCash = 0;  // cash for the checkpoints of a daily challenge
};

// Returns all races that a player can win on a very long day.
std::vector<BestRace> BestRaces() {
  constexpr size_t versusRaces = 20;  // more than most players complete in a day
  std::vector<BestRace> races(versusRaces, {.type = "Versus_4p_League01_Race01"});
  for (const auto race : Data_Events::LadderEventRaces())
    races.push_back({.type = race->id, .winBonus = race->firstWinCash.back()});
  for (const auto race : Data_Events::LadderEventRaces()) {  // driven again
    const float repeatedBonus = float(race->firstWinCash.back()) * race->cashRepeatMultiplier;
    races.push_back({.type = race->id, .winBonus = int64_t(repeatedBonus)});
  }
  // Challenges pay cash until the cap of the day (6000) is reached. The second run ends just below it, so the third one is still
  // paid in full.
  for (const int64_t cash : {3000, 2900, 4000})
    races.push_back({.type = "Daily_Distance_Race01", .duration = 150, .checkpointCash = cash});
  return races;
}

// The best player wins each race with the highest statistics, and watches an advert after it, which triples the cash.
TEST_F(EarningsTest, TheBestDayIsPaidInFull) {
  device.from = "203.0.113.5";
  const int64_t statisticsCash = HighestStatisticsCash();
  int64_t expectedCash = 0;
  for (const BestRace& race : BestRaces()) {
    const Value started = device.StartRace(Device::partnersCar, race.type);
    server.PassTime(race.duration);
    device.EndRace(started, {{"score", 18'000}, {"raceCash", race.checkpointCash}});

    const int64_t shownCash = statisticsCash + race.winBonus + race.checkpointCash;  // on the results screen
    device.Give("c_Cash", statisticsCash + race.winBonus);                           // the checkpoints were paid with the result
    device.Give("c_Cash", 2 * shownCash);                                            // for the advert
    expectedCash += 3 * shownCash;
    EXPECT_EQ(device.AmountOf("c_Cash"), expectedCash) << race.type;
  }
  EXPECT_FALSE(HasCutRewards());
}

// ---- races that the server doesn't know, although the game still has to report their cash

TEST_F(EarningsTest, PlayersOfEarlierVersionsGetTheCashOfTheirLastRace) {
  server::Database(database).Execute("UPDATE accounts SET document = json_remove(document, '$.earned')");
  ExpectLastRaceIsPaid();
}

TEST_F(EarningsTest, PlayersGetTheCashOfTheirLastRaceAfterALossOfTheDatabase) {
  server.Stop();
  engine::Files::Delete(database);
  Restart();  // restores the backup
  ExpectLastRaceIsPaid();
}

// ---- other rules

// The game pays nothing for a race that the player has skipped.
TEST_F(EarningsTest, SkippedRacesBringNoCash) {
  device.Call(
      "raceSkip", {{"raceType", "LadderEvent01_Race01"}, {"raceLevel", Device::anyLevel}, {"items", Value::Map{{"c_Gold", 0}}}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Give("c_Cash", 1000);
  EXPECT_EQ(device.AmountOf("c_Cash"), 0);
}

// The game's own server trusts its only player, since there are no other players to cheat.
TEST_F(PlayerTest, TrustedPlayersGetWhatTheyReport) {
  device.Race(Device::partnersCar, "Daily_Distance_Race01", {{"raceCash", 50'000}});
  device.Give("c_Cash", 1'000'000);
  EXPECT_EQ(device.AmountOf("c_Cash"), 1'050'000);
}

}  // namespace
