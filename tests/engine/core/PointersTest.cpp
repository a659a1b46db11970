/*
 * Checks that Row and Shared convert to pointers to a base class, and that using a null one throws
 * an exception that names the class.
 */
#include "engine/core/Pointers.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;

namespace {
struct Vehicle {
  int wheels = 0;
};
struct Car : Vehicle {
  Row<Car> successor;  // a row may refer to its own class, which is still incomplete here
};
}  // namespace

TEST(Pointers, ConvertToPointersToTheBaseClass) {
  Car car;
  const Row<Car> row = &car;
  const Row<Vehicle> vehicle = row;
  // Written through the base class and read through the derived one: the conversion refers to the
  // same car instead of a copy.
  vehicle->wheels = 3;
  EXPECT_EQ(row->wheels, 3);
  EXPECT_EQ(vehicle, row);

  const Shared<Car> record = MakeShared<Car>();
  const Shared<Vehicle> base = record;
  base->wheels = 4;
  EXPECT_EQ(record->wheels, 4);
}

TEST(Pointers, UsingNullThrows) {
  // Both start out as null without an initializer.
  const Row<Car> row;
  const Shared<Car> record;
  EXPECT_FALSE(row);
  EXPECT_FALSE(record);
  EXPECT_TRUE(row == nullptr);
  EXPECT_EQ(ThrownMessage([&] { row->wheels = 1; }), "a reference to Car was used while it was null");
  EXPECT_EQ(ThrownMessage([&] { record->wheels = 1; }), "a reference to Car was used while it was null");
}
