// During a session, the game asks the server at intervals whether there is something new.
#include "tests/profile/Player.h"

struct Polling : Player {
  static constexpr int interval = 100;  // s

  // Starts a session, and returns once the first request is scheduled. The server has a timestamp for each kind of news. Here,
  // these are small numbers, of which only the order matters.
  void StartPolling() {
    StartWith(Value::Map{{"times", Value::Map{{"pollInterval", interval}, {"notifications", 4}, {"prizes", 4}}}});
    ASSERT_TRUE(world::Await([] { return User().IsSessionRoutineRunning(); }));
    server.ForgetCalls();
  }
};

TEST_F(Polling, FetchesWhatIsNewAfterTheInterval) {
  Answer("sessionUpdateTimes", R"({"notifications": 5, "prizes": 6, "news": 0})");
  StartPolling();
  world::Play(interval - 1);
  EXPECT_EQ(server.TakeCalls(), "");
  world::Play(3);  // the game adds a small margin to the interval
  EXPECT_TRUE(world::Await([&] { return server.HasReceived("profileGetPrizes"); }));
  EXPECT_EQ(server.TakeCalls(), "sessionUpdateTimes SessionGetNotifications profileGetPrizes");
}

TEST_F(Polling, ReloadsAllTimersIfTheServersClockWasSetBack) {
  constexpr int64_t hour = 3600;  // s
  Answer("sessionUpdateTimes", Value::Map{{"time", sessionStart - hour}});
  StartPolling();
  world::Play(interval + 2);  // with the margin
  EXPECT_TRUE(world::Await([&] { return server.HasReceived("sessionWhoAmI"); }));
}
