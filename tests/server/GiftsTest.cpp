#include "server/CallGroup.h"
#include "server/Transaction.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Free gifts. The first set has 50 cash, then 5 gold, and then 5 cards.
struct GiftsTest : PlayerTest {
  static constexpr int64_t timeBetweenGifts = 4 * hour;
  static constexpr int64_t timeBetweenSets = 12 * hour;  // so that a player who comes once a day always finds a gift

  Value Claim(int index, Value::Map items) {
    return device.Call("giftsClaim", Value::Map{{"giftIndex", index}, {"items", std::move(items)}});
  }
  int64_t NextGift() { return device.Call("giftsGet")["gifts"]["freeGiftSlot"].AsLong(); }  // 0: all are claimed
};

TEST_F(GiftsTest, TheFirstGiftIsAvailableAtOnce) {
  const Value first = Claim(1, {{"c_Cash", 50}});
  EXPECT_EQ(first["items"]["c_Cash"].AsLong(), 50);
  EXPECT_EQ(first["gifts"]["freeGiftSlot"].AsLong(), 2);
  EXPECT_EQ(first["gifts"]["timers"]["refresh"].AsLong(), 0) << "the game would show a countdown instead of the other gifts";
}

TEST_F(GiftsTest, OtherContentsAreRefused) {
  Claim(1, {{"c_Cash", 5000}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("giftsClaim", Value::Map{{"giftIndex", 1}, {"caseID", "Store_Legendary"}, {"caseCategory", "instant"}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

TEST_F(GiftsTest, TheNextGiftFollowsAfterSomeHours) {
  Claim(1, {{"c_Cash", 50}});
  server.PassTime(timeBetweenGifts - 60);
  Claim(2, {{"c_Gold", 5}});
  EXPECT_EQ(device.error, ErrorCode::GIFTS_TIMER_NOT_READY);
  server.PassTime(60);
  Claim(2, {{"c_Gold", 5}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

TEST_F(GiftsTest, TheNextSetFollowsAfterTheLastGift) {
  Claim(1, {{"c_Cash", 50}});
  server.PassTime(timeBetweenGifts);
  Claim(2, {{"c_Gold", 5}});
  server.PassTime(timeBetweenGifts);
  Claim(3, {{"u_civic", 5}});
  EXPECT_EQ(NextGift(), 0);
  server.PassTime(timeBetweenSets - hour);
  EXPECT_EQ(NextGift(), 0);
  server.PassTime(hour);
  EXPECT_EQ(NextGift(), 1);
  EXPECT_EQ(device.Call("giftsGet")["gifts"]["giftSet"].AsText(), "g_0002");
}

// The tenth set has a card for a rare car. A player without a rare car gets a card for a more common car. A device would only reach
// this set after days, so the test calls the server's function itself.
TEST(GiftOfCards, IsNeverForARarerCar) {
  server::State state;
  state.Load(engine::Files::DataFolder());
  server::Transaction transaction(state);
  for (auto [car, fits] : {std::pair{"u_impala", true}, {"u_civic", true}, {"u_gtx", false}}) {  // only the gtx is too rare
    server::Call call{.name = "giftsClaim", .transaction = transaction};
    call.parameters = Value::Map{{"giftIndex", 2}, {"items", Value::Map{{car, 1}}}};
    call.account = Value::Map{};
    server::CallGroup::InitAccount(call);
    constexpr int tenthSet = 9;                                                                        // sets are numbered from 0
    call.Section("gifts") = Value::Map{{"set", tenthSet}, {"next", 2}, {"claim", 0}, {"refresh", 0}};  // both timers are over
    if (!fits) EXPECT_THROW(server::CallGroup::Find("giftsClaim")(call), server::Refusal) << car;
    else EXPECT_NO_THROW(server::CallGroup::Find("giftsClaim")(call)) << car;
  }
}

}  // namespace
