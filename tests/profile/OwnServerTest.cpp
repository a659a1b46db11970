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
#include "tests/ServerAnswers.h"
#include "tests/World.h"
#include "tests/data/Worksheet.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Value;

// Makes single calls to the server that the game starts itself.
struct OwnServer : testing::Test {
  world::CapturedLog logged;

  static auto& Calls() { return Data_Common::ServerCalls(); }
  // Returns the error code. V: Value::List for parameters in their order, or Value::Map for named ones
  template <class V> static int Call(Row<DServerCall> row, V values) {
    return AwaitAnswer([&](auto callback) { row->Call(std::move(values), callback); });
  }
  static int Begin() { return Call(Calls().sessionInit(), Server::ServerInitVars()); }
  static int64_t CreatePlayer() {  // returns the player's id
    constexpr int age = 30, consents = 1;
    constexpr int keepSeenFlag = -1;  // doesn't change whether the player has seen the message for minors
    EXPECT_EQ(Call(Calls().sessionGuest(), Value::List{age, consents, keepSeenFlag}), ErrorCode::SUCCESS);
    return Calls().sessionGuest()->GetItem<int64_t>("userID");
  }
};

TEST_F(OwnServer, RecognisesTheDeviceOfAPlayer) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_TRUE(Storage::ServerSettings().HasSessionID());
  EXPECT_FALSE(Calls().sessionInit()->ContainsKey("userID")) << "a new device has no player yet";
  const int64_t player = CreatePlayer();
  EXPECT_GT(player, 0);
  EXPECT_EQ(Calls().sessionGuest()->GetItem<int64_t>("newUser"), 1);

  engine::Reset();  // game and server start again
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_EQ(Calls().sessionInit()->GetItem<int64_t>("userID"), player);
}

TEST_F(OwnServer, ACallWithoutAValidSessionOpensANewOne) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  CreatePlayer();
  Storage::ServerSettings().SetSessionID("nobody-knows-this");
  EXPECT_EQ(Call(Calls().profileGetInventory(), Value::List()), ErrorCode::SUCCESS);
  EXPECT_TRUE(Calls().profileGetInventory()->ContainsKey("items"));
}

// The game ends while its own server is still receiving a call.
TEST_F(OwnServer, StopsQuicklyDuringACall) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  // Each time, the call has reached a later stage. After 7 frames, the answer has arrived.
  for (int frames = 1; frames < 8; ++frames) {
    Calls().sessionWhoAmI()->Call(Value::List{});
    world::Frames(frames);
    const auto start = std::chrono::steady_clock::now();
    engine::Reset();
    constexpr std::chrono::seconds limit(15);  // usually far less; slow machines need more time
    EXPECT_LT(std::chrono::steady_clock::now() - start, limit) << frames;
    ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  }
}

TEST_F(OwnServer, ReplacesADamagedDeviceId) {
  Storage::Set("deviceID", "damaged");
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_EQ(Storage::ServerSettings().DeviceID().size(), 32u);
}

TEST_F(OwnServer, RecognisesAPlayerWhoseSettingsAreLost) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  const int64_t player = CreatePlayer();
  Storage::DeleteAll();
  engine::Reset();
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  EXPECT_EQ(Calls().sessionInit()->GetItem<int64_t>("userID"), player);
}

// The database was written by a later version of the game.
TEST_F(OwnServer, AsksPlayersOfAnEarlierVersionToUpdate) {
  ASSERT_EQ(Begin(), ErrorCode::SUCCESS);
  engine::Reset();
  constexpr const char* laterVersion = "PRAGMA user_version = 99";
  server::Database(engine::Files::DataFolder() + "/server.db").ExecuteScript(laterVersion);
  engine::Templates::Make("ui/UI", nullptr);
  Calls().sessionInit()->Call(Server::ServerInitVars());
  EXPECT_TRUE(world::Await([] { return UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Conversation); }))
      << "the player isn't asked to update the game";
}

// The game ended before it stored the result of a call, or the player used another device in the meantime.
TEST_F(OwnServer, SendsWhatADeviceHasMissed) {
  const auto start = [] { AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); }); };
  start();
  CreatePlayer();
  start();  // the second session already knows the player
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  engine::Settings::Save();
  const std::string settingsBefore = engine::Files::ReadAllText(settings);
  const Value wonCase = Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}};
  ASSERT_EQ(Call(Calls().caseSetPending(), wonCase.AsMap()), ErrorCode::SUCCESS);

  engine::Reset();
  engine::Files::WriteAllText(settings, settingsBefore);
  start();
  EXPECT_TRUE(Storage::User().CaseData().AreAnySlotCasesPending());
}

// The server's operator changes prices in economy.txt. From the next session on, they apply to the store and to the game's data.
struct OwnServerPrices : OwnServer {
  const std::string file = engine::Files::DataFolder() + "/economy.txt";
  // The columns of CashPacks.tsv, all of which have to be there, and a single row.
  Worksheet packs{{"id", "bool onSale", "bool bestValue", "int cash", "int goldCost", "en", "de", "es", "zh", "zt", "ja", "ko",
                      "fr", "it", "pt", "ru"},
      {"CashPack_001", "FALSE", "", "1000", "1", "Stash"}};  // 1 gold is so cheap that no sale lowers the price

  void WriteEconomy() const { engine::Files::WriteAllText(file, EconomyEntry("Data_Common.CashPacks", ExportWorksheet(packs))); }
  static void StartAsNewPlayer() {
    AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); });
    AwaitSuccess([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
  }
  static int PriceInSheet() { return Data_Common::CashPacks().Item(0)->goldCost; }
  static auto& StoreItems() { return Storage::User().StoreData().Cash(); }
};

TEST_F(OwnServerPrices, ApplyToTheGameAndToTheStore) {
  WriteEconomy();
  StartAsNewPlayer();
  EXPECT_EQ(PriceInSheet(), 1);
  EXPECT_EQ(Data_Common::CashPacks().Length(), 1);
  EXPECT_EQ(StoreItems().at(0)->Cost.Value, 1);
}

TEST_F(OwnServerPrices, AreIgnoredIfTheFileIsDamaged) {
  const int ownPrice = PriceInSheet(), ownPacks = Data_Common::CashPacks().Length();
  packs[0].pop_back();  // a column is missing
  WriteEconomy();
  StartAsNewPlayer();
  EXPECT_EQ(PriceInSheet(), ownPrice);
  EXPECT_EQ(int(StoreItems().size()), ownPacks);
  EXPECT_TRUE(logged.Has("economy.txt is damaged"));
}
