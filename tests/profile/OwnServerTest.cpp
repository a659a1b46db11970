// Single calls to the server that the game starts itself.
#include <chrono>
#include "engine/interface/Template.h"
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerSettings.h"
#include "server/Database.h"
#include "tests/ServerAnswers.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Value;

struct OwnServer : testing::Test {
  world::CapturedLog logged;

  static auto& Calls() { return Data_Common::ServerCalls(); }
  // Returns the error code. values: a Value::List in the order of the parameters, or a Value::Map with their names
  static int Call(Row<DServerCall> row, auto values) {
    return AwaitAnswer([&](auto callback) { row->Call(std::move(values), callback); });
  }
  static void StartSession() { EXPECT_EQ(Call(Calls().sessionInit(), Server::ServerInitVars()), ErrorCode::SUCCESS); }
  static int64_t CreatePlayer() {  // returns the player's id
    constexpr int age = 30, consents = 1;
    constexpr int keepSeenFlag = -1;  // doesn't change whether the player has seen the message for minors
    EXPECT_EQ(Call(Calls().sessionGuest(), Value::List{age, consents, keepSeenFlag}), ErrorCode::SUCCESS);
    return Calls().sessionGuest()->GetItem<int64_t>("userID");
  }
};

// ---- recognising players

TEST_F(OwnServer, HasNoPlayerForANewDevice) {
  StartSession();
  EXPECT_TRUE(Storage::ServerSettings().HasSessionID());
  EXPECT_FALSE(Calls().sessionInit()->ContainsKey("userID"));
  EXPECT_GT(CreatePlayer(), 0);
  EXPECT_EQ(Calls().sessionGuest()->GetItem<int64_t>("newUser"), 1);
}

TEST_F(OwnServer, RecognisesTheDeviceOfAPlayer) {
  StartSession();
  const int64_t player = CreatePlayer();
  engine::Reset();  // game and server start again
  StartSession();
  EXPECT_EQ(Calls().sessionInit()->GetItem<int64_t>("userID"), player);
}

TEST_F(OwnServer, RecognisesAPlayerWhoseSettingsAreLost) {
  StartSession();
  const int64_t player = CreatePlayer();
  Storage::DeleteAll();
  engine::Reset();
  StartSession();
  EXPECT_EQ(Calls().sessionInit()->GetItem<int64_t>("userID"), player);
}

TEST_F(OwnServer, ReplacesADamagedDeviceId) {
  Storage::Set("deviceID", "damaged");
  StartSession();
  EXPECT_EQ(Storage::ServerSettings().DeviceID().size(), 32u);
}

// ---- sessions

TEST_F(OwnServer, ACallWithoutAValidSessionOpensANewOne) {
  StartSession();
  CreatePlayer();
  Storage::ServerSettings().SetSessionID("nobody-knows-this");
  EXPECT_EQ(Call(Calls().profileGetInventory(), Value::List()), ErrorCode::SUCCESS);
  EXPECT_TRUE(Calls().profileGetInventory()->ContainsKey("items"));
}

// The game ended before it stored the result of a call, or the player used another device in the meantime.
TEST_F(OwnServer, SendsWhatADeviceHasMissed) {
  const auto loadProfile = [] { AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); }); };
  loadProfile();
  CreatePlayer();
  loadProfile();  // stores the new player's profile on the device

  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  engine::Settings::Save();
  const std::string settingsBefore = engine::Files::ReadAllText(settings);
  const Value::Map wonCase{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}};
  EXPECT_EQ(Call(Calls().caseSetPending(), wonCase), ErrorCode::SUCCESS);

  engine::Reset();
  engine::Files::WriteAllText(settings, settingsBefore);
  loadProfile();
  EXPECT_TRUE(Storage::User().CaseData().AreAnySlotCasesPending());
}

// ---- starting and stopping

// The game ends while its own server is still receiving a call.
TEST_F(OwnServer, StopsQuicklyDuringACall) {
  StartSession();
  // Each time, the call has reached a later stage. After 7 frames, the answer has arrived.
  for (int frames = 1; frames < 8; ++frames) {
    Calls().sessionWhoAmI()->Call(Value::List{});
    world::Frames(frames);
    const auto start = std::chrono::steady_clock::now();
    engine::Reset();
    constexpr std::chrono::seconds limit(15);  // usually far less; slow machines need more time
    EXPECT_LT(std::chrono::steady_clock::now() - start, limit) << frames;
    StartSession();
  }
}

// The server's database was written by a later version of the game.
TEST_F(OwnServer, AsksPlayersOfAnEarlierVersionToUpdate) {
  StartSession();
  engine::Reset();
  constexpr const char* laterVersion = "PRAGMA user_version = 99";
  server::Database(engine::Files::DataFolder() + "/server.db").ExecuteScript(laterVersion);
  engine::Templates::Make("ui/UI", nullptr);
  Calls().sessionInit()->Call(Server::ServerInitVars());
  EXPECT_TRUE(world::Await([] { return UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Conversation); }))
      << "the player isn't asked to update the game";
}
