#include <gtest/gtest.h>
#include "engine/core/Log.h"
using namespace engine;

TEST(Log, AHandlerMayDestroyOtherListeners) {
  // The latest listener is called first, so `third` destroys `second` before its turn.
  std::string lines;
  const LogListener first([&](LogLevel, const std::string& line) { lines += "first: " + line; });
  auto second = std::make_unique<LogListener>([&](LogLevel, const std::string&) { lines += "second"; }, LogListener::OnlyListens);
  const LogListener third([&](LogLevel, const std::string&) { second.reset(); }, LogListener::OnlyListens);
  LogInfo("hello");
  EXPECT_EQ(lines, "first: hello");
}
