#include <gtest/gtest.h>
#include <ctime>
#include <optional>
#include <string>
#include <thread>
#include <vector>
#include "server/CallSlots.h"

using server::CallSlots;

namespace {

void UseProcessorFor10Milliseconds() {
  const std::clock_t end = std::clock() + CLOCKS_PER_SEC / 100;
  while (std::clock() < end) {}
}

// Lets these callers wait, in this order, while the only slot is taken by a call of the "greedy" caller, which uses much processor
// time. Returns the callers in the order in which they get the slot afterwards.
std::vector<std::string> OrderAfterGreedyCall(const std::vector<std::string>& callers) {
  CallSlots slots(1);
  std::vector<std::string> served;
  std::vector<std::thread> calls;
  {
    const CallSlots::Slot current(slots, "greedy", /*session=*/"");
    for (const std::string& caller : callers) {
      calls.emplace_back([&slots, &served, caller] {
        const CallSlots::Slot slot(slots, caller, /*session=*/"");
        served.push_back(caller);
      });
      while (slots.WaitingCount() < calls.size()) std::this_thread::yield();
    }
    UseProcessorFor10Milliseconds();
  }
  for (std::thread& call : calls) call.join();
  return served;
}

TEST(CallSlots, CallersWithLittleProcessorTimeComeFirst) {
  EXPECT_EQ(OrderAfterGreedyCall({"greedy", "modest"}), (std::vector<std::string>{"modest", "greedy"}));
}

// The call that occupies the slot at first counts as number 1, so number 4 is the third call that gets the slot after it.
TEST(CallSlots, EveryFourthSlotIsForTheCallThatHasWaitedLongest) {
  EXPECT_EQ(
      OrderAfterGreedyCall({"greedy", "greedy", "a", "b", "c"}), (std::vector<std::string>{"a", "b", "greedy", "c", "greedy"}));
}

TEST(CallSlots, OnlyCallsOfTheSameSessionWaitForEachOther) {
  CallSlots slots(8);
  std::optional<CallSlots::Slot> first(std::in_place, slots, /*caller=*/"", "mine");
  std::thread second([&] { const CallSlots::Slot slot(slots, /*caller=*/"", "mine"); });
  while (!slots.WaitingCount()) std::this_thread::yield();
  const CallSlots::Slot other(slots, /*caller=*/"", "theirs");
  EXPECT_EQ(slots.WaitingCount(), 1u);
  first.reset();
  second.join();
}

}  // namespace
