#include <array>
#include "core/extensions/DateTimeHelpers.h"
#include "game/profile/ServerSyncTimer.h"
#include "tests/World.h"

// The timer changes its value every ten seconds, for the first time at the start, until the value reaches its limit. It changes by
// 1, unless the server sends another "changeAmount".
TEST(ServerSyncTimer, StepsUntilItsLimit) {
  using engine::Value;
  constexpr int64_t start = 1000;                         // Unix time
  constexpr std::array<int64_t, 4> times{0, 1, 25, 100};  // s after the start
  const struct {
    const char* description;
    Value::Map data;                       // further members of the server's data
    std::array<int, times.size()> values;  // expected values at the times above
  } cases[] = {
      {.description = "falls to its limit",
          .data = {{"direction", "decrease"}, {"qty", 5}, {"changeAmount", 2}, {"limit", 1}},
          .values = {3, 3, 1, 1}},
      {.description = "grows to its limit",
          .data = {{"direction", "increase"}, {"qty", 0}, {"outerLimit", 3}},
          .values = {1, 1, 3, 3}},
      {.description = "starts beyond a soft limit, and stays there",
          .data = {{"direction", "increase"}, {"qty", 9}, {"softLimit", 5}},
          .values = {9, 9, 9, 9}},
      {.description = "grows without a limit", .data = {{"direction", "increase"}, {"qty", 0}}, .values = {1, 1, 3, 11}},
      {.description = "is stopped",
          .data = {{"direction", "increase"}, {"qty", 4}, {"limit", 9}, {"next", -1}},
          .values = {4, 4, 4, 4}},
  };
  for (auto& [description, data, expectedValues] : cases) {
    SCOPED_TRACE(description);
    Value serverData = Value::Map{{"changeInterval", 10}, {"next", start}};
    for (auto& [name, value] : data) serverData.Set(name, value);
    ServerSyncTimer timer;
    timer.SyncFromServer(serverData);

    std::array<int, times.size()> values{};
    for (size_t i = 0; i < values.size(); ++i) {
      timer.Update(DateTimeHelpers::UnixTimeToTicks(start + times[i]));
      values[i] = timer.Current();
    }
    EXPECT_EQ(values, expectedValues);
  }
}

TEST(ServerSyncTimer, TellsWhenARepairWillBeComplete) {
  constexpr int64_t second = engine::Clock::TicksPerSecond;
  constexpr int64_t start = 1000 * second;  // any time
  constexpr int damage = 3;                 // %
  ServerSyncTimer repair;
  repair.SyncFromServerForCarRepair(damage, /*nextChange=*/start, /*changeInterval=*/second);
  EXPECT_EQ(repair.GetTimeWhenWillReachValue(damage), 0) << "that is the present value";

  const int64_t completion = repair.GetTimeWhenWillReachValue(0);
  repair.Update(completion - 1);
  EXPECT_EQ(repair.Current(), 1);
  repair.Update(completion);
  EXPECT_EQ(repair.Current(), 0);
}
