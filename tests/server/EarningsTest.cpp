#include "game/data/sheets/events/LadderEventRaces.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"
#include "server/Database.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Players on a server that doesn't trust them.
struct EarningsTest : testing::Test {
  static constexpr int64_t hour = 3600;  // s
  server::GameServer server;
  std::vector<std::string> log;
  engine::LogListener listener{[this](engine::LogLevel, const std::string& line) { log.push_back(line); }};
  EarningsTest() { server.Start(0, engine::Files::DataFolder()); }

  void WinVersusRace(Device& device, int seconds) {
    const Value race = device.Call("raceGetOpponents",
        Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", Device::partnersCar}})["raceID"];
    device.Call(
        "raceStart", Value::Map{{"raceID", race}, {"carID", Device::partnersCar}, {"raceLevel", "L"}, {"opponents", nullptr}});
    server.PassTime(seconds);
    device.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"finishPosn", 1}});
  }
  bool HasCutAnything() const {
    return std::ranges::any_of(log, [](auto& line) { return line.find("can't have earned") != line.npos; });
  }
};

// Returns the parameters with which the game claims a case.
Value Case(const char* id, const char* type, const char* category, Value more = Value::Map{}) {
  for (auto& [key, value] : {std::pair{"caseID", id}, {"caseType", type}, {"caseCategory", category}}) more.Set(key, value);
  return more;
}
// Returns the id of the first pending case; "" if there is none.
std::string Pending(const Value& answer) {
  return answer["pendingCases"].Count() ? answer["pendingCases"].AsMap().begin()->first : "";
}
// Returns the cash for the best possible statistics of a race.
int64_t HighestStatisticsCash() {
  StatsTrackingManager best;
  for (const Row<DStatsTracking> statistic : Data_Gameplay::StatsTracking()) best.SetStat(statistic, 1e9f);
  int64_t cash = 0;
  for (auto& [statistic, result] : best.GetFormattedRaceStats()) cash += result.cash;
  EXPECT_GT(cash, 1000);
  return cash;
}
Value StartRace(Device& device, const char* type) {
  return device.Call(
      "raceStart", Value::Map{{"raceType", type}, {"carID", Device::partnersCar}, {"raceLevel", "L"}, {"gridSize", 1}})["raceID"];
}

// A forged program reports riches with each call that the game uses for rewards. Each test makes some of these calls, and TearDown
// checks that they have brought no more than an honest player could get.
struct InventedRewards : EarningsTest {
  struct Rewards {
    int64_t cash = 0;
    int64_t gold = 250;  // 100 at the start, and what the tutorial gives
    int64_t stars = 0;
    int64_t cards = 0;
  };
  Rewards possible;  // set by the tests that bring more

  const Value riches = Value::Map{{"c_Cash", 1'000'000'000}, {"c_Gold", 1'000'000'000}, {"c_Star", 1'000'000'000}, {"c_Level", 15},
      {"u_civic", 1'000'000'000}, {"u_agera", 1'000'000'000}, {"b_boost", 1'000'000'000}};
  const Value report = Value::Map{{"items", riches},
      {"carsAdd", Value::Map{{"agera", Value::Map{{"carName", "agera"}, {"carDisplay", "Car=agera"}, {"preset", 1}}}}},
      {"carParts", Value::Map{{"civic", Value::List{"decal_color_wrapFull_beast"}}}}};
  Device device{server, "phone"};

  InventedRewards() { device.Begin(); }
  void TearDown() override {
    const Value profile = device.Call("sessionWhoAmI", Value::Map{{"full", 1}}), items = profile["items"];
    EXPECT_LE(items["c_Cash"].AsLong(), possible.cash);
    EXPECT_LE(items["c_Gold"].AsLong(), possible.gold);
    EXPECT_LE(items["c_Star"].AsLong(), possible.stars);
    EXPECT_LE(items["u_civic"].AsLong() + items["u_agera"].AsLong(), possible.cards);
    EXPECT_EQ(items["c_Level"].AsLong(), 1);
    EXPECT_EQ(items["b_boost"].AsLong(), 0);
    for (auto& [id, car] : profile["cars"].AsMap()) EXPECT_EQ(car["name"].AsText(), "civic");
    EXPECT_FALSE(std::ranges::count(profile["carParts"]["civic"].AsList(), Value("decal_color_wrapFull_beast")));
  }
};

TEST_F(InventedRewards, WithoutAReason) {
  for (int i = 0; i < 3; ++i) device.Call("profileUpdateInventory", report);
}

TEST_F(InventedRewards, WithACar) {
  device.Call("carAdd", report);
  device.Call("carAdd", With(report, {{"carName", "agera"}, {"carDisplay", "Car=agera"}}));
}

TEST_F(InventedRewards, ForSellingACar) {
  const std::string car = device.AddCar("civic");
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the first car is free";
  device.Call("carSell", With(report, {{"carID", car}, {"canRemoveLastCar", 1}}));
}

TEST_F(InventedRewards, AsChangeForAPayment) {
  device.Call("carBodykitSlots", Value::Map{{"carID", device.AddCar("civic")}, {"items", With(riches, {{"c_Gold", -10}})}});
  device.Call("raceSkip", Value::Map{{"raceType", "Race"}, {"raceLevel", "L"}, {"items", With(riches, {{"c_Gold", 0}})}});
}

TEST_F(InventedRewards, FromCasesThatWerentWon) {
  for (const char* id : {"Legendary", "LevelUp", "Versus_League10", "ReturningUser_Epic", "Missions_Legendary", "Challenge_Prize01",
           "Fail_Eleanor_Percent80", "Super_test_case"}) {
    const std::string pending = Pending(device.Call("caseSetPending", Case(id, "StoreCase", "instant")));
    EXPECT_EQ(pending, "") << id;
    device.Call("caseClaimInstant", With(report, {{"pendingCaseID", pending}}));
  }
}

TEST_F(InventedRewards, FromACaseThatWasWon) {
  possible = {.cash = 1500};  // a common case with the bonus of the highest league, whose cards can be exchanged for cash
  WinVersusRace(device, 0);
  const std::string pending = Pending(device.Call("caseSetPending", Case("Common", "Common", "instant")));
  device.Call("caseClaimInstant", With(report, {{"pendingCaseID", pending}}));  // claims that the case opens at once
  EXPECT_EQ(device.error, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID) << "the case was opened without waiting in a slot";
  device.Call("caseSetSlot", Value::Map{{"pendingCaseID", pending}});
  const Value slot = Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}};
  device.Call("caseActivateSlot", slot);
  device.Call("caseUpdateTimingSlot", With(slot, {{"timeReduction", 100}}));
  for (const int error : {ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, ErrorCode::SUCCESS}) {
    server.PassTime(hour);
    device.Call("caseClaimSlot", With(report, {{"caseSlotID", 1}, {"caseID", "Common"}}));
    EXPECT_EQ(device.error, error) << "the case takes three hours, of which an advert only saves one";
  }
}

TEST_F(InventedRewards, ForMissions) {
  constexpr int missions = 5;
  possible = {.stars = 2 * missions};
  for (int i = 0; i < missions; ++i) {
    device.Call("missionsClear");
    device.Call("missionsAdd", Value::Map{{"missions", Value::Map{{"1", Value::Map{{"missionID", "VersusMission_01"}}}}}});
    device.Call("missionsClaim", With(report, {{"missionSlot", 1}}));
  }
}

TEST_F(InventedRewards, AsAGift) { device.Call("giftsClaim", With(report, {{"giftIndex", 1}})); }

TEST_F(InventedRewards, ForANewLevel) {
  device.Call("profileLevelUp", Case("Store_Legendary", "StoreCase", "instant", Value::Map{{"newUserLevel", 2}}));
}

TEST_F(InventedRewards, ForAChallenge) {
  possible = {.cash = 2 * 6000};  // at most twice the daily cap
  for (int i = 0; i < 3; ++i) {
    const Value race = StartRace(device, "Daily_Distance_Race01");
    device.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"score", 100}, {"raceCash", 1'000'000'000}});
  }
}

// Players on other machines claim to have won races after some seconds.
struct RemoteWinners : EarningsTest {
  struct Winner : Device {
    Winner(const server::GameServer& server, int seconds) : Device(server, "device " + std::to_string(seconds)) {
      from = "203.0.113.5";
      Begin();
    }
  };
  Value WinAfter(int seconds, Device& device, const char* type) {
    const Value race = StartRace(device, type);
    server.PassTime(seconds);
    return device.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"finishPosn", 1}});
  }
};

TEST_F(RemoteWinners, GetCashForTheTimeThatTheirRacesTook) {
  for (const int seconds : {0, 15, 60}) {
    SCOPED_TRACE(seconds);
    Winner device(server, seconds);
    constexpr int races = 5;
    for (int i = 0; i < races; ++i) WinAfter(seconds, device, "Race");
    device.Give("c_Cash", 1'000'000);
    const int64_t cash = device.AmountOf("c_Cash");
    // The server books as much as these races can bring in this time. The highest cash for statistics takes a minute, and an advert
    // triples it. The clock may advance by a second in each race.
    const int64_t cashPerSecond = 3 * HighestStatisticsCash() / 60;
    constexpr int64_t rounding = 100;
    const int64_t lowest = races * cashPerSecond * seconds - rounding;
    const int64_t highest = races * (cashPerSecond + 1) * (seconds + 1) + rounding;
    EXPECT_GT(cash, lowest);
    EXPECT_LT(cash, highest);
  }
}

TEST_F(RemoteWinners, OnlyGetACaseAfterAPlausibleTime) {
  for (const int seconds : {0, 15, 60}) {
    Winner device(server, seconds);
    WinVersusRace(device, seconds);
    const bool hasCase = !Pending(device.Call("caseSetPending", Case("Common", "Common", "slot"))).empty();
    EXPECT_EQ(hasCase, seconds >= 20) << seconds;
  }
}

TEST_F(RemoteWinners, OnlyUnlockTheNextRaceAfterAPlausibleTime) {
  for (const int seconds : {0, 15, 60}) {
    Winner device(server, seconds);
    EXPECT_EQ(WinAfter(seconds, device, "LadderEvent01_Race01").Has("citiesLadders"), seconds >= 10) << seconds;
  }
}

// The server doesn't know of the last race, whose cash the game still has to report: an earlier version has stored the player, or
// the database was lost and has been restored from its backup.
TEST_F(EarningsTest, RewardsOfUnknownRacesAreBooked) {
  const std::string folder = engine::Files::DataFolder(), database = folder + "/server.db";
  const std::pair<const char*, std::function<void()>> reasons[] = {
      {"earlier version",
          [&] { server::Database(database).Execute("UPDATE accounts SET document = json_remove(document, '$.earned')"); }},
      {"lost database", [&] {
         server.Stop();
         engine::Files::Delete(database);
         server.Start(0, folder);
       }}};
  for (auto& [reason, apply] : reasons) {
    SCOPED_TRACE(reason);
    Device device(server, reason);
    device.Begin();
    apply();
    device.Call("sessionInit", Value::Map{{"l", "en"}});
    device.Give("c_Cash", 2500);
    EXPECT_EQ(device.AmountOf("c_Cash"), 2500);
    EXPECT_FALSE(HasCutAnything());
  }
}

// The game pays nothing for a race that the player has skipped.
TEST_F(EarningsTest, SkippedRacesBringNoCash) {
  Device device(server, "phone");
  device.Begin();
  device.Call(
      "raceSkip", Value::Map{{"raceType", "LadderEvent01_Race01"}, {"raceLevel", "L"}, {"items", Value::Map{{"c_Gold", 0}}}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Give("c_Cash", 1000);
  EXPECT_EQ(device.AmountOf("c_Cash"), 0);
}

struct BestRace {
  std::string type;
  int seconds = 60;
  int64_t bonus = 0;  // cash for winning
  int64_t run = 0;    // cash of a challenge, for its checkpoints
};

// Returns all races that a player can win on a very long day, with the most cash that each brings besides statistics.
std::vector<BestRace> BestRaces() {
  constexpr size_t versusRaces = 20;  // more than most players drive on a day
  std::vector<BestRace> races(versusRaces, {.type = "Versus_4p_League01_Race01"});
  for (const auto race : Data_Events::LadderEventRaces()) races.push_back({.type = race->id, .bonus = race->firstWinCash.back()});
  for (const auto race : Data_Events::LadderEventRaces()) {  // driven again
    const float repeatedBonus = float(race->firstWinCash.back()) * race->cashRepeatMultiplier;
    races.push_back({.type = race->id, .bonus = int64_t(repeatedBonus)});
  }
  // Challenges pay cash until the cap of the day (6000) is reached. The second run ends just below it, so the third one is still
  // paid in full.
  for (const int64_t run : {3000, 2900, 4000}) races.push_back({.type = "Daily_Distance_Race01", .seconds = 150, .run = run});
  return races;
}

// The best player wins each race with the highest statistics, and watches an advert after it.
TEST_F(EarningsTest, TheBestDayIsPaidInFull) {
  const int64_t statisticsCash = HighestStatisticsCash();
  Device device(server, "phone");
  device.from = "203.0.113.5";
  device.Begin();
  int64_t cash = 0;
  for (auto& [type, seconds, bonus, run] : BestRaces()) {
    const Value race = StartRace(device, type.c_str());
    server.PassTime(seconds);
    device.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"score", 18'000}, {"raceCash", run}});
    const int64_t cashOnResultsScreen = statisticsCash + bonus + run;
    device.Give("c_Cash", statisticsCash + bonus);   // the run's cash was paid with the result
    device.Give("c_Cash", 2 * cashOnResultsScreen);  // the advert triples the cash, so it adds twice the amount
    cash += 3 * cashOnResultsScreen;
    EXPECT_EQ(device.AmountOf("c_Cash"), cash) << type;
  }
  EXPECT_FALSE(HasCutAnything());
}

// The game's own server, whose only player has no others to cheat.
TEST_F(ServerTest, TrustedPlayersGetWhatTheyReport) {
  device.Begin();
  device.Call("raceEnd", Value::Map{{"raceID", StartRace(device, "Daily_Distance_Race01")}, {"won", 1}, {"raceCash", 50'000}});
  device.Give("c_Cash", 1'000'000);
  EXPECT_EQ(device.AmountOf("c_Cash"), 1'050'000);
}

}  // namespace
