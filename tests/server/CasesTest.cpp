#include "engine/core/Frame.h"
#include "game/data/store/DRewardable.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Cases: winning, waiting and opening.
struct CasesTest : PlayerTest {
  static constexpr int notYetOpen = ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE;  // the server has no code of its own for this
  static constexpr int rushPrice = 30;                                          // gold for opening a common case at once
  const Value firstSlot = Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}};
  // A request to open the case in the first slot, with these contents. The first cards of a car bring the car, too.
  const Value claim = With(firstSlot,
      {{"items", Value::Map{{"c_Cash", 60}, {"u_civic", 3}}},
          {"carsAdd", Value::Map{{"civic", Value::Map{{"carName", "civic"}, {"carDisplay", "Car=civic"}, {"preset", 1}}}}}});
};

TEST_F(CasesTest, AWonCaseIsPutIntoASlot) {
  const Value won = ClaimWonCase();
  EXPECT_EQ(won["slotCaseCount"].AsLong(), 1);
  ASSERT_EQ(won["pendingCases"].Count(), 1u);
  const Value placed = PutIntoSlot(PendingCase(won));
  EXPECT_EQ(placed["cases"][0]["caseID"].AsText(), "Common");
  EXPECT_EQ(placed["cases"].Count(), 4u) << "the game needs all slots";
  EXPECT_EQ(placed["pendingCases"].Count(), 0u);
}

TEST_F(CasesTest, CasesOpenWithTime) {
  PutIntoSlot(PendingCase(ClaimWonCase()));
  device.Call("caseClaimSlot", claim);
  EXPECT_EQ(device.error, notYetOpen) << "its time hasn't started yet";
  const Value active = device.Call("caseActivateSlot", firstSlot);
  EXPECT_EQ(active["cases"][0]["available"].AsLong() - active["time"].AsLong(), 3 * hour);
  device.Call("caseUpdateTimingSlot", With(firstSlot, {{"timeReduction", 1.5}}));  // half of the three hours, for an advert
  server.PassTime(hour);
  device.Call("caseClaimSlot", claim);
  EXPECT_EQ(device.error, notYetOpen);
  server.PassTime(hour / 2);
  const Value opened = device.Call("caseClaimSlot", claim);
  EXPECT_EQ(opened["items"]["u_civic"].AsLong(), 3);
  EXPECT_EQ(opened["carsAdd"]["success"][0]["name"].AsText(), "civic") << "the first cards of a car include the car itself";
  device.Call("caseClaimSlot", claim);
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASE_SLOT_EMPTY);
}

TEST_F(CasesTest, GoldOpensAPendingCaseAtOnce) {
  const std::string pending = PendingCase(ClaimWonCase());
  const auto open = [&](Value::Map cost) {
    return device.Call("caseClaimSlot",
        Value::Map{{"pendingCaseID", pending}, {"caseID", "Common"}, {"instaClaim", true}, {"cost", std::move(cost)},
            {"items", Value::Map{{"c_Cash", 1}}}});
  };
  open({{"c_Gold", startingGold + 1}});
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  open({{"c_Gold", 1}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "three hours cost more";
  open({{"c_Gold", rushPrice}, {"c_Cash", -500}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "opening a case can't give cash";
  EXPECT_EQ(open({{"c_Gold", rushPrice}})["items"]["c_Gold"].AsLong(), startingGold - rushPrice);
}

TEST_F(CasesTest, AFifthCaseFindsNoSlot) {
  for (int i = 0; i < 4; ++i) PutIntoSlot(PendingCase(ClaimWonCase()));
  const std::string excess = PendingCase(ClaimWonCase());
  PutIntoSlot(excess);
  EXPECT_EQ(device.error, ErrorCode::SLOT_CASES_ALL_SLOTS_FULL);
  EXPECT_EQ(device.Call("caseClearPending", Value::Map{{"pendingCaseID", excess}})["pendingCases"].Count(), 0u);
  PutIntoSlot("p99");
  EXPECT_EQ(device.error, ErrorCode::PENDING_CASE_INVALID);
}

TEST_F(CasesTest, CasesKeepTheirLeague) {
  const std::string league = "Versus_1v1_League02";
  const Value placed = PutIntoSlot(PendingCase(ClaimWonCase(league)));
  EXPECT_EQ(placed["cases"][0]["caseLeague"].AsText(), league) << "the league, which determines the bonus of the case, was lost";
}

TEST_F(CasesTest, MissionCasesAreCounted) {
  device.Give("c_Star", 300);
  for (int bought = 1; bought <= 2; ++bought) {
    const Value answer = device.Call("caseSetPending",
        Value::Map{{"caseID", "Missions_Rare"}, {"caseType", "MissionsStar"}, {"caseCategory", "instant"},
            {"items", Value::Map{{"c_Star", -150}}}});
    EXPECT_EQ(answer["missionCaseCount"].AsLong(), bought) << "each is better than the last one";
  }
}

TEST_F(CasesTest, OpeningACaseEarlyCostsWhatTheGameShows) {
  device.Give("c_Gold", 1000);
  for (const int hoursWaited : {0, 2}) {
    PutIntoSlot(PendingCase(ClaimWonCase()));
    const Value slot = device.Call("caseActivateSlot", firstSlot);
    server.PassTime(hoursWaited * hour);
    const int64_t left = slot["cases"][0]["available"].AsLong() - slot["time"].AsLong() - hoursWaited * hour;
    const auto open = [&](int gold) {
      device.Call("caseClaimSlot", With(firstSlot, {{"cost", Value::Map{{"c_Gold", gold}}}}));
      return device.error;
    };
    const int price = DRewardable::CalculateRushCost(left * engine::Clock::TicksPerSecond);
    EXPECT_EQ(open(price / 2), ErrorCode::UNKNOWN_ERROR) << hoursWaited;
    EXPECT_EQ(open(price), ErrorCode::SUCCESS) << hoursWaited;
  }
}

}  // namespace
