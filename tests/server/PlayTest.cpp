#include "engine/core/Frame.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/store/DRewardable.h"
#include "game/profile/UserCarData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/LocalAccountProof.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Transaction.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Calls about cars, cases, gifts, missions and versus races, for a player who has just begun.
struct PlayTest : ServerTest {
  PlayTest() { device.Begin(); }
  static Value Items(Value::Map items) { return Value::Map{{"items", std::move(items)}}; }
};

TEST_F(PlayTest, UnaffordablePurchasesChangeNothing) {
  device.Give("c_Cash", 100);
  device.Call("profileUpdateInventory", Items({{"c_Star", 5}, {"c_Cash", -101}}));
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(device.extra.AsText(), "c_Cash");
  device.Call("caseSetPending",
      Value::Map{{"caseID", "Store_Epic"}, {"caseType", "StoreCase"}, {"caseCategory", "instant"},
          {"items", Value::Map{{"c_Gold", -800}}}});
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(device.extra.AsText(), "c_Gold");
  EXPECT_EQ(device.Has("c_Cash"), 100);
  EXPECT_EQ(device.Has("c_Star"), 0);
  EXPECT_EQ(device.Call("caseGetAll")["pendingCases"].Count(), 0u);
}

TEST_F(PlayTest, CarsAreBoughtUpgradedAndSold) {
  const std::string car = device.AddCar("civic");
  EXPECT_FALSE(car.empty());
  device.AddCar("civic");
  EXPECT_EQ(device.error, ErrorCode::CAR_ALREADY_OWNED);
  device.AddCar("batmobile");
  EXPECT_EQ(device.error, ErrorCode::GARAGE_CAR_INVALID);

  const auto upgrade = [&](int level, Value::Map items) {
    return device.Call("carUpgrade",
        Value::Map{{"carID", car}, {"carUpgrade", level * 10000 / 19}, {"carUpgradeLevel", level}, {"items", std::move(items)}});
  };
  const auto levelUp = [&] {
    device.Call("profileLevelUp",
        Value::Map{{"newUserLevel", 2}, {"caseID", "LevelUp"}, {"caseType", "LevelUp"}, {"caseCategory", "instant"}});
    return device.error;
  };
  device.Give("c_Cash", 1500);
  device.Give("u_civic", 5);
  upgrade(1, {{"c_Cash", -1}, {"u_civic", -5}});  // the first level costs 1500
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(upgrade(1, {{"c_Cash", -1500}, {"u_civic", -5}})["carDetails"]["upgrade"].AsLong(), 526);
  EXPECT_EQ(device.Has("c_Cash"), 0);
  upgrade(1, {{"c_Cash", -1500}, {"u_civic", -5}});
  EXPECT_EQ(device.error, ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  upgrade(0, {});
  EXPECT_EQ(device.error, ErrorCode::CAR_UPGRADE_CANNOT_DOWNGRADE);
  EXPECT_EQ(levelUp(), ErrorCode::UNKNOWN_ERROR);

  // A player who lacks cash can pay the rest in gold, at 17 cash each.
  device.Give("c_Cash", 1830);
  device.Give("u_civic", 10);
  upgrade(2, {{"c_Cash", -1830}, {"c_Gold", -10}, {"u_civic", -10}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(levelUp(), ErrorCode::SUCCESS) << "two upgrades are just enough";

  device.Call("carSell", Value::Map{{"carID", car}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "nobody is left without a car";
  EXPECT_EQ(device.Call("carSell", Value::Map{{"carID", car}, {"canRemoveLastCar", 1}})["soldCarID"].AsText(), car);
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"].Count(), 0u);
}

TEST_F(PlayTest, OnlyOwnedPartsAreSaved) {
  const std::string car = device.AddCar("civic");
  const auto save = [&](const std::string& look) {
    device.Call("carCosmetics", Value::Map{{"carID", car}, {"carDisplay", look}});
    return device.error;
  };
  EXPECT_EQ(save("Car=civic;Wing=none;Paint=paint_gloss_redbright"), ErrorCode::SUCCESS);
  for (const char* look :
      {"Car=gtx", "Car=civic;Wing=wing-civicFury", "Car=civic;Hat=red", "Car=civic;Rim=noSuchRim", "Car=civic;=;Wing"})
    EXPECT_EQ(save(look), ErrorCode::UNKNOWN_ERROR) << look;
  EXPECT_EQ(device.Call("carGetDetails", Value::Map{{"carID", car}})["carDetails"]["display"].AsText(),
      "Car=civic;Wing=none;Paint=paint_gloss_redbright");

  const std::string best = device.AddCar("toyota86");
  device.UpgradeFully(best, "toyota86");
  device.Call("carCosmetics", Value::Map{{"carID", best}, {"carDisplay", "Car=toyota86;Hood=toyota86_hood_ventrillo"}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "parts beyond the last level belong to a fully upgraded car";
}

TEST_F(PlayTest, CarsStoreAsManyLooksAsTheyHaveSlots) {
  const Value car = Value::Map{{"carID", device.AddCar("civic")}, {"carDisplay", "Car=civic"}};
  device.Give("c_Gold", 1000);
  const auto buysPlace = [&](int price) {
    device.Call("carBodykitSlots", Value::Map{{"carID", car["carID"]}, {"items", Value::Map{{"c_Gold", -price}}}});
    return device.error == ErrorCode::SUCCESS;
  };
  for (const int price : {10, 20, 30, 30, 30}) EXPECT_TRUE(!buysPlace(price - 1) && buysPlace(price)) << price;
  EXPECT_FALSE(buysPlace(30)) << "it has all";
  EXPECT_EQ(device.Has("c_Gold"), 100 + 1000 - 120);
  int64_t kept = 0;
  for (; kept < 50; ++kept) {
    device.Call("carStoreBodykit", car);
    if (device.error != ErrorCode::SUCCESS) break;
  }
  EXPECT_EQ(kept, device.Call("carGetDetails", car)["carDetails"]["slots"].AsLong());

  Value last = car;
  last.Set("bodyKitSlot", kept);
  device.Call("carRemoveBodykit", last);
  last.Set("carDisplay", "Car=civic;Wing=none");
  EXPECT_EQ(device.Call("carStoreBodykit", last)["carDetails"]["bodykitSlots"].Count(), size_t(kept));
  const Value left = device.Call("carRemoveBodykit", last)["carDetails"]["bodykitSlots"];
  EXPECT_FALSE(std::ranges::any_of(left.AsMap(), [&](auto& look) { return look.second == last["carDisplay"]; }));
}

TEST_F(PlayTest, RacesDamageTheCarAndTimeRepairsIt) {
  const std::string car = device.AddCar("civic");
  const auto start = [&] {
    return device.Call("raceStart", Value::Map{{"raceType", "Race"}, {"carID", car}, {"raceLevel", "Level"}, {"gridSize", 4}});
  };
  const auto end = [&](const std::string& race, int damage) {
    return device.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"carDamage", damage}, {"finishPosn", 1}});
  };
  const Value race = start();
  EXPECT_FALSE(race["raceID"].AsText().empty());
  EXPECT_GE(race["seed"].AsLong(), 0);
  EXPECT_LT(race["seed"].AsLong(), 1'000'000'000);
  EXPECT_EQ(end(race["raceID"].AsText(), 80)["carDamage"]["damage"].AsLong(), 80);
  start();
  EXPECT_EQ(device.error, ErrorCode::CAR_DAMAGE_TOO_HIGH);
  const int64_t interval = device.Call("carGetDetails", Value::Map{{"carID", car}})["carDetails"]["changeInterval"].AsLong();
  EXPECT_EQ(interval, 36);  // a wreck of the first tier takes an hour to repair
  for (int looks = 0; looks < 20; ++looks) {
    server.PassTime(interval / 2);
    device.Call("carGetAllDetails");
  }
  EXPECT_EQ(start()["carDamage"]["damage"].AsLong(), 70);
  EXPECT_EQ(device.Call("carSpeedupRepair", Value::Map{{"carID", car}})["carDetails"]["damage"].AsLong(), 20)
      << "half an hour for an advert";
  server.PassTime(interval);
  const Value left = start();
  EXPECT_EQ(left["carDamage"]["damage"].AsLong(), 19);
  device.Call("raceAppSuspend", Value::Map{{"raceID", left["raceID"]}, {"carDamage", 40}});
  EXPECT_EQ(device.Call("carGetDetails", Value::Map{{"carID", car}})["carDetails"]["damage"].AsLong(), 40)
      << "leaving the game keeps the damage of the race";

  const auto learn = [this](const char* lessons) {
    device.Call("sessionKeepAlive", Value::Map{{"data", Value::Map{{"tutorial", lessons}}}});
  };
  learn("{\"EndlessTakedown\":1}");
  device.Call("carRepairNow", Value::Map{{"carID", car}});  // free for beginners
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("carRepairNow", Value::Map{{"carID", car}});
  EXPECT_EQ(device.error, ErrorCode::CAR_NOT_DAMAGED);
  end(start()["raceID"].AsText(), 50);
  learn("{\"EndlessTakedown\":99}");
  device.Call("carRepairNow", Value::Map{{"carID", car}});
  EXPECT_EQ(device.error, ErrorCode::REPAIRS_NO_LONGER_FREE);
}

// A player with several devices leaves a paused race on each of them. Back on a device, the player ends that race; if the answer
// about its payment gets lost, the game checks at its next start there whether the server has processed it.
TEST_F(PlayTest, EachDeviceHasItsOwnLastRaceAndReceipt) {
  const Value network = Value::Map{{"token", LocalAccountProof("Facebook")}};
  device.Call("sessionFacebookLogin", network);
  std::deque<Device> devices;
  std::vector<std::string> races;
  for (const char* name : {"tablet", "desk", "laptop"}) {
    Device& next = devices.emplace_back(server, name);
    next.Begin();
    next.Call("sessionFacebookLogin", network);
    races.push_back(
        next.Call("raceStart", Value::Map{{"raceType", "Race"}, {"carID", "OVERRIDE CAR"}, {"raceLevel", "Level"}})["raceID"]
            .AsText());
    EXPECT_FALSE(races.back().empty());
  }
  const auto receiptFor = [](const std::string& race) { return "{\"race\":\"" + race + "\",\"step\":3}"; };
  for (size_t i = 0; i < devices.size(); ++i) {
    if (i + 1 < devices.size()) {  // the player is on the last device
      devices[i].Give("c_Cash", 5);
      EXPECT_EQ(devices[i].error, ErrorCode::SESSION_INACTIVE);
    }
    devices[i].Call("sessionActive");
    const Value end = Value::Map{{"raceID", races[i]}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}};
    EXPECT_EQ(devices[i].Call("raceEnd", end)["won"].AsInt(), 1) << i;
    devices[i].Call("profileUpdateInventory",
        Value::Map{{"items", Value::Map{{"c_Cash", 100}}}, {"data", Value::Map{{"raceSettlement", receiptFor(races[i])}}}});
  }
  for (size_t i = 0; i < devices.size(); ++i) {
    devices[i].Call("sessionInit", Value::Map{{"l", "en"}});
    EXPECT_EQ(devices[i].Call("sessionWhoAmI")["data"]["raceSettlement"].AsText(), receiptFor(races[i])) << i;
  }
  EXPECT_NE(devices.back().Call("sessionWhoAmI")["hasFacebook"].AsText(), "");
  EXPECT_EQ(devices.back().Call("sessionFacebookLogout")["hasFacebook"].AsText(), "");
}

TEST_F(PlayTest, ARepairCostsWhatTheGameShows) {
  const std::string id = device.AddCar("civic");
  device.Call("sessionKeepAlive", Value::Map{{"data", Value::Map{{"tutorial", "{\"EndlessTakedown\":99}"}}}});
  for (const int damage : {1, 20, 30, 60, 79}) {
    const Value race =
        device.Call("raceStart", Value::Map{{"raceType", "Race"}, {"carID", id}, {"raceLevel", "Level"}, {"gridSize", 4}});
    const Value left = device.Call(
        "raceEnd", Value::Map{{"raceID", race["raceID"]}, {"won", 1}, {"carDamage", damage}, {"finishPosn", 1}})["carDamage"];
    UserCarData shown(id, "civic");
    shown.ParseServerCarData(Value::Map{{"name", "civic"}, {"display", "Car=civic"}, {"upgrade", 0}, {"damage", damage},
        {"next", left["next"]}, {"changeInterval", left["changeInterval"]}});
    const int price = shown.RepairCost();
    device.Give("c_Cash", price);
    const auto pay = [&](int cash) {
      device.Call("carRepairNow", Value::Map{{"carID", id}, {"items", Value::Map{{"c_Cash", -cash}}}});
    };
    pay(price - 1);
    EXPECT_EQ(device.error, ErrorCode::REPAIRS_NO_LONGER_FREE) << damage;
    pay(price);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS) << damage;
    EXPECT_EQ(device.Has("c_Cash"), 0);
  }
}

TEST_F(PlayTest, OverflowingPricesPayNothing) {
  const std::string car = device.AddCar("civic");
  device.Give("u_civic", 5);
  device.Call("carUpgrade",
      Value::Map{{"carID", car}, {"carUpgrade", 526}, {"carUpgradeLevel", 1},
          {"items", Value::Map{{"c_Gold", 600'000'000'000'000'000}, {"u_civic", -5}}}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE);
  EXPECT_EQ(device.Has("c_Gold"), 100);
}

// From winning a case to opening it, with the calls of the home screen.
TEST_F(PlayTest, CasesWaitInSlotsAndOpenWithTime) {
  const auto win = [&] {
    return device.Call("caseSetPending", Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}});
  };
  const Value won = win();
  EXPECT_EQ(won["slotCaseCount"].AsLong(), 1);
  ASSERT_EQ(won["pendingCases"].Count(), 1u);
  const std::string pending = won["pendingCases"].AsMap().begin()->first;
  const Value placed = device.Call("caseSetSlot", Value::Map{{"pendingCaseID", pending}});
  EXPECT_EQ(placed["cases"][0]["caseID"].AsText(), "Common");
  EXPECT_EQ(placed["cases"].Count(), 4u);
  EXPECT_EQ(placed["pendingCases"].Count(), 0u);

  const Value slot = Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}};
  Value claim = slot;
  claim.Set("items", Value::Map{{"c_Cash", 60}, {"u_civic", 3}});
  claim.Set("carsAdd", Value::Map{{"civic", Value::Map{{"carName", "civic"}, {"carDisplay", "Car=civic"}, {"preset", 1}}}});
  device.Call("caseClaimSlot", claim);
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE);
  const Value active = device.Call("caseActivateSlot", slot);
  EXPECT_EQ(active["cases"][0]["available"].AsLong() - active["time"].AsLong(), 3 * 3600);
  Value shorter = slot;
  shorter.Set("timeReduction", 1.5);
  device.Call("caseUpdateTimingSlot", shorter);
  server.PassTime(3600);
  device.Call("caseClaimSlot", claim);
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE);
  server.PassTime(1800);
  const Value opened = device.Call("caseClaimSlot", claim);
  EXPECT_EQ(opened["items"]["u_civic"].AsLong(), 3);
  EXPECT_EQ(opened["carsAdd"]["success"][0]["name"].AsText(), "civic") << "the first cards of a car include the car itself";
  device.Call("caseClaimSlot", claim);
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASE_SLOT_EMPTY);

  // Opens a case at once, for gold.
  const std::string second = win()["pendingCases"].AsMap().begin()->first;
  Value rushed = Value::Map{{"pendingCaseID", second}, {"caseID", "Common"}, {"instaClaim", true},
      {"cost", Value::Map{{"c_Gold", 101}}}, {"items", Value::Map{{"c_Cash", 1}}}};
  device.Call("caseClaimSlot", rushed);
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  rushed.Set("cost", Value::Map{{"c_Gold", 1}});
  device.Call("caseClaimSlot", rushed);  // three hours cost more
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  rushed.Set("cost", Value::Map{{"c_Gold", 30}, {"c_Cash", -500}});
  device.Call("caseClaimSlot", rushed);  // opening a case can't give cash
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  rushed.Set("cost", Value::Map{{"c_Gold", 30}});
  EXPECT_EQ(device.Call("caseClaimSlot", rushed)["items"]["c_Gold"].AsLong(), 70);

  for (int i = 0; i < 4; ++i)
    device.Call("caseSetSlot", Value::Map{{"pendingCaseID", win()["pendingCases"].AsMap().begin()->first}});
  const std::string unwanted = win()["pendingCases"].AsMap().begin()->first;
  device.Call("caseSetSlot", Value::Map{{"pendingCaseID", unwanted}});
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASES_ALL_SLOTS_FULL);
  EXPECT_EQ(device.Call("caseClearPending", Value::Map{{"pendingCaseID", unwanted}})["pendingCases"].Count(), 0u);
  device.Call("caseSetSlot", Value::Map{{"pendingCaseID", "p99"}});
  EXPECT_EQ(device.error, ErrorCode::PENDING_CASE_INVALID);
}

TEST_F(PlayTest, OpeningACaseEarlyCostsWhatTheGameShows) {
  device.Give("c_Gold", 1000);
  for (const int hoursWaited : {0, 2}) {
    const Value won =
        device.Call("caseSetPending", Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}});
    device.Call("caseSetSlot", Value::Map{{"pendingCaseID", won["pendingCases"].AsMap().begin()->first}});
    const Value slot = device.Call("caseActivateSlot", Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}});
    server.PassTime(hoursWaited * 3600);
    const int64_t left = slot["cases"][0]["available"].AsLong() - slot["time"].AsLong() - hoursWaited * 3600;
    const auto open = [&](int gold) {
      device.Call("caseClaimSlot", Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}, {"cost", Value::Map{{"c_Gold", gold}}}});
      return device.error;
    };
    const int price = DRewardable::CalculateRushCost(left * engine::Clock::TicksPerSecond);
    EXPECT_EQ(open(price / 2), ErrorCode::UNKNOWN_ERROR) << hoursWaited;
    EXPECT_EQ(open(price), ErrorCode::SUCCESS) << hoursWaited;
  }
}

TEST_F(PlayTest, CasesKeepTheirLeagueAndMissionCasesAreCounted) {
  const Value won = device.Call("caseSetPending",
      Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}, {"caseLeague", "Versus_1v1_League02"}});
  const Value placed = device.Call("caseSetSlot", Value::Map{{"pendingCaseID", won["pendingCases"].AsMap().begin()->first}});
  EXPECT_EQ(placed["cases"][0]["caseLeague"].AsText(), "Versus_1v1_League02") << "the league determines the bonus of the case";
  device.Give("c_Star", 300);
  for (int bought = 1; bought <= 2; ++bought) {
    const Value answer = device.Call("caseSetPending",
        Value::Map{{"caseID", "Missions_Rare"}, {"caseType", "MissionsStar"}, {"caseCategory", "instant"},
            {"items", Value::Map{{"c_Star", -150}}}});
    EXPECT_EQ(answer["missionCaseCount"].AsLong(), bought) << "the next one is better";
  }
}

TEST_F(PlayTest, WonPartsAreAddedToExistingOnes) {
  const std::string car = device.AddCar("civic");
  const auto win = [&](const char* part) {
    const Value answer = device.Call("profileUpdateInventory", Value::Map{{"carParts", Value::Map{{"civic", Value::List{part}}}}});
    EXPECT_TRUE(answer.Has("carParts")) << "the game ignores parts in an answer without items";
    EXPECT_TRUE(answer["items"].Count()) << "the game ignores parts in an answer without items";
  };
  for (const char* part : {"wing-civicFury", "rimHyper"}) win(part);
  const Value parts = device.Call("carGetAllDetails")["carParts"]["civic"];
  for (const char* part : {"wing-civicFury", "rimHyper"}) EXPECT_TRUE(std::ranges::count(parts.AsList(), Value(part))) << part;
  device.Call("carCosmetics", Value::Map{{"carID", car}, {"carDisplay", "Car=civic;Wing=wing-civicFury"}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the car may wear them";
}

TEST_F(PlayTest, OneRaceADayIsSkippedForFree) {
  const auto free = [&] { return device.Call("raceGetSkipCount")["skipDetails"]["freeAvailable"].AsLong(); };
  const auto skip = [&](int gold) {
    device.Call("raceSkip", Value::Map{{"raceType", "Race"}, {"raceLevel", "L"}, {"items", Value::Map{{"c_Gold", -gold}}}});
    return device.error == ErrorCode::SUCCESS;
  };
  for (int days = 0; days < 2; ++days) {
    EXPECT_EQ(free(), 1) << "a text in the game promises one free skip";
    EXPECT_TRUE(skip(0));
    server.PassTime(23 * 3600);
    EXPECT_EQ(free(), 0);
    EXPECT_TRUE(skip(10)) << "each costs more, and puts off no free one";
    EXPECT_FALSE(skip(10)) << "each costs more, and puts off no free one";
    EXPECT_TRUE(skip(15)) << "each costs more, and puts off no free one";
    server.PassTime(3600);
  }
}

TEST_F(PlayTest, GiftsComeOneAfterTheOther) {
  const auto claim = [&](int index, Value::Map items) {
    return device.Call("giftsClaim", Value::Map{{"giftIndex", index}, {"items", std::move(items)}});
  };
  claim(1, {{"c_Cash", 5000}});  // the gift only has 50
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("giftsClaim", Value::Map{{"giftIndex", 1}, {"caseID", "Store_Legendary"}, {"caseCategory", "instant"}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  const Value first = claim(1, {{"c_Cash", 50}});
  EXPECT_EQ(first["items"]["c_Cash"].AsLong(), 50);
  EXPECT_EQ(first["gifts"]["freeGiftSlot"].AsLong(), 2);
  EXPECT_EQ(first["gifts"]["timers"]["refresh"].AsLong(), 0);
  server.PassTime(4 * 3600 - 60);
  claim(2, {{"c_Gold", 5}});
  EXPECT_EQ(device.error, ErrorCode::GIFTS_TIMER_NOT_READY);
  server.PassTime(60);
  claim(2, {{"c_Gold", 5}});
  server.PassTime(4 * 3600);
  EXPECT_EQ(claim(3, {{"u_civic", 5}})["gifts"]["freeGiftSlot"].AsLong(), 0);
  server.PassTime(11 * 3600);
  EXPECT_EQ(device.Call("giftsGet")["gifts"]["freeGiftSlot"].AsLong(), 0);
  server.PassTime(3600);  // so that a player who comes once a day always finds a gift
  const Value next = device.Call("giftsGet")["gifts"];
  EXPECT_EQ(next["giftSet"].AsText(), "g_0002");
  EXPECT_EQ(next["freeGiftSlot"].AsLong(), 1);
}

// The tenth set has a card for a rare car. A player without a rare car gets one for a more common car.
TEST(GiftOfCards, IsNeverForARarerCar) {
  server::State state;
  state.Load(engine::Files::DataFolder());
  server::Transaction transaction(state);
  for (auto [car, fits] : {std::pair{"u_impala", true}, {"u_civic", true}, {"u_gtx", false}}) {
    server::Call call{.name = "giftsClaim", .transaction = transaction};
    call.parameters = Value::Map{{"giftIndex", 2}, {"items", Value::Map{{car, 1}}}};
    call.account = Value::Map{};
    server::CallGroup::InitAccount(call);
    call.Section("gifts") = Value::Map{{"set", 9}, {"next", 2}, {"claim", 0}, {"refresh", 0}};
    if (!fits) EXPECT_THROW(server::CallGroup::Find("giftsClaim")(call), server::Refusal);
    else EXPECT_NO_THROW(server::CallGroup::Find("giftsClaim")(call)) << car;
  }
}

// A player who corrects a wrong date on the computer must not have to wait for a year.
TEST_F(PlayTest, TimersEndInTimeWhenTheClockGoesBack) {
  constexpr int year = 365 * 24 * 3600;
  const std::string id = device.AddCar("civic");
  server.PassTime(year);
  device.Call("sessionInit", Value::Map{{"l", "en"}});
  device.Call("giftsClaim", Value::Map{{"giftIndex", 1}, {"items", Value::Map{{"c_Cash", 50}}}});
  const Value won =
      device.Call("caseSetPending", Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}});
  device.Call("caseSetSlot", Value::Map{{"pendingCaseID", won["pendingCases"].AsMap().begin()->first}});
  device.Call("caseActivateSlot", Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}});
  const Value race =
      device.Call("raceStart", Value::Map{{"raceType", "Race"}, {"carID", id}, {"raceLevel", "Level"}, {"gridSize", 4}});
  device.Call("raceEnd", Value::Map{{"raceID", race["raceID"]}, {"won", 1}, {"carDamage", 50}, {"finishPosn", 1}});
  device.Call("missionsGet");
  device.Call("profileUpgradeCardsGet");
  server.PassTime(-year);

  const Value profile =
      device.Call("sessionInit", Value::Map{{"l", "en"}, {"hideCases", 1}, {"hideMissions", 1}, {"hideGarage", 1}});
  const auto hours = [&](const Value& end) { return double(end.AsLong() - profile["time"].AsLong()) / 3600; };
  EXPECT_DOUBLE_EQ(hours(profile["gifts"]["timers"]["claim"]), 4);
  EXPECT_DOUBLE_EQ(hours(profile["cases"][0]["available"]), 3);
  EXPECT_DOUBLE_EQ(hours(profile["cars"][id]["next"]), .01);
  EXPECT_LE(hours(profile["missionsMeta"]["missionsTimers"]["missionsRefresh"]["next"]), 24);
  EXPECT_LE(hours(device.Call("profileUpgradeCardsGet")["store"]["sections"]["purchaseCards"]["countdown"]), 24.01);
  EXPECT_FALSE(device.Call("sessionInit", Value::Map{{"l", "en"}, {"hideCases", 1}}).Has("cases")) << "the game has them";
}

TEST_F(PlayTest, MissionsAreAddedProgressAndPay) {
  const auto mission = [](const char* id) {
    return Value::Map{{"missionID", id}, {"required", 3}, {"difficulty", 500000}, {"carName", nullptr}, {"carType", "Muscle"}};
  };
  const Value added = device.Call("missionsAdd",
      Value::Map{{"missions",
          Value::Map{{"1", mission("Campaign_Chapter01_Mission_01")}, {"2", mission("Random")}, {"3", mission("BOSS_01")}}}});
  EXPECT_EQ(added["missionsMeta"]["missions"].Count(), 3u);
  EXPECT_LT(added["missionsMeta"]["missions"]["1"]["seed"].AsLong(), -1);
  EXPECT_EQ(added["missionsMeta"]["missions"]["2"]["carType"].AsText(), "Muscle") << "who may drive it";
  device.Call("missionsAdd", Value::Map{{"missions", Value::Map{{"4", mission("Random")}}}});
  EXPECT_EQ(device.error, ErrorCode::MISSION_TIMER_NOT_READY);

  for (const int points : {3, 1}) {  // the second report comes from another device, which knows less
    const Value sent =
        Value::Map{{"missionsPoints", Value::Map{{"2", Value::Map{{"missionID", "Random"}, {"points", points}, {"attempts", 1}}}}}};
    const Value known = device.Call("sessionKeepAlive", sent)["missionsPoints"]["updates"]["2"];
    EXPECT_EQ(known["points"].AsLong(), 3);
    EXPECT_EQ(known["attempts"].AsLong(), 1);
  }
  const Value late = Value::Map{{"missionID", "SpecialOps_01"}, {"points", 9}};  // of the mission that had this place before
  const Value answer = device.Call("sessionKeepAlive", Value::Map{{"missionsPoints", Value::Map{{"2", late}}}});
  EXPECT_FALSE(answer["missionsPoints"]["updates"].Has("2"));
  const Value claim = Value::Map{{"missionSlot", 2}, {"items", Value::Map{{"c_Gold", 5}, {"c_Star", 30}}},
      {"arcProgress", Value::Map{{"Campaign", Value::Map{{"progress", 2}}}}},
      {"characterRelations", Value::Map{{"Char_Bastro", 34}}}, {"globalDifficulty", 510'000}};
  const Value claimed = device.Call("missionsClaim", claim);
  EXPECT_EQ(claimed["items"]["c_Star"].AsLong(), 30);
  EXPECT_EQ(claimed["missionsMeta"]["missions"]["2"]["status"].AsText(), "claimed");
  EXPECT_EQ(claimed["missionsMeta"]["missionsArcs"]["Campaign"]["progress"].AsLong(), 2);
  EXPECT_EQ(claimed["missionsMeta"]["missionsCharacterRelations"]["Char_Bastro"].AsLong(), 34);
  EXPECT_EQ(claimed["missionsMeta"]["globalDifficulty"].AsLong(), 510'000) << "the next ones are harder";
  EXPECT_EQ(claimed["missionsMeta"]["missionsBossCounter"].AsLong(), 1) << "bosses come after so many";
  device.Call("missionsClaim", claim);
  EXPECT_EQ(device.error, ErrorCode::MISSION_ALREADY_CLAIMED);
  const Value boss = device.Call("missionsClaim", Value::Map{{"missionSlot", 3}, {"items", Value::Map{}}});
  EXPECT_EQ(boss["missionsMeta"]["missionsBossCounter"].AsLong(), 0) << "the next one is far off again";

  const auto skip = [&](int gold) {
    return device.Call("missionsSkip",
        Value::Map{{"missionSlot", 1}, {"missions", Value::Map{{"1", mission("Campaign_Chapter01_Filler_01")}}},
            {"items", Value::Map{{"c_Gold", gold}}}});
  };
  const Value skipped = skip(0)["missionsMeta"];  // the first skip is free, and delays the story by two missions
  EXPECT_EQ(skipped["missionsArcs"]["Campaign"]["fillers"].AsLong(), 2);
  EXPECT_EQ(skipped["missions"]["1"]["missionID"].AsText(), "Campaign_Chapter01_Filler_01");
  skip(0);
  EXPECT_EQ(device.error, ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  skip(-5);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.Has("c_Gold"), 100);
  server.PassTime(24 * 3600 + 1);
  skip(0);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "one a day is free";
}

TEST_F(PlayTest, RepeatedCallsDontDelayNewMissions) {
  const auto next = [&] { return device.Call("missionsGet")["missionsMeta"]["missionsTimers"]["missionsRefresh"]; };
  const int64_t due = next()["next"].AsLong(), wait = due - device.Call("sessionKeepAlive")["time"].AsLong();
  device.Call("missionsAdd", Value::Map{{"missions", Value::Map{{"1", Value::Map{{"missionID", "Random"}}}}}});
  for (int looks = 0; looks < 4; ++looks) {
    EXPECT_EQ(next()["value"].AsLong(), 0) << looks;
    server.PassTime(wait / 4 + 1);
  }
  EXPECT_EQ(next()["value"].AsLong(), 1);
}

TEST_F(PlayTest, VersusPointsLeadToHigherLeagues) {
  const std::string car = device.AddCar("civic");
  Value result, offers;
  const auto win = [&] {
    const Value found =
        device.Call("raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
    EXPECT_TRUE(found.Has("airace"));
    const Value started = device.Call("raceStart",
        Value::Map{
            {"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}, {"pointsIndex", 1}});
    EXPECT_EQ(started["raceID"], found["raceID"]);
    const Value end = Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}};
    const Value answer = device.Call("raceEnd", end);
    result = answer["versus"];
    offers = answer["offersAvailable"];
    EXPECT_EQ(result["change"].AsLong(), 100);
    EXPECT_FALSE(device.Call("raceEnd", end).Has("versus"));  // each race counts once
  };
  for (int i = 0; i < 8; ++i) win();
  EXPECT_EQ(result["score"].AsLong(), 800);
  const auto isOffered = [&](const char* name) {
    return std::ranges::any_of(
        offers.AsList(), [=](const Value& offer) { return offer["offerName"].AsText() == name && offer["offerEnd"].AsLong() > 0; });
  };
  EXPECT_TRUE(isOffered("versusPromotion01")) << "a new league brings one";
  EXPECT_EQ(result["league"].AsText(), "Versus_4p_League02");
  EXPECT_EQ(result["pendingPrizeLeague"].AsText(), "Versus_4p_League02");
  const Value board = device.Call(
      "statsVersusLeaderboard", Value::Map{{"versusID", "Versus_4p"}, {"leagueID", result["league"]}, {"page", 1}, {"perPage", 1}});
  EXPECT_EQ(result["rank"], board["userStats"]["position"]);
  const Value prize = Value::Map{
      {"caseID", "Versus_League02"}, {"caseType", "VersusLeague"}, {"caseCategory", "instant"}, {"caseLeague", "Versus_4p"}};
  const Value reached = Value::Map{{"versusID", "Versus_4p"}, {"league", result["league"]}};
  device.Call("profileVersusFlag", reached);
  EXPECT_EQ(device.Call("sessionWhoAmI")["versus"]["Versus_4p"]["highestFlag"], result["league"]) << "its bonus is shown once";
  for (int i = 0; i < 8; ++i) win();  // reaches the next league before the first prize is claimed
  EXPECT_EQ(result["league"].AsText(), "Versus_4p_League03");
  EXPECT_TRUE(isOffered("versusPromotion02")) << "one at a time";
  EXPECT_FALSE(isOffered("versusPromotion01")) << "one at a time";
  EXPECT_EQ(result["pendingPrizeLeague"].AsText(), "Versus_4p_League02");
  device.Call("caseSetPending", prize);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("caseSetPending", prize);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  win();
  EXPECT_EQ(result["pendingPrizeLeague"].AsText(), "Versus_4p_League03");
  const Value found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  EXPECT_FALSE(device.Call("raceEnd", Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}}).Has("versus"))
      << "it never started";
}

TEST_F(PlayTest, VersusPointsDependOnThePositionAndLosersDropALeague) {
  const std::string car = device.AddCar("civic");
  const auto race = [&](const char* versus, int place) {
    const Value found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", versus}, {"carID", car}});
    device.Call("raceStart",
        Value::Map{{"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "L"}, {"opponents", nullptr}, {"pointsIndex", 1}});
    return device.Call(
        "raceEnd", Value::Map{{"raceID", found["raceID"]}, {"won", place == 1}, {"carDamage", 0}, {"finishPosn", place}})["versus"];
  };
  std::vector<int64_t> points;
  for (const int place : {4, 3, 2, 1}) points.push_back(race("Versus_4p", place)["change"].AsLong());
  EXPECT_EQ(std::ranges::adjacent_find(points, std::greater_equal()), points.end()) << "each place is worth more than the next";
  EXPECT_EQ(race("Versus_4p", -1)["change"].AsLong(), points[0]) << "a wreck is last";

  Value standing;
  for (int races = 0; races < 50 && standing["league"].AsText() != "Versus_1v1_League02"; ++races) standing = race("Versus_1v1", 1);
  for (const int place : {2, 1}) {
    standing = race("Versus_1v1", place);
    EXPECT_EQ(standing["league"].AsText(), place == 2 ? "Versus_1v1_League01" : "Versus_1v1_League02");
    EXPECT_EQ(standing["bestLeague"].AsText(), "Versus_1v1_League02");
  }
  EXPECT_EQ(standing["laterPrizes"].Count(), 0u) << "it is won once";
}

TEST_F(PlayTest, LeagueDriversHaveCarsAsStrongAsThePlayers) {
  for (auto& [league, usual] : {std::pair{"Versus_4p_League01", 620}, {"Versus_4p_League05", 870}, {"Versus_4p_League10", 1180}}) {
    const Value seen = device.Call(
        "statsVersusLeaderboard", Value::Map{{"versusID", "Versus_4p"}, {"leagueID", league}, {"page", 1}, {"perPage", 220}});
    EXPECT_EQ(seen["items"].Count(), 220u);
    for (const Value& driver : seen["items"].AsList()) {
      const Value& car = driver["carDetails"];
      const std::string look = car["display"].AsText();
      const auto [least, most] = DUpgradeData::GetPILimits({.car = Data_Cars::car().Item(look.substr(4, look.find(';') - 4))});
      EXPECT_GE(car["pi"].AsInt(), std::max(int(least), usual - 120)) << look;
      EXPECT_LE(car["pi"].AsInt(), std::min(int(most), usual + 150)) << look;
    }
  }
}

// From 300 points on, players race against recordings, on the road where they were made.
TEST_F(PlayTest, VersusRacesAreRecordedAndReplayed) {
  const std::string car = device.AddCar("civic");
  Value found, started;
  const auto race = [&](int finishTime) {
    found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
    started = device.Call(
        "raceStart", Value::Map{{"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}});
    return device.Call("raceEnd",
        Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}, {"finishTime", finishTime}, {"gridPosn", 4}});
  };
  for (int time : {70'000, 60'000}) {
    EXPECT_EQ(race(time)["keepGhostData"].AsLong(), 1);
    EXPECT_TRUE(found.Has("airace"));
  }
  const std::string run(400'000, 'U');
  const Value recording = Value::Map{{"raceID", found["raceID"]}, {"ghostData", run}}, road = started["seed"];
  device.Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", "\"}, no recording"}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("raceSaveGhost", recording);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("raceSaveGhost", recording);  // each recording is only requested once
  EXPECT_EQ(device.error, ErrorCode::RACE_NOT_ACTIVE);

  race(0);  // after this race, the player has 300 points
  race(65'000);
  ASSERT_EQ(found["opponentOptions"].Count(), 1u);
  EXPECT_EQ(started["seed"], road);
  const std::string address = found["opponentOptions"][0]["url"].AsText(), server = address.substr(0, address.find("/recordings"));
  const auto answer = httplib::Client(server).Get(address.substr(server.size()));
  ASSERT_TRUE(answer && answer->status == 200);
  const size_t end = answer->body.find("\n\n");
  EXPECT_TRUE(answer->body.substr(end) == "\n\n" + run);
  const Value header = engine::ReadJson(answer->body.substr(0, end));
  EXPECT_EQ(header["finishTime"].AsLong(), 60'000);
  EXPECT_EQ(header["carName"].AsText(), "civic");
  EXPECT_EQ(header["userID"], found["opponentOptions"][0]["userID"]);
  EXPECT_EQ(httplib::Client(server).Get("/recordings/server")->status, 404);

  device.scheme = "https";
  found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  EXPECT_EQ(found["opponentOptions"][0]["url"].AsText(), "https" + address.substr(4))
      << "the address has to use the proxy's encryption";
  device.scheme = "http";

  for (const int time : {80'000, 50'000, 70'000}) {
    race(time);
    device.Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", run}});
  }
  std::set<int64_t> times;
  for (int searches = 0; searches < 40; ++searches) {  // any of the recordings may be chosen
    found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
    ASSERT_EQ(found["opponentOptions"].Count(), 1u) << "not all rivals in the player's own car";
    const std::string url = found["opponentOptions"][0]["url"].AsText();
    const auto kept = httplib::Client(server).Get(url.substr(server.size()));
    times.insert(engine::ReadJson(kept->body.substr(0, kept->body.find("\n\n")))["finishTime"].AsLong());
  }
  EXPECT_EQ(times, (std::set<int64_t>{50'000, 60'000, 70'000})) << "the best ones";

  const std::string stronger = device.AddCar("yambo", 900);
  found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", stronger}});
  EXPECT_TRUE(found.Has("airace")) << "the recordings are of much weaker cars";

  // as if other recordings had displaced them
  server::Database(engine::Files::DataFolder() + "/server.db", false).Execute("DELETE FROM recordings");
  race(90'000);
  device.Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", run}});
  race(90'000);
  EXPECT_EQ(found["opponentOptions"].Count(), 1u) << "deleted recordings don't prevent slower ones";
}

// The server has several recordings by the same player on the same road.
TEST_F(PlayTest, NoRivalAppearsTwiceInARace) {
  Device rival(server, "tablet");
  rival.Begin();
  Value found;
  const auto search = [&](Device& by, const std::string& car) {
    found = by.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  };
  for (Device* each : {&rival, &device}) {
    const std::string car = each->AddCar("civic");
    for (int races = 0; races < 6; ++races) {
      search(*each, car);
      each->Call(
          "raceStart", Value::Map{{"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}});
      each->Call("raceEnd",
          Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}, {"finishTime", 70'000}, {"gridPosn", 4}});
      if (each == &rival && races > 1)  // from here on, all races take place on the road of the first recording
        each->Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", "UUUU"}});
    }
    search(*each, car);
    EXPECT_EQ(found["opponentOptions"].Count(), 1u);
  }
}

TEST_F(PlayTest, TheStoreSellsCardsOfOwnCarsOnce) {
  device.AddCar("civic");
  const Value item = device.Call("profileUpgradeCardsGet")["store"]["sections"]["purchaseCards"]["items"][0];
  EXPECT_EQ(item["item"]["type"].AsText(), "u_civic");
  const int64_t price = item["cost"]["qty"].AsLong();
  device.Give("c_Cash", 2 * price);
  const auto buy = [&](int64_t cash) {
    return device.Call("profileUpgradeCardsClaim", Value::Map{{"itemID", 0}, {"items", Value::Map{{"c_Cash", -cash}}}});
  };
  buy(1);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN);
  EXPECT_EQ(buy(price)["items"]["u_civic"], item["item"]["qty"]);
  buy(price);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN);
  EXPECT_EQ(device.Has("c_Cash"), price);
}

}  // namespace
