/*
 * Follows won cases from the pending list through the slots until they are opened, and checks the
 * waiting times and prices on the way. A case is won, put into a slot and given a timer, in this
 * order, and then opens when its time is up or when gold is paid. Tests move the server's clock
 * instead of waiting. Most of them use the first slot, which a single placed case gets, and judge
 * an attempt by the error code of the last call.
 */
#include "engine/core/Frame.h"
#include "game/data/store/DRewardable.h"
#include "tests/server/ServerTest.h"

namespace {

// Cases that the player wins in races. They are put into slots, where they open after some hours.
struct CasesTest : PlayerTest {
  static constexpr int64_t openingTime = 3 * hour;
  static constexpr int notYetOpen = ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE;  // the server has no code of its own for this
  // Identifies slot and case in each request about the slot. With() adds further details to it.
  const Value::Map firstSlot = {{"caseSlotID", 1}, {"caseID", "Common"}};

  void StartTimer() { device.Call("caseActivateSlot", firstSlot); }
  // Opens the case in the first slot. details: such as {{"cost", …}} to pay for it, or what the case contains
  Value Open(const Value::Map& details = {}) { return device.Call("caseClaimSlot", With(firstSlot, details)); }
  // For tests in which only the success matters; the contents of the answer are dropped.
  int TryToOpen(const Value::Map& details = {}) {  // returns the error code
    Open(details);
    return device.error;
  }
};

// ---- slots

TEST_F(CasesTest, AWonCaseIsPutIntoASlot) {
  const Value placed = PutIntoSlot(WinCase());
  EXPECT_EQ(placed["cases"][0]["caseID"].AsText(), "Common");
  EXPECT_EQ(placed["cases"].Count(), 4u) << "the game needs all slots";
  // Placing the case must also take it off the pending list, or it could be placed twice.
  EXPECT_EQ(placed["pendingCases"].Count(), 0u);
  EXPECT_EQ(placed["slotCaseCount"].AsLong(), 1);
}

TEST_F(CasesTest, AFifthCaseFindsNoSlot) {
  for (int slot = 1; slot <= 4; ++slot) PutIntoSlot(WinCase());
  // The ID is kept because the refused case stays pending, and the player can still discard it by
  // this ID.
  const std::string fifth = WinCase();
  PutIntoSlot(fifth);
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASES_ALL_SLOTS_FULL);
  EXPECT_EQ(device.Call("caseClearPending", {{"pendingCaseID", fifth}})["pendingCases"].Count(), 0u);
}

TEST_F(CasesTest, UnknownCasesAreRefused) {
  PutIntoSlot("p99");
  EXPECT_EQ(device.error, ErrorCode::PENDING_CASE_INVALID);
}

TEST_F(CasesTest, CasesKeepTheirLeague) {
  const std::string league = "Versus_1v1_League02";
  const Value placed = PutIntoSlot(WinCase(league));
  EXPECT_EQ(placed["cases"][0]["caseLeague"].AsText(), league) << "the case has lost its league, which determines the bonus";
}

// ---- opening

TEST_F(CasesTest, OpenSomeHoursAfterTheirTimerStarts) {
  PutIntoSlot(WinCase());
  EXPECT_EQ(TryToOpen(), notYetOpen) << "the timer hasn't started yet";
  StartTimer();
  // One minute short of the three hours. The two steps together reach the opening time exactly,
  // which is already late enough.
  server.PassTime(openingTime - 60);
  EXPECT_EQ(TryToOpen(), notYetOpen);
  server.PassTime(60);
  EXPECT_EQ(TryToOpen(), ErrorCode::SUCCESS);
  // Opening empties the slot, so the same case can't pay out again.
  EXPECT_EQ(TryToOpen(), ErrorCode::SLOT_CASE_SLOT_EMPTY);
}

TEST_F(CasesTest, OpenSoonerAfterAnAdvert) {
  PutIntoSlot(WinCase());
  StartTimer();
  // Three hours less 1.5 leave 1.5 hours: after one hour the case is still closed, and half an
  // hour later it opens.
  device.Call("caseUpdateTimingSlot", With(firstSlot, {{"timeReduction", 1.5}}));  // hours
  server.PassTime(hour);
  EXPECT_EQ(TryToOpen(), notYetOpen);
  server.PassTime(hour / 2);
  EXPECT_EQ(TryToOpen(), ErrorCode::SUCCESS);
}

TEST_F(CasesTest, TheFirstCardsForACarIncludeTheCar) {
  PutIntoSlot(WinCase());
  StartTimer();
  server.PassTime(openingTime);
  // The request itself lists new cars, by model and with their first look. The answer reports
  // those that were added under "success".
  const Value newCars = Value::Map{{"civic", Value::Map{{"carDisplay", "Car=civic"}}}};
  const Value opened = Open({{"items", Value::Map{{"u_civic", 3}}}, {"carsAdd", newCars}});
  EXPECT_EQ(opened["items"]["u_civic"].AsLong(), 3);
  EXPECT_EQ(opened["carsAdd"]["success"][0]["name"].AsText(), "civic");
}

// ---- prices

TEST_F(CasesTest, OpeningACaseEarlyCostsWhatTheGameShows) {
  device.Give("c_Gold", 1000);
  // With no wait the price covers three hours, and after two hours just the last one. Each round
  // ends with an opened case, which frees the first slot for the next round.
  for (const int hoursWaited : {0, 2}) {
    SCOPED_TRACE(hoursWaited);
    PutIntoSlot(WinCase());
    StartTimer();
    server.PassTime(hoursWaited * hour);
    const int64_t remainingTime = openingTime - hoursWaited * hour;
    // The game's own function sets the expected price, so server and game can't drift apart
    // unnoticed. It counts in clock ticks, hence the conversion from seconds.
    const int price = DRewardable::CalculateRushCost(remainingTime * engine::Clock::TicksPerSecond);
    // A "cost" is a positive amount, whereas prices among "items" are negative changes.
    EXPECT_EQ(TryToOpen({{"cost", Value::Map{{"c_Gold", price / 2}}}}), ErrorCode::UNKNOWN_ERROR);
    EXPECT_EQ(TryToOpen({{"cost", Value::Map{{"c_Gold", price}}}}), ErrorCode::SUCCESS);
  }
}

TEST_F(CasesTest, GoldOpensACaseWithoutASlot) {
  constexpr int price = 30;  // gold for three hours
  const std::string wonCase = WinCase();
  // Names the pending case instead of a slot. Refused attempts must leave it pending, since all
  // four use the same ID.
  const auto open = [&](Value::Map cost) {
    device.Call("caseClaimSlot", {{"pendingCaseID", wonCase}, {"cost", std::move(cost)}});
    return device.error;
  };
  EXPECT_EQ(open({{"c_Gold", 1}}), ErrorCode::UNKNOWN_ERROR) << "three hours cost more";
  // One more than the player owns: the balance must not fall below zero, even if the offer exceeds
  // the price.
  EXPECT_EQ(open({{"c_Gold", startingGold + 1}}), ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(open({{"c_Gold", price}, {"c_Cash", -500}}), ErrorCode::UNKNOWN_ERROR) << "the player gets cash for opening a case";
  EXPECT_EQ(open({{"c_Gold", price}}), ErrorCode::SUCCESS);
  // Just one payment of 30 is missing, so the three refused attempts took nothing.
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold - price);
}

TEST_F(CasesTest, BoughtMissionCasesAreCounted) {
  constexpr int price = 150;  // stars
  device.Give("c_Star", 2 * price);
  const Value::Map purchase = With(InstantCase("Missions_Rare", "MissionsStar"), {{"items", Value::Map{{"c_Star", -price}}}});
  // The stars pay for exactly two cases, 2 * 150 = 300, and the count in the answer must go from 1
  // to 2.
  for (int bought = 1; bought <= 2; ++bought)
    EXPECT_EQ(device.Call("caseSetPending", purchase)["missionCaseCount"].AsLong(), bought)
        << "the game offers the same case again";
}

}  // namespace
