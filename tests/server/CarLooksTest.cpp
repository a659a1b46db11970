/*
 * Checks which looks the server accepts for a player's car, and how saved looks fill, leave and
 * extend its slots. The helpers send one request each and mostly return the error code that this
 * request left in the device, while the tests read the stored state back with a new request for
 * the car's details. So a refused call is tested twice over: by its code, and by what it left
 * unchanged.
 */
#include "tests/server/ServerTest.h"

namespace {

// What a car looks like: its parts, and the looks that the player has saved. Each saved look needs a slot.
struct CarLooksTest : PlayerTest {
  // Bought anew for each test, since GoogleTest builds a separate fixture object for each one.
  const std::string car = device.AddCar("civic");

  // ---- these return the error code
  int SetLook(const std::string& look) { return SetLook(car, look); }
  int SetLook(const std::string& carID, const std::string& look) {
    device.Call("carCosmetics", {{"carID", carID}, {"carDisplay", look}});
    return device.error;
  }
  int SaveLook(const std::string& look) {
    device.Call("carStoreBodykit", {{"carID", car}, {"carDisplay", look}});
    return device.error;
  }
  int BuySlot(int gold) {
    // Callers pass a positive price, and the request states the change of the player's gold: 10
    // becomes -10.
    device.Call("carBodykitSlots", {{"carID", car}, {"items", Value::Map{{"c_Gold", -gold}}}});
    return device.error;
  }

  Value Details() { return device.Call("carGetDetails", {{"carID", car}})["carDetails"]; }
  // Won parts belong to a model, so the key is the model's name and not the ID of the car.
  Value WinPart(const char* part) {
    return device.Call("profileUpdateInventory", {{"carParts", Value::Map{{"civic", Value::List{part}}}}});
  }
};

// ---- parts

TEST_F(CarLooksTest, OnlyOwnedPartsAreAccepted) {
  const std::string ownParts = "Car=civic;Wing=none;Paint=paint_gloss_redbright";
  EXPECT_EQ(SetLook(ownParts), ErrorCode::SUCCESS);
  // The first look names another model than the car's. The wing is the one that WonPartsCanBeUsed
  // wins first, so here it is refused only for want of ownership.
  for (const char* look :
      {"Car=gtx", "Car=civic;Wing=wing-civicFury", "Car=civic;Hat=red", "Car=civic;Rim=noSuchRim", "Car=civic;=;Wing"})
    EXPECT_EQ(SetLook(look), ErrorCode::UNKNOWN_ERROR) << look;
  // None of the refused looks may replace the accepted one, not even in part.
  EXPECT_EQ(Details()["display"].AsText(), ownParts);
}

// The sheets name level 20 for some parts, but cars only reach level 19. These parts are unlocked at the highest level.
TEST_F(CarLooksTest, FullyUpgradedCarsHaveAllPartsThatUpgradesUnlock) {
  const std::string upgraded = device.AddCar("toyota86");
  device.UpgradeFully(upgraded, "toyota86");
  EXPECT_EQ(SetLook(upgraded, "Car=toyota86;Hood=toyota86_hood_ventrillo"), ErrorCode::SUCCESS);
}

TEST_F(CarLooksTest, WonPartsCanBeUsed) {
  const Value answer = WinPart("wing-civicFury");
  EXPECT_TRUE(answer.Has("carParts"));
  EXPECT_TRUE(answer["items"].Count()) << "the game ignores parts in an answer without items";
  EXPECT_EQ(SetLook("Car=civic;Wing=wing-civicFury"), ErrorCode::SUCCESS);
}

TEST_F(CarLooksTest, WonPartsAreAddedToExistingOnes) {
  WinPart("wing-civicFury");
  WinPart("rimHyper");
  // The second win must extend the model's list instead of replacing it. The comparison also fixes
  // the order, oldest first.
  EXPECT_EQ(device.Call("carGetAllDetails")["carParts"]["civic"], Value(Value::List{"wing-civicFury", "rimHyper"}));
}

// ---- saved looks

TEST_F(CarLooksTest, EachSlotHoldsOneLook) {
  const int64_t slots = Details()["slots"].AsLong();
  // The number of slots comes from the server, so this fills exactly the free ones, and the next
  // look is one too many.
  for (int64_t slot = 1; slot <= slots; ++slot) EXPECT_EQ(SaveLook("Car=civic"), ErrorCode::SUCCESS) << slot;
  EXPECT_EQ(SaveLook("Car=civic"), ErrorCode::UNKNOWN_ERROR) << "a look was saved although all slots are full";
}

TEST_F(CarLooksTest, RemovedLooksMakeRoomForOthers) {
  SaveLook("Car=civic");
  SaveLook("Car=civic;Wing=none");
  device.Call("carRemoveBodykit", {{"carID", car}, {"bodyKitSlot", 1}});
  // The second look has moved up to number 1. Comparing the whole map also proves that no entry is
  // left under 2.
  EXPECT_EQ(Details()["bodykitSlots"], Value(Value::Map{{"1", "Car=civic;Wing=none"}}));
}

TEST_F(CarLooksTest, FurtherSlotsCostGold) {
  device.Give("c_Gold", 10 + 20 + 30 + 30 + 30);
  for (const int price : {10, 20, 30, 30, 30}) {
    // An offer of 9 gold fails before 10 succeeds. The refusal must neither sell the slot nor move
    // on to the next price.
    EXPECT_EQ(BuySlot(price - 1), ErrorCode::UNKNOWN_ERROR) << price;
    EXPECT_EQ(BuySlot(price), ErrorCode::SUCCESS) << price;
  }
  EXPECT_EQ(BuySlot(30), ErrorCode::UNKNOWN_ERROR) << "more slots were sold than a car has";
  // The gift was 120 gold, exactly the sum of the five prices, so the refused offers have cost
  // nothing.
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold);
}

}  // namespace
