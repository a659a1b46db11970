// The time of the server, which the game uses instead of the device's clock.
#include <ctime>
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "tests/profile/Player.h"

struct SessionTime : Player {
  SessionTime() { Start(existingPlayer); }
  static void ExpectUnchanged(int64_t timeBefore) {
    constexpr int64_t minute = 60 * engine::Clock::TicksPerSecond;  // allows for the duration of the calls
    EXPECT_LT(std::abs(UnbiasedTime::Now() - timeBefore), minute);
  }
};

TEST_F(SessionTime, DoesNotDependOnTheTimeZone) {
  const auto setZone = [](const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  };
  setZone("UTC");
  const int64_t before = UnbiasedTime::Now();
  setZone("XST-9");  // nine hours ahead of UTC
  ExpectUnchanged(before);
  unsetenv("TZ");
  tzset();
}

TEST_F(SessionTime, SurvivesACorrectionOfTheDevicesClock) {
  const int64_t before = UnbiasedTime::Now();
  engine::Clock::SetUtcTicks(engine::Clock::UtcTicks() + 3 * 3600 * engine::Clock::TicksPerSecond);
  Answer("sessionUpdateTimes", R"({"time": 1800000009})");
  AwaitSuccess([](const auto& answer) { Data_Common::ServerCalls().sessionUpdateTimes()->Call(Value::List{}, answer); });
  ExpectUnchanged(before);
}

TEST_F(SessionTime, IgnoresTheEarlierTimeOfARepeatedAnswer) {
  const int64_t before = UnbiasedTime::Now();
  Answer("raceStart", R"({"time": 1799990000})");  // a call that is sent again gets its first answer again
  AwaitSuccess([](const auto& answer) { Data_Common::ServerCalls().raceStart()->Call(Value::List{"Race", "g1", "L", 1}, answer); });
  ExpectUnchanged(before);
}
