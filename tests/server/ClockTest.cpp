#include "tests/server/Device.h"

namespace {

// A player has played with a wrong date, a year ahead, and corrects it. All timers must end as if they had begun now.
struct CorrectedClockTest : PlayerTest {
  static constexpr int64_t year = 365 * day;
  const std::string car = device.AddCar("civic");

  // Starts the timers that are named at the end of each line.
  void StartTimers() {
    device.Call("giftsClaim", Value::Map{{"giftIndex", 1}, {"items", Value::Map{{"c_Cash", 50}}}});  // the next gift
    PutIntoSlot(PendingCase(ClaimWonCase()));
    device.Call("caseActivateSlot", Value::Map{{"caseSlotID", 1}, {"caseID", "Common"}});  // the case
    WinRace(StartRace(car), /*damage=*/50);                                                // the repair
    device.Call("missionsGet");                                                            // new missions
    device.Call("profileUpgradeCardsGet");                                                 // the next cards on sale
  }
};

TEST_F(CorrectedClockTest, TimersEndInTime) {
  server.PassTime(year);
  device.Call("sessionInit", Value::Map{{"l", "en"}});
  StartTimers();
  server.PassTime(-year);

  // The game says that it has these sections. The server must send them nevertheless, with the corrected times.
  const Value hideFlags = Value::Map{{"hideCases", 1}, {"hideMissions", 1}, {"hideGarage", 1}};
  const Value profile = device.Call("sessionInit", With(hideFlags, {{"l", "en"}}));
  const auto hoursUntil = [&](const Value& end) { return double(end.AsLong() - profile["time"].AsLong()) / hour; };
  EXPECT_DOUBLE_EQ(hoursUntil(profile["gifts"]["timers"]["claim"]), 4) << "the next gift";
  EXPECT_DOUBLE_EQ(hoursUntil(profile["cases"][0]["available"]), 3) << "the case in the slot";
  EXPECT_DOUBLE_EQ(hoursUntil(profile["cars"][car]["next"]), .01) << "until the next percent is repaired";
  EXPECT_LE(hoursUntil(profile["missionsMeta"]["missionsTimers"]["missionsRefresh"]["next"]), 24);
  const Value store = device.Call("profileUpgradeCardsGet")["store"];
  EXPECT_LE(hoursUntil(store["sections"]["purchaseCards"]["countdown"]), 24.01);
  EXPECT_FALSE(device.Call("sessionInit", hideFlags).Has("cases")) << "the game has the corrected times already";
}

}  // namespace
