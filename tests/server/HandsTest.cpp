#include <gtest/gtest.h>
#include <thread>
#include "server/Hands.h"

static void Work() {
  for (const std::clock_t start = std::clock(); std::clock() < start + CLOCKS_PER_SEC / 100;) {}
}

// Calls arrive while another one is carried out. Callers with the least processing time so far come first, except for each fourth
// call, which is the one that has waited longest.
TEST(Hands, GoToTheCallersWithTheLeastUse) {
  server::Hands hands(1);
  std::vector<std::string> served;
  std::vector<std::thread> calls;
  const auto begin = [&](const std::string& caller, const std::string& session) {
    calls.emplace_back([&, caller, session] {
      const server::Hands::Hand hand(hands, caller, session);
      served.push_back(session);
      if (caller == "greedy") Work();
    });
    while (hands.Waiting() < calls.size()) std::this_thread::yield();
  };
  {
    const server::Hands::Hand first(hands, "greedy", "");
    for (const std::string session : {"a", "b", "c"}) begin("greedy", session);
    begin("modest", "d");
    begin("other", "e");
    begin("third", "f");
    Work();
  }
  for (auto& call : calls) call.join();
  EXPECT_EQ(served, (std::vector<std::string>{"d", "e", "a", "f", "b", "c"}));
}

TEST(Hands, CarryOutCallsOfASessionInOrder) {
  server::Hands hands(8);
  int served = 0;
  std::thread second;
  {
    const server::Hands::Hand first(hands, "", "mine");
    second = std::thread([&] {
      const server::Hands::Hand hand(hands, "", "mine");
      ++served;
    });
    while (!hands.Waiting()) std::this_thread::yield();
    const server::Hands::Hand others(hands, "", "theirs");
    EXPECT_EQ(served, 0);
  }
  second.join();
  EXPECT_EQ(served, 1);
}
