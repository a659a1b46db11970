#include <chrono>
#include "engine/interface/Template.h"
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/CashPacks.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerSettings.h"
#include "server/Database.h"
#include "tests/World.h"
#include "tests/data/Worksheet.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Value;

namespace {
// Makes single calls to the server that the game starts itself.
struct OwnServer : testing::Test {
  world::CapturedLog logged;
  template <class V> int Call(Row<DServerCall> row, V values) {
    int error = -1000;
    row->Call(std::move(values), {this, [&](Row<DServerCall>, int with) { error = with; }});
    EXPECT_TRUE(world::Await([&] { return error != -1000; }));
    return error;
  }
  int Begin() { return Call(Data_Common::ServerCalls().sessionInit(), Server::ServerInitVars()); }
};
}  // namespace

TEST_F(OwnServer, CreatesAPlayerForANewDeviceAndRecognisesAKnownOne) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_TRUE(Storage::ServerSettings().HasSessionID());
  EXPECT_FALSE(Data_Common::ServerCalls().sessionInit()->ContainsKey("userID"));
  const Row<DServerCall> guest = Data_Common::ServerCalls().sessionGuest();
  ASSERT_EQ(Call(guest, Value::List{30, 1, -1}), ErrorCode::SUCCESS);
  const int64_t player = guest->GetItem<int64_t>("userID");
  EXPECT_GT(player, 0);
  EXPECT_EQ(guest->GetItem<int64_t>("newUser"), 1);

  engine::Reset();  // game and server start again
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_EQ(Data_Common::ServerCalls().sessionInit()->GetItem<int64_t>("userID"), player);

  Storage::ServerSettings().SetSessionID("nobody-knows-this");  // the call opens a new session automatically
  EXPECT_EQ(Call(Data_Common::ServerCalls().profileGetInventory(), Value::List()), ErrorCode::SUCCESS);
  EXPECT_TRUE(Data_Common::ServerCalls().profileGetInventory()->ContainsKey("items"));
}

// The game ends while its own server is still receiving a call.
TEST_F(OwnServer, StopsQuicklyDuringACall) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  for (int frames = 1; frames < 8; ++frames) {
    Data_Common::ServerCalls().sessionWhoAmI()->Call(Value::List{});
    world::Frames(frames);
    const auto start = std::chrono::steady_clock::now();
    engine::Reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15)) << frames;
    ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  }
}

TEST_F(OwnServer, RecognisesAPlayerWhoseSettingsAreLost) {
  Storage::Set("deviceID", "damaged");
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_EQ(Storage::ServerSettings().DeviceID().size(), 32u);
  const Row<DServerCall> guest = Data_Common::ServerCalls().sessionGuest();
  ASSERT_EQ(Call(guest, Value::List{30, 1, -1}), ErrorCode::SUCCESS);
  const int64_t player = guest->GetItem<int64_t>("userID");
  Storage::DeleteAll();
  engine::Reset();
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_EQ(Data_Common::ServerCalls().sessionInit()->GetItem<int64_t>("userID"), player);
}

// The game finds the database of a later version.
TEST_F(OwnServer, AsksPlayersOfAnEarlierVersionToUpdate) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  engine::Reset();
  server::Database(engine::Files::DataFolder() + "/server.db", false).ExecuteScript("PRAGMA user_version = 99");
  engine::Templates::Make("ui/UI", nullptr);
  Data_Common::ServerCalls().sessionInit()->Call(Server::ServerInitVars());
  EXPECT_TRUE(world::Await([] { return UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Conversation); }));
}

// The game ended before it stored the result of a call, or the player used another device in the meantime.
TEST_F(OwnServer, SendsWhatADeviceHasMissed) {
  const auto start = [&] {
    bool isThere = false;
    Storage::User().InitUserAndServer({this, [&](Row<DServerCall>, int) { isThere = true; }});
    EXPECT_TRUE(world::Await([&] { return isThere; }));
  };
  start();
  ASSERT_EQ(Call(Data_Common::ServerCalls().sessionGuest(), Value::List{30, 1, -1}), ErrorCode::SUCCESS);
  start();
  const std::string file = engine::Files::DataFolder() + "/settings.json";
  engine::Settings::Save();
  const std::string before = engine::Files::ReadAllText(file);
  ASSERT_EQ(Call(Data_Common::ServerCalls().caseSetPending(),
                Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "instant"}}),
      ErrorCode::SUCCESS);
  engine::Reset();
  engine::Files::WriteAllText(file, before);
  start();
  EXPECT_TRUE(Storage::User().CaseData().AreAnySlotCasesPending());
}

// The server's operator changes a price. From the next session on, it applies to the store and to the game's data.
TEST_F(OwnServer, SharesItsPricesWithTheGame) {
  Worksheet packs{{"id", "bool onSale", "bool bestValue", "int cash", "int goldCost", "en", "de", "es", "zh", "zt", "ja", "ko",
                      "fr", "it", "pt", "ru"},
      {"CashPack_001", "FALSE", "", "1000", "1", "Stash"}};  // so cheap that no sale lowers the price
  const std::string file = engine::Files::DataFolder() + "/economy.txt";
  const auto prices = [&] {  // for a new player: in the game's data, in the store
    bool isDone = false;
    const delegateLoaded done(this, [&](Row<DServerCall>, int) { isDone = true; });
    for (const bool hasSession : {false, true}) {
      isDone = false;
      if (hasSession) Storage::User().LoginGuest(done, {.age = 30, .didConsentToGDPR = true});
      else Storage::User().InitUserAndServer(done);
      EXPECT_TRUE(world::Await([&] { return isDone; }));
    }
    return std::pair(Data_Common::CashPacks().Item(0)->goldCost, Storage::User().StoreData().Cash().at(0)->Cost.Value);
  };
  engine::Files::WriteAllText(file, "Data_Common.CashPacks\u0278" + Feed(packs) + "\u01A9");
  EXPECT_EQ(prices(), std::pair(1, 1));
  EXPECT_EQ(Data_Common::CashPacks().Length(), 1);

  packs[0].pop_back();  // a column is missing
  engine::Files::WriteAllText(file, "Data_Common.CashPacks\u0278" + Feed(packs) + "\u01A9");
  engine::Reset();
  EXPECT_EQ(prices().first, 60);
  EXPECT_EQ(Storage::User().StoreData().Cash().size(), 3u);
  EXPECT_TRUE(logged.Has("economy.txt is damaged"));
  engine::Files::Delete(file);
}
