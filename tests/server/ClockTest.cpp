#include "tests/server/ServerTest.h"

namespace {

// The player has played with a wrong date, a year ahead, and corrects it. All timers must then end as if they had just begun.
struct CorrectedClockTest : PlayerTest {
  static constexpr int64_t year = 365 * day;

  CorrectedClockTest() {
    server.PassTime(year);
    device.Call("sessionInit");
  }
  // Returns the profile that the game gets at its next start. The game says that it has these sections already.
  Value RestartGame() { return device.Call("sessionInit", {{"hideCases", 1}, {"hideMissions", 1}, {"hideGarage", 1}}); }
  Value CorrectClockAndRestartGame() {
    server.PassTime(-year);
    return RestartGame();
  }
  // Returns the hours from a server's answer to a time that it contains.
  static double HoursUntil(const Value& time, const Value& answer) {
    return double(time.AsLong() - answer["time"].AsLong()) / hour;
  }
};

TEST_F(CorrectedClockTest, TheNextGiftComesInTime) {
  device.Call("giftsClaim", {{"giftIndex", 1}, {"items", Value::Map{{"c_Cash", 50}}}});
  const Value profile = CorrectClockAndRestartGame();
  EXPECT_DOUBLE_EQ(HoursUntil(profile["gifts"]["timers"]["claim"], profile), 4);
}

TEST_F(CorrectedClockTest, CasesOpenInTime) {
  PutIntoSlot(WinCase());
  device.Call("caseActivateSlot", {{"caseSlotID", 1}, {"caseID", "Common"}});
  const Value profile = CorrectClockAndRestartGame();
  EXPECT_DOUBLE_EQ(HoursUntil(profile["cases"][0]["available"], profile), 3);
}

TEST_F(CorrectedClockTest, CarsAreRepairedInTime) {
  const std::string car = device.AddCar("civic");
  device.EndRace(device.StartRace(car), {{"carDamage", 50}});
  const Value profile = CorrectClockAndRestartGame();
  EXPECT_DOUBLE_EQ(HoursUntil(profile["cars"][car]["next"], profile), .01);  // the time to repair one percent
}

TEST_F(CorrectedClockTest, NewMissionsComeWithinADay) {
  device.Call("missionsGet");
  const Value profile = CorrectClockAndRestartGame();
  EXPECT_LE(HoursUntil(profile["missionsMeta"]["missionsTimers"]["missionsRefresh"]["next"], profile), 24);
}

TEST_F(CorrectedClockTest, NewCardsAreOnSaleWithinADay) {
  device.AddCar("civic");
  device.Call("profileUpgradeCardsGet");
  CorrectClockAndRestartGame();
  const Value answer = device.Call("profileUpgradeCardsGet");
  EXPECT_LE(HoursUntil(answer["store"]["sections"]["purchaseCards"]["countdown"], answer), 24);
}

TEST_F(CorrectedClockTest, TheGameGetsTheCorrectedTimesOnce) {
  EXPECT_TRUE(CorrectClockAndRestartGame().Has("cases"));
  EXPECT_FALSE(RestartGame().Has("cases"));
}

}  // namespace
