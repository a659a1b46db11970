#include <deque>
#include "game/profile/server/LocalAccountProof.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Calls about purchases and races, and what several devices and a changed clock do to them.
struct PlayTest : PlayerTest {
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

TEST_F(PlayTest, EachRaceHasAnIdAndASeed) {
  const Value race = StartRace(device.AddCar("civic"));
  EXPECT_FALSE(race["raceID"].AsText().empty());
  EXPECT_GE(race["seed"].AsLong(), 0);
  EXPECT_LT(race["seed"].AsLong(), 1'000'000'000);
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
    EXPECT_TRUE(skip(10)) << "each further skip costs more";
    EXPECT_FALSE(skip(10)) << "each further skip costs more";
    EXPECT_TRUE(skip(15)) << "each further skip costs more";
    server.PassTime(3600);
  }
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

// A player who corrects a wrong date on the computer must not have to wait for a year.
TEST_F(PlayTest, TimersEndInTimeWhenTheClockGoesBack) {
  constexpr int year = 365 * 24 * 3600;
  const std::string id = device.AddCar("civic");
  server.PassTime(year);
  device.Call("sessionInit", Value::Map{{"l", "en"}});
  device.Call("giftsClaim", Value::Map{{"giftIndex", 1}, {"items", Value::Map{{"c_Cash", 50}}}});
  PutIntoSlot(PendingCase(WinCase()));
  device.Call("caseActivateSlot", Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}});
  WinRace(StartRace(id), 50);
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
  EXPECT_FALSE(device.Call("sessionInit", Value::Map{{"l", "en"}, {"hideCases", 1}}).Has("cases")) << "the game has them already";
}

}  // namespace
