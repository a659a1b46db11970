#include "server/CallGroup.h"
#include "server/Transaction.h"
#include "tests/server/ServerTest.h"

namespace {

// Free gifts come in sets of three. The first set has 50 cash, 5 gold, and 5 cards for a common car.
struct GiftsTest : PlayerTest {
  static constexpr int64_t timeBetweenGifts = 4 * hour;
  static constexpr int64_t timeBetweenSets = 12 * hour;  // so that a player who comes once a day always finds a gift

  Value Claim(int gift, Value::Map items) { return device.Call("giftsClaim", {{"giftIndex", gift}, {"items", std::move(items)}}); }
  int64_t NextGift() { return device.Call("giftsGet")["gifts"]["freeGiftSlot"].AsLong(); }  // 0: all are claimed
};

TEST_F(GiftsTest, TheFirstGiftIsAvailableAtOnce) {
  const Value answer = Claim(1, {{"c_Cash", 50}});
  EXPECT_EQ(answer["items"]["c_Cash"].AsLong(), 50);
  EXPECT_EQ(answer["gifts"]["freeGiftSlot"].AsLong(), 2);
  EXPECT_EQ(answer["gifts"]["timers"]["refresh"].AsLong(), 0) << "the game would show a countdown instead of the other gifts";
}

TEST_F(GiftsTest, OtherContentsAreRefused) {
  Claim(1, {{"c_Cash", 5000}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("giftsClaim", With(InstantCase("Store_Legendary", "StoreCase"), {{"giftIndex", 1}}));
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

// Claims this card as the second gift of the tenth set, which contains a card for a rare car. Throws a Refusal if the server
// refuses it. A device would need days to reach this set, so this calls the server's function itself.
void ClaimInTenthSet(const char* card) {
  server::State state;
  state.Load(engine::Files::DataFolder());
  server::Transaction transaction(state);
  server::Call call{.name = "giftsClaim", .transaction = transaction};
  call.account = engine::Value::Map{};
  server::CallGroup::InitAccount(call);
  constexpr int tenthSet = 9;  // sets are numbered from 0, gifts from 1
  call.Section("gifts") = engine::Value::Map{{"set", tenthSet}, {"next", 2}};
  call.parameters = engine::Value::Map{{"giftIndex", 2}, {"items", engine::Value::Map{{card, 1}}}};
  server::CallGroup::Find("giftsClaim")(call);
}

// Players who have no rare car get a card for a more common one.
TEST(GiftOfCards, IsNeverForARarerCar) {
  EXPECT_NO_THROW(ClaimInTenthSet("u_impala"));             // a rare car
  EXPECT_NO_THROW(ClaimInTenthSet("u_civic"));              // a common car
  EXPECT_THROW(ClaimInTenthSet("u_gtx"), server::Refusal);  // an epic car
}

}  // namespace
