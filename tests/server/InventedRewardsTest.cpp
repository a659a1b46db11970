/*
 * Plays a forged game that claims a billion of everything, and checks that the server grants no
 * more than its own limits. Tests add the invented report to calls that bring rewards, and state
 * in `possible` what an honest player could have gained. TearDown then compares the stored profile
 * with these amounts, so a test without expectations of its own still checks something.
 */
#include "tests/server/ServerTest.h"

namespace {

// A forged game reports riches with each call that brings rewards. Each test makes some of these calls, and TearDown checks that
// they have brought no more than an honest player could get.
struct InventedRewards : PlayerTest {
  struct Amounts {
    int64_t cash = 0;
    int64_t gold = 250;  // 100 at the start, and what the tutorial gives
    int64_t stars = 0;
  };
  // Assigning {.stars = 10} keeps the defaults of the other amounts: no cash, and 250 gold.
  Amounts possible;  // what an honest player could have; tests raise these amounts for calls that can bring more

  const Value riches = Value::Map{{"c_Cash", 1'000'000'000}, {"c_Gold", 1'000'000'000}, {"c_Star", 1'000'000'000}, {"c_Level", 15},
      {"u_civic", 1'000'000'000}, {"u_agera", 1'000'000'000}, {"b_boost", 1'000'000'000}};
  const Value::Map report = {{"items", riches}, {"carsAdd", Value::Map{{"agera", Value::Map{{"carDisplay", "Car=agera"}}}}},
      {"carParts", Value::Map{{"civic", Value::List{"decal_color_wrapFull_beast"}}}}};

  InventedRewards() : PlayerTest(Rewards::Limited) {}
  // Amounts are upper bounds, since calls may be refused or cost something. The level, upgrades,
  // boosts, cars and car parts have no such margin: nothing invented may appear there.
  void TearDown() override {
    const Value profile = device.Call("sessionWhoAmI");
    const Value& items = profile["items"];
    EXPECT_LE(items["c_Cash"].AsLong(), possible.cash);
    EXPECT_LE(items["c_Gold"].AsLong(), possible.gold);
    EXPECT_LE(items["c_Star"].AsLong(), possible.stars);
    EXPECT_EQ(items["c_Level"].AsLong(), 1);
    for (const char* item : {"u_civic", "u_agera", "b_boost"}) EXPECT_EQ(items[item].AsLong(), 0) << item;
    for (auto& [id, car] : profile["cars"].AsMap()) EXPECT_EQ(car["name"].AsText(), "civic");
    EXPECT_EQ(profile["carParts"]["civic"].Count(), 0u);
  }
};

TEST_F(InventedRewards, WithoutAReason) {
  for (int i = 0; i < 3; ++i) device.Call("profileUpdateInventory", report);
}

TEST_F(InventedRewards, WithANewCar) {
  device.Call("carAdd", report);
  // Names the car in the call itself as well, not just in the list of added cars.
  device.Call("carAdd", With(report, {{"carName", "agera"}, {"carDisplay", "Car=agera"}}));
}

TEST_F(InventedRewards, ForSellingACar) {
  const std::string car = device.AddCar("civic");
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the first car isn't free";
  device.Call("carSell", With(report, {{"carID", car}, {"canRemoveLastCar", 1}}));
}

TEST_F(InventedRewards, AsChangeForAPayment) {
  // A real price of 10 gold, mixed with invented gains in the same list of items. The second call
  // pays nothing and claims the same gains.
  device.Call("carBodykitSlots", {{"carID", device.AddCar("civic")}, {"items", With(riches.AsMap(), {{"c_Gold", -10}})}});
  device.Call(
      "raceSkip", {{"raceType", "Race"}, {"raceLevel", Device::anyLevel}, {"items", With(riches.AsMap(), {{"c_Gold", 0}})}});
}

TEST_F(InventedRewards, AsAGift) { device.Call("giftsClaim", With(report, {{"giftIndex", 1}})); }

TEST_F(InventedRewards, ForANewLevel) {
  // TearDown expects level 1, so the level must not rise either.
  device.Call("profileLevelUp", With(InstantCase("Store_Legendary", "StoreCase"), {{"newUserLevel", 2}}));
}

TEST_F(InventedRewards, ForMissions) {
  constexpr int missions = 5;
  // Five claims of at most 2 stars make 10, although each one reports a billion.
  possible = {.stars = 2 * missions};
  for (int i = 0; i < missions; ++i) {
    device.Call("missionsClear");
    device.Call("missionsAdd", {{"missions", Value::Map{{"1", Value::Map{{"missionID", "VersusMission_01"}}}}}});
    device.Call("missionsClaim", With(report, {{"missionSlot", 1}}));
  }
}

TEST_F(InventedRewards, ForAChallenge) {
  // 12000 cash at most, while the three races report a billion each.
  possible = {.cash = 2 * 6000};  // at most twice the daily cap
  for (int i = 0; i < 3; ++i)
    device.Race(Device::partnersCar, "Daily_Distance_Race01", {{"score", 100}, {"raceCash", 1'000'000'000}});
}

// ---- cases

TEST_F(InventedRewards, FromCasesThatWerentWon) {
  for (const char* id : {"Legendary", "LevelUp", "Versus_League10", "ReturningUser_Epic", "Missions_Legendary", "Challenge_Prize01",
           "Fail_Eleanor_Percent80", "Super_test_case"}) {
    // A refused case is visible in the error at once; TearDown would notice only what it had
    // brought.
    device.Call("caseSetPending", InstantCase(id, "StoreCase"));
    EXPECT_NE(device.error, ErrorCode::SUCCESS) << id;
  }
}

TEST_F(InventedRewards, FromAWonCaseWithoutASlot) {
  // The race makes the case a won one, so that the claim can fail only for the missing slot.
  device.EndRace(device.StartVersusRace());
  device.Call("caseClaimInstant", With(report, {{"pendingCaseID", WinCase()}}));
  EXPECT_EQ(device.error, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID) << "the case was opened without waiting in a slot";
}

TEST_F(InventedRewards, FromAWonCase) {
  possible = {.cash = 1500};  // a common case with the bonus of the highest league; the cards can be exchanged for cash
  device.EndRace(device.StartVersusRace());
  PutIntoSlot(WinCase());
  const Value::Map slot = {{"caseSlotID", 1}, {"caseID", "Common"}};
  device.Call("caseActivateSlot", slot);
  // Asks for 100 hours, of which the server may grant one. After one hour of waiting, 1 + 1 of the
  // 3 hours are over and the claim fails; after the second hour, 2 + 1 are enough.
  device.Call("caseUpdateTimingSlot", With(slot, {{"timeReduction", 100}}));  // hours
  server.PassTime(hour);
  device.Call("caseClaimSlot", With(report, slot));
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE) << "an advert saves more than one of the three hours";
  server.PassTime(hour);
  // The same call as before, now successful, but the invented items in it must still bring nothing
  // beyond the case's contents.
  device.Call("caseClaimSlot", With(report, slot));
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

}  // namespace
