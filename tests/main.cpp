// Every test begins in a new world: no objects, statics at their first values, the clock at 0.
#include <gtest/gtest.h>
#include "engine/core/Core.h"

namespace {
struct NewWorld : testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override { engine::Reset(); }
  void OnTestEnd(const testing::TestInfo&) override { engine::Reset(); }
};
}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  testing::UnitTest::GetInstance()->listeners().Append(new NewWorld);
  return RUN_ALL_TESTS();
}
