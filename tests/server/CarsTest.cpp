#include "tests/server/ServerTest.h"

namespace {

// Purchase and sale of cars. CarUpgradesTest.cpp, CarLooksTest.cpp and CarRepairsTest.cpp test what happens to them in between.
struct CarsTest : PlayerTest {
  const std::string car = device.AddCar("civic");
};

TEST_F(CarsTest, EachModelIsBoughtOnce) {
  EXPECT_FALSE(car.empty());
  device.AddCar("civic");
  EXPECT_EQ(device.error, ErrorCode::CAR_ALREADY_OWNED);
}

TEST_F(CarsTest, UnknownModelsAreRefused) {
  device.AddCar("batmobile");
  EXPECT_EQ(device.error, ErrorCode::GARAGE_CAR_INVALID);
}

TEST_F(CarsTest, TheLastCarIsOnlySoldOnRequest) {
  device.Call("carSell", {{"carID", car}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(device.Call("carSell", {{"carID", car}, {"canRemoveLastCar", 1}})["soldCarID"].AsText(), car);
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"].Count(), 0u);
}

}  // namespace
