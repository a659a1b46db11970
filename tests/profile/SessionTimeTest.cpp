// The time of the server, which the game uses instead of the device's clock.
#include <cstdlib>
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

// ---- the device

struct TravellingDevice : SessionTime {
  ~TravellingDevice() override { SetTimeZone(nullptr); }
  static void SetTimeZone(const char* zone) {  // null: that of the computer
    if (zone) setenv("TZ", zone, /*overwrite=*/1);
    else unsetenv("TZ");
    tzset();
  }
};

TEST_F(TravellingDevice, KeepsTheTime) {
  SetTimeZone("UTC");
  const int64_t before = UnbiasedTime::Now();
  SetTimeZone("XST-9");  // nine hours ahead of UTC
  ExpectUnchanged(before);
}

TEST_F(SessionTime, SurvivesACorrectionOfTheDevicesClock) {
  constexpr int64_t hour = 3600 * engine::Clock::TicksPerSecond;
  const int64_t before = UnbiasedTime::Now();
  engine::Clock::SetUtcTicks(engine::Clock::UtcTicks() + 3 * hour);
  Answer("sessionUpdateTimes", Value::Map{{"time", sessionStart + 9}});
  AwaitSuccess([](auto callback) { Data_Common::ServerCalls().sessionUpdateTimes()->Call(Value::List{}, callback); });
  ExpectUnchanged(before);
}

// ---- the server

// A call that is sent again gets its first answer again.
TEST_F(SessionTime, IgnoresTheEarlierTimeOfARepeatedAnswer) {
  const int64_t before = UnbiasedTime::Now();
  Answer("raceStart", Value::Map{{"time", sessionStart - 10'000}});
  AwaitSuccess([](auto callback) {
    Data_Common::ServerCalls().raceStart()->Call(Value::List{"Race", "g1", "Level", /*gridSize=*/1}, callback);
  });
  ExpectUnchanged(before);
}
