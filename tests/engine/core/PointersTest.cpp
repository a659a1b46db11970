#include "engine/core/Pointers.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;

namespace {
struct Wheel {
  int turns = 0;
};
struct Rim : Wheel {
  Row<Rim> next;
};
}  // namespace

TEST(Pointers, ConvertToPointersToTheBaseClass) {
  Rim rim;
  const Row<Rim> row = &rim;
  const Row<Wheel> wheel = row;
  wheel->turns = 3;
  EXPECT_EQ(row->turns, 3);
  EXPECT_EQ(wheel, row);

  const Shared<Rim> record = MakeShared<Rim>();
  const Shared<Wheel> base = record;
  base->turns = 4;
  EXPECT_EQ(record->turns, 4);
}

TEST(Pointers, UsingNullThrows) {
  const Row<Rim> row;
  const Shared<Rim> record;
  EXPECT_FALSE(row);
  EXPECT_FALSE(record);
  EXPECT_TRUE(row == nullptr);
  EXPECT_EQ(Thrown([&] { row->turns = 1; }), "a reference to Rim was used while it was null");
  EXPECT_EQ(Thrown([&] { record->turns = 1; }), "a reference to Rim was used while it was null");
}
