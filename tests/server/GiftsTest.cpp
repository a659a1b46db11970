#include "server/CallGroup.h"
#include "server/Transaction.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Free gifts.
struct GiftsTest : PlayerTest {};

TEST_F(GiftsTest, GiftsComeOneAfterTheOther) {
  const auto claim = [&](int index, Value::Map items) {
    return device.Call("giftsClaim", Value::Map{{"giftIndex", index}, {"items", std::move(items)}});
  };
  claim(1, {{"c_Cash", 5000}});  // the gift only has 50
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("giftsClaim", Value::Map{{"giftIndex", 1}, {"caseID", "Store_Legendary"}, {"caseCategory", "instant"}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  const Value first = claim(1, {{"c_Cash", 50}});
  EXPECT_EQ(first["items"]["c_Cash"].AsLong(), 50);
  EXPECT_EQ(first["gifts"]["freeGiftSlot"].AsLong(), 2);
  EXPECT_EQ(first["gifts"]["timers"]["refresh"].AsLong(), 0);
  server.PassTime(4 * 3600 - 60);
  claim(2, {{"c_Gold", 5}});
  EXPECT_EQ(device.error, ErrorCode::GIFTS_TIMER_NOT_READY);
  server.PassTime(60);
  claim(2, {{"c_Gold", 5}});
  server.PassTime(4 * 3600);
  EXPECT_EQ(claim(3, {{"u_civic", 5}})["gifts"]["freeGiftSlot"].AsLong(), 0);
  server.PassTime(11 * 3600);
  EXPECT_EQ(device.Call("giftsGet")["gifts"]["freeGiftSlot"].AsLong(), 0);
  server.PassTime(3600);  // so that a player who comes once a day always finds a gift
  const Value next = device.Call("giftsGet")["gifts"];
  EXPECT_EQ(next["giftSet"].AsText(), "g_0002");
  EXPECT_EQ(next["freeGiftSlot"].AsLong(), 1);
}

// The tenth set has a card for a rare car. A player without a rare car gets one for a more common car.
TEST(GiftOfCards, IsNeverForARarerCar) {
  server::State state;
  state.Load(engine::Files::DataFolder());
  server::Transaction transaction(state);
  for (auto [car, fits] : {std::pair{"u_impala", true}, {"u_civic", true}, {"u_gtx", false}}) {
    server::Call call{.name = "giftsClaim", .transaction = transaction};
    call.parameters = Value::Map{{"giftIndex", 2}, {"items", Value::Map{{car, 1}}}};
    call.account = Value::Map{};
    server::CallGroup::InitAccount(call);
    call.Section("gifts") = Value::Map{{"set", 9}, {"next", 2}, {"claim", 0}, {"refresh", 0}};
    if (!fits) EXPECT_THROW(server::CallGroup::Find("giftsClaim")(call), server::Refusal);
    else EXPECT_NO_THROW(server::CallGroup::Find("giftsClaim")(call)) << car;
  }
}

}  // namespace
