/*
 * Sends the calls of a game to a test server, and compares the answers with amounts and times that
 * follow from the earlier steps of the same test. The device keeps the error of its latest call,
 * so a test checks it before the next call. Timers are tested by moving the server's clock instead
 * of waiting. Several devices that log in with the same token act for one player, but keep their
 * own races and receipts.
 */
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
  // One cash too many: 100 - 101 = -1. The stars in the same call must then be refused too, which
  // the check of c_Star below shows.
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
  // Enough for two purchases, so that the second one can only fail because the item is sold, not
  // for lack of cash.
  device.Give("c_Cash", 2 * price);
  const auto buy = [&](int64_t cash) {
    return device.Call("profileUpgradeCardsClaim", Value::Map{{"itemID", 0}, {"items", Value::Map{{"c_Cash", -cash}}}});
  };
  buy(1);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN);
  // Succeeds after the wrong price of 1, so a refused attempt doesn't use up the item.
  EXPECT_EQ(buy(price)["items"]["u_civic"], item["item"]["qty"]);
  buy(price);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN);
  // Of 2 * price, one price is left: neither refused purchase has cost anything.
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
  // The second round shows that the prices start again after 24 hours, too: 0, 10, 15. Both rounds
  // cost 2 * (10 + 15) = 50 gold.
  for (int days = 0; days < 2; ++days) {
    EXPECT_EQ(free(), 1) << "a text in the game promises one free skip";
    EXPECT_TRUE(skip(0));
    server.PassTime(23 * 3600);
    EXPECT_EQ(free(), 0);
    EXPECT_TRUE(skip(10)) << "each further skip costs more";
    // The price is 15 by now. Being refused doesn't raise it further, since 15 is accepted next.
    EXPECT_FALSE(skip(10)) << "each further skip costs more";
    EXPECT_TRUE(skip(15)) << "each further skip costs more";
    server.PassTime(3600);
  }
}

// A player leaves a paused race on each of several devices, and later ends each of them there. If the answer about a race's payment
// gets lost, the game checks at its next start on that device whether the server has processed it.
TEST_F(PlayTest, EachDeviceHasItsOwnLastRaceAndReceipt) {
  struct PausedRace {
    Device device;
    std::string id;
    // Contains the race's id, so the receipts of the devices differ and can't be mistaken for each
    // other.
    std::string Receipt() const { return "{\"race\":\"" + id + "\",\"step\":3}"; }
  };
  const Value network = Value::Map{{"token", LocalAccountProof("Facebook")}};
  device.Call("sessionFacebookLogin", network);
  std::deque<PausedRace> races;
  for (const char* name : {"tablet", "desk", "laptop"}) {
    PausedRace& race = races.emplace_back(Device(server, name));
    race.device.Begin();
    race.device.Call("sessionFacebookLogin", network);
    const Value start = Value::Map{{"raceType", "Race"}, {"carID", "OVERRIDE CAR"}, {"raceLevel", "Level"}};
    race.id = race.device.Call("raceStart", start)["raceID"].AsText();
    EXPECT_FALSE(race.id.empty());
  }
  races.front().device.Give("c_Cash", 5);
  EXPECT_EQ(races.front().device.error, ErrorCode::SESSION_INACTIVE) << "the player is on the last device";

  for (PausedRace& race : races) {
    // Makes this device the active one again. Otherwise its calls would fail with
    // SESSION_INACTIVE, as above.
    race.device.Call("sessionActive");
    const Value end = Value::Map{{"raceID", race.id}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}};
    EXPECT_EQ(race.device.Call("raceEnd", end)["won"].AsInt(), 1);
    race.device.Call("profileUpdateInventory",
        Value::Map{{"items", Value::Map{{"c_Cash", 100}}}, {"data", Value::Map{{"raceSettlement", race.Receipt()}}}});
  }
  // Starts only after all races have ended. If the server kept one receipt per player, the first
  // two devices would now get that of the last.
  for (PausedRace& race : races) {
    race.device.Call("sessionInit", Value::Map{{"l", "en"}});
    EXPECT_EQ(race.device.Call("sessionWhoAmI")["data"]["raceSettlement"].AsText(), race.Receipt());
  }
}

TEST_F(PlayTest, SocialNetworksCanBeUnlinked) {
  device.Call("sessionFacebookLogin", Value::Map{{"token", LocalAccountProof("Facebook")}});
  EXPECT_NE(device.Call("sessionWhoAmI")["hasFacebook"].AsText(), "");
  EXPECT_EQ(device.Call("sessionFacebookLogout")["hasFacebook"].AsText(), "");
}

// A player who corrects a wrong date on the computer must not have to wait for a year.
TEST_F(PlayTest, TimersEndInTimeWhenTheClockGoesBack) {
  constexpr int year = 365 * 24 * 3600;
  const std::string id = device.AddCar("civic");
  // The timers below start while the clock is a year ahead. If their ends stayed as they are when
  // it goes back, the gift would take 8760 + 4 hours instead of 4.
  server.PassTime(year);
  device.Call("sessionInit", Value::Map{{"l", "en"}});
  device.Call("giftsClaim", Value::Map{{"giftIndex", 1}, {"items", Value::Map{{"c_Cash", 50}}}});
  PutIntoSlot(PendingCase(WinCase()));
  device.Call("caseActivateSlot", Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}});
  WinRace(StartRace(id), 50);
  device.Call("missionsGet");
  device.Call("profileUpgradeCardsGet");
  server.PassTime(-year);

  // The game reports that it has its cases, missions and garage already. Their timers have changed
  // with the clock, so the answer must contain them nevertheless.
  const Value profile =
      device.Call("sessionInit", Value::Map{{"l", "en"}, {"hideCases", 1}, {"hideMissions", 1}, {"hideGarage", 1}});
  // Measures from the server's time in this answer, so the first checks can expect exact values:
  // .01 hours are 36 seconds.
  const auto hours = [&](const Value& end) { return double(end.AsLong() - profile["time"].AsLong()) / 3600; };
  EXPECT_DOUBLE_EQ(hours(profile["gifts"]["timers"]["claim"]), 4);
  EXPECT_DOUBLE_EQ(hours(profile["cases"][0]["available"]), 3);
  EXPECT_DOUBLE_EQ(hours(profile["cars"][id]["next"]), .01);
  EXPECT_LE(hours(profile["missionsMeta"]["missionsTimers"]["missionsRefresh"]["next"]), 24);
  // This end comes from a later call than the time it is compared with, so 36 seconds more are
  // allowed.
  EXPECT_LE(hours(device.Call("profileUpgradeCardsGet")["store"]["sections"]["purchaseCards"]["countdown"]), 24.01);
  // The corrected timers have been sent once, so hideCases works as usual again.
  EXPECT_FALSE(device.Call("sessionInit", Value::Map{{"l", "en"}, {"hideCases", 1}}).Has("cases")) << "the game has them already";
}

}  // namespace
