#include <gtest/gtest.h>
#include <thread>
#include "server/CallSlots.h"

// Uses 10 ms of processor time.
static void Work() {
  for (const std::clock_t start = std::clock(); std::clock() < start + CLOCKS_PER_SEC / 100;) {}
}

// Calls arrive while another call is being processed. Callers with the least processing time so far come first, but every fourth
// slot goes to the call that has waited longest.
TEST(CallSlots, PreferCallersWithTheLeastProcessingTime) {
  server::CallSlots slots(1);
  std::vector<std::string> served;
  std::vector<std::thread> calls;
  const auto begin = [&](const std::string& caller, const std::string& session) {
    calls.emplace_back([&, caller, session] {
      const server::CallSlots::Slot slot(slots, caller, session);
      served.push_back(session);
      if (caller == "greedy") Work();
    });
    while (slots.WaitingCount() < calls.size()) std::this_thread::yield();  // until the call is in the queue
  };
  {
    const server::CallSlots::Slot first(slots, "greedy", "");
    for (const std::string session : {"a", "b", "c"}) begin("greedy", session);
    begin("modest", "d");
    begin("other", "e");
    begin("third", "f");
    Work();
  }
  for (auto& call : calls) call.join();
  // The greedy caller's first call, which isn't listed, got the first slot. The next two slots go to callers who have used no time,
  // and the fourth to the call that has waited longest ("a"). This pattern continues: every fourth slot goes to the call that has
  // waited longest.
  EXPECT_EQ(served, (std::vector<std::string>{"d", "e", "a", "f", "b", "c"}));
}

TEST(CallSlots, CarryOutCallsOfASessionInOrder) {
  server::CallSlots slots(8);
  int served = 0;
  std::thread second;
  {
    const server::CallSlots::Slot first(slots, "", "mine");
    second = std::thread([&] {
      const server::CallSlots::Slot slot(slots, "", "mine");
      ++served;
    });
    while (!slots.WaitingCount()) std::this_thread::yield();
    const server::CallSlots::Slot others(slots, "", "theirs");
    EXPECT_EQ(served, 0);
  }
  second.join();
  EXPECT_EQ(served, 1);
}
