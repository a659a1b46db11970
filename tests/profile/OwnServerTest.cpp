#include "data/sheets/common/ServerCalls.h"
#include "profile/server/ErrorCode.h"
#include "profile/server/Server.h"
#include "profile/server/ServerSettings.h"
#include "tests/World.h"

using engine::Value;

namespace {
// The calls alone, against the server that the game starts for itself.
struct OwnServer : testing::Test {
  world::Logged logged;
  template <class V> int Call(Row<DServerCall> row, V values) {
    int error = -1000;
    row->Call(std::move(values), {this, [&](Row<DServerCall>, int with) { error = with; }});
    EXPECT_TRUE(world::Await([&] { return error != -1000; }));
    return error;
  }
  int Begin() { return Call(Data_Common::ServerCalls().sessionInit(), Server::ServerInitVars()); }
};
}  // namespace

TEST_F(OwnServer, ANewDeviceGetsAPlayerAndAKnownOneItsOwn) {
  ASSERT_EQ(Begin(), -1);
  EXPECT_TRUE(Storage::ServerSettings().HasSessionID());
  EXPECT_FALSE(Data_Common::ServerCalls().sessionInit()->ContainsKey("userID"));
  const Row<DServerCall> guest = Data_Common::ServerCalls().sessionGuest();
  ASSERT_EQ(Call(guest, Value::List{30, 1, -1}), -1);
  const int64_t player = guest->GetItem<int64_t>("userID");
  EXPECT_TRUE(player > 0 && guest->GetItem<int64_t>("newUser") == 1);

  engine::Reset();                                     // game and server start again
  ASSERT_EQ(Begin(), -1);
  EXPECT_EQ(Data_Common::ServerCalls().sessionInit()->GetItem<int64_t>("userID"), player);

  Storage::ServerSettings().SetSessionID("nobody-knows-this");         // a call opens a session by itself
  EXPECT_EQ(Call(Data_Common::ServerCalls().profileGetInventory(), Value::List()), -1);
  EXPECT_TRUE(Data_Common::ServerCalls().profileGetInventory()->ContainsKey("items"));
}
