// Every test begins in a new world: no objects, statics at their first values, the clock at 0, no stored files.
#include <gtest/gtest.h>
#include <cstdlib>
#include "engine/core/Core.h"
#include "engine/storage/Files.h"
#include "race/session/UpdateOrder.h"

namespace {
struct NewWorld : testing::EmptyTestEventListener {
  std::string folder = "/tmp/vexa-road-test-XXXXXX";
  NewWorld() { engine::Files::SetDataFolder(folder = mkdtemp(folder.data())); }
  ~NewWorld() override { engine::Files::Delete(folder); }
  void OnTestStart(const testing::TestInfo&) override {
    engine::Reset();
    engine::Files::Delete(folder);
    engine::Files::MakeFolder(folder);
  }
  void OnTestEnd(const testing::TestInfo&) override { engine::Reset(); }
};
}  // namespace

int main(int count, char** arguments) {
  SetUpdateOrder();
  testing::InitGoogleTest(&count, arguments);
  testing::UnitTest::GetInstance()->listeners().Append(new NewWorld);
  return RUN_ALL_TESTS();
}
