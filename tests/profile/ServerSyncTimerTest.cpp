#include <array>
#include "core/extensions/DateTimeHelpers.h"
#include "game/profile/ServerSyncTimer.h"
#include "tests/World.h"

static constexpr int64_t second = engine::Clock::TicksPerSecond;
static constexpr int64_t timerStart = DateTimeHelpers::Epoch + 1000 * second;  // "next" in the data below

// The timer changes its value every ten seconds, for the first time at the start, until the value reaches its limit.
TEST(ServerSyncTimer, StepsUntilItsLimit) {
  constexpr std::array<int64_t, 4> times{0, 1, 25, 100};  // s
  const struct {
    const char* description;
    const char* data;
    std::array<int, times.size()> values;  // expected values at the times above
  } cases[] = {
      {.description = "falls to its limit",
          .data = R"({"direction": "decrease", "qty": 5, "changeAmount": 2, "changeInterval": 10, "limit": 1, "next": 1000})",
          .values = {3, 3, 1, 1}},
      {.description = "grows to its limit",
          .data = R"({"direction": "increase", "qty": 0, "changeAmount": 1, "changeInterval": 10, "outerLimit": 3, "next": 1000})",
          .values = {1, 1, 3, 3}},
      {.description = "starts beyond a soft limit, and stays there",
          .data = R"({"direction": "increase", "qty": 9, "changeAmount": 1, "changeInterval": 10, "softLimit": 5, "next": 1000})",
          .values = {9, 9, 9, 9}},
      {.description = "grows without a limit",
          .data = R"({"direction": "increase", "qty": 0, "changeAmount": 1, "changeInterval": 10, "next": 1000})",
          .values = {1, 1, 3, 11}},
      {.description = "is stopped",
          .data = R"({"direction": "increase", "qty": 4, "changeAmount": 1, "changeInterval": 10, "limit": 9, "next": -1})",
          .values = {4, 4, 4, 4}},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.description);
    ServerSyncTimer timer;
    timer.SyncFromServer(engine::ReadJson(c.data));
    std::array<int, times.size()> values{};
    for (size_t i = 0; i < values.size(); ++i) {
      timer.Update(timerStart + times[i] * second);
      values[i] = timer.Current();
    }
    EXPECT_EQ(values, c.values);
  }
}

TEST(ServerSyncTimer, TellsWhenARepairWillBeComplete) {
  constexpr int damage = 3;  // %
  ServerSyncTimer repair;
  repair.SyncFromServerForCarRepair(damage, /*nextStep=*/timerStart, /*stepInterval=*/second);
  EXPECT_EQ(repair.GetTimeWhenWillReachValue(damage), 0) << "that is the present value";
  const int64_t completion = repair.GetTimeWhenWillReachValue(0);
  repair.Update(completion - 1);
  EXPECT_EQ(repair.Current(), 1);
  repair.Update(completion);
  EXPECT_EQ(repair.Current(), 0);
}
