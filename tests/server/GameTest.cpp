/*
 * Plays the start of the game against the server that it starts itself, and checks both the errors
 * that callers hear and the state that the game holds afterwards. Each request is turned into a
 * plain error number by waiting for its callback, where -1 means success. Tests begin with a new
 * player, and some end by searching the log for errors that no caller heard.
 */
#include "data/sheets/cars/car.h"
#include "data/sheets/common/ServerCalls.h"
#include "data/sheets/gameplay/Challenges.h"
#include "meta/events/ChallengeInfo.h"
#include "profile/ServerSettings.h"
#include "profile/UserData.h"
#include "tests/World.h"

// The game itself with the server that it starts: what one sends, the other must understand.
namespace {

struct Game : testing::Test {
  world::Logged logged;
  static UserData& user() { return Storage::User(); }

  // Passes the request a callback that stores the error, and waits for it. If no callback comes,
  // the test fails and the result is -1000, which can't be mistaken for the -1 of success.
  template <class F> int Ask(F request) {              // the error that its caller hears
    std::optional<int> error;
    request(delegateLoaded(this, [&](Row<DServerCall>, int with) { error = with; }));
    EXPECT_TRUE(world::Await([&] { return bool(error); }));
    return error.value_or(-1000);
  }
  int Start() { return Ask([&](auto callback) { user().InitUserAndServer(callback); }); }
  int StartAsNewPlayer() {
    Start();
    return Ask([&](auto callback) { user().LoginGuest(callback, 30, true); });
  }
  void NothingWentWrong() {
    for (auto& line : logged.lines) EXPECT_FALSE(line.starts_with("error")) << line;
  }
};

TEST_F(Game, ANewPlayerGetsAProfileAndAFirstCarAndFindsThemAgain) {
  ASSERT_EQ(StartAsNewPlayer(), -1);
  EXPECT_TRUE(user().IsNewUser() && user().IsLoggedIn() && user().IsAdult());
  EXPECT_EQ(user().Gold(), 100);
  EXPECT_EQ(Ask([&](auto callback) { user().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), callback); }), -1);
  const int64_t id = user().UserID();
  const auto car = user().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), false);
  ASSERT_TRUE(car && car->IsDataInitialised());
  // Kept as text, since the car's object belongs to the run of the game that ends below.
  const std::string look = car->CarCustomiseData().Serialize();
  NothingWentWrong();

  engine::Reset();                                     // the game starts again, and its server too
  // Only starts, without a login as a guest: the player must be recognised from what was stored
  // before.
  ASSERT_EQ(Start(), -1);
  EXPECT_EQ(user().UserID(), id);
  ASSERT_TRUE(user().GarageData().IsCarInGarage(Data_Cars::car().civic(), false));
  EXPECT_EQ(user().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), false)->CarCustomiseData().Serialize(), look);
  NothingWentWrong();
}

TEST_F(Game, EventsAreUnderstood) {
  ASSERT_EQ(StartAsNewPlayer(), -1);
  EXPECT_EQ(Ask([&](auto callback) { user().ProgressData().RefreshLiveEvents(callback); }), -1);
  const auto challenge = user().ProgressData().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  // The fourth place is checked because it is compared with the first below.
  ASSERT_TRUE(challenge && challenge->TopPlayers()[3]);
  EXPECT_GT(challenge->TopPlayers()[0]->Score(), challenge->TopPlayers()[3]->Score());
  EXPECT_TRUE(challenge->IsInProgress() && challenge->CanEarnCash());
  NothingWentWrong();
}

TEST_F(Game, AnUnknownSessionOpensItselfAnewAndTheCallGoesThrough) {
  ASSERT_EQ(StartAsNewPlayer(), -1);
  // Replaces the session's id by one that the server doesn't know. The caller must still hear -1,
  // so the game has to renew the session within the call.
  Storage::ServerSettings().SetSessionID("ofanothertime");
  EXPECT_EQ(Ask([&](auto callback) { Data_Common::ServerCalls().profileGetInventory()->Call(engine::Value::List{}, callback); }), -1);
  // The answer is read from the call's row. 100 gold is what a new player has.
  EXPECT_EQ(Data_Common::ServerCalls().profileGetInventory()->GetData()["items"]["c_Gold"].AsLong(), 100);
}

}  // namespace
