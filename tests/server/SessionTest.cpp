// Logging in, and what players find at the next login.
#include "server/Database.h"
#include "server/UnstoredSessions.h"
#include "tests/server/Device.h"

namespace {

TEST_F(ServerTest, NewDevicesGetANewPlayerAndKnownDevicesTheirOwn) {
  const Value nothingYet = device.Call("sessionInit");
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_FALSE(nothingYet.Has("userID"));  // the game asks for the age first
  EXPECT_TRUE(nothingYet.Has("time"));
  device.Call("carGetAllDetails");
  EXPECT_EQ(device.error, ErrorCode::ACCOUNT_NOT_LOGGEDIN);

  const Value profile = device.Begin(17);
  EXPECT_EQ(profile["newUser"].AsLong(), 1);
  EXPECT_GT(profile["userID"].AsLong(), 0);
  for (auto section : {"displayName", "items", "cars", "cases", "gifts", "missionsMeta", "store", "versus", "times", "news", "data",
           "skipDetails"}) {
    EXPECT_TRUE(profile.Has(section)) << section;
  }
  EXPECT_EQ(profile["age"].AsLong(), 17);
  EXPECT_EQ(profile["gdprSettings"]["consentedToTerms"].AsLong(), 1) << "the player has agreed already";
  EXPECT_EQ(profile["items"]["c_Gold"].AsLong(), startingGold);

  const Value again = device.Call("sessionInit", Value::Map{{"hideCases", 1}, {"hideGarage", 1}, {"hideInventory", 1}});
  EXPECT_EQ(again["userID"], profile["userID"]);
  EXPECT_FALSE(again.Has("newUser"));
  EXPECT_FALSE(again.Has("cases")) << "the game has this section already";
  EXPECT_FALSE(again.Has("cars")) << "the game has this section already";
  EXPECT_TRUE(again["items"].Has("c_Gold"));
}

TEST_F(ServerTest, TheChosenCountryPersists) {
  device.Begin();
  device.Call("profileSetCountry", Value::Map{{"countryCode", "IT"}});
  const Value next = device.Call("sessionInit", Value::Map{{"l", "de"}});
  EXPECT_EQ(next["country"].AsText(), "IT");
  EXPECT_EQ(next["language"].AsText(), "de") << "the language of the latest session";
}

TEST_F(ServerTest, ConsentPersists) {
  device.Begin();
  device.Call("profileSetGDPRSettings", Value::Map{{"consentedToTerms", 0}, {"seenUnderageShopMessage", 1}});
  const Value settings = device.Call("sessionInit")["gdprSettings"];
  EXPECT_FALSE(settings["consentedToTerms"].AsLong());
  EXPECT_TRUE(settings["seenUnderageShopMessage"].AsLong());
}

TEST_F(ServerTest, PushMessagesCanBeSwitchedOff) {
  constexpr int on = 1, off = 2;
  device.Begin();
  for (const int choice : {off, on}) {
    device.Call("profileSettings", Value::Map{{"push", choice}, {"pushToken", ""}});
    EXPECT_EQ(device.Call("sessionInit")["userSettingsPushNotifications"].AsLong(), choice == on);
  }
}

TEST_F(ServerTest, PlayersCannotReachEachOthersData) {
  device.Begin();
  device.Give("c_Cash", 500);
  Device other(server, "tablet");
  other.Begin();
  EXPECT_EQ(other.AmountOf("c_Cash"), 0);
  EXPECT_EQ(device.AmountOf("c_Cash"), 500);
  const std::string car = device.AddCar("civic");
  other.Call("carSell", Value::Map{{"carID", car}, {"canRemoveLastCar", 1}});
  EXPECT_EQ(other.error, ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  // The session identifies the caller, not the device in the parameters.
  Device thief(server, "phone");  // the same device id as the player's
  thief.Call("profileGetInventory");
  EXPECT_EQ(thief.error, ErrorCode::SERVER_REQUIRES_INIT);
}

TEST_F(ServerTest, UnknownSessionsAreReported) {
  device.Begin();
  device.session = "0123456789abcdef";
  device.Call("profileGetInventory");
  EXPECT_EQ(device.error, ErrorCode::SERVER_REQUIRES_INIT);
  device.Call("sessionInit");  // still with the lost session id, like the game
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold);
}

// The id of a session begins with the time of its start. Since the clock was ahead, the server has stored sessions from the future.
TEST_F(ServerTest, PlayersCanLogInAfterTheClockWasAhead) {
  device.Begin();
  server.Stop();
  {
    server::Database now(engine::Files::DataFolder() + "/server.db");
    for (const char* farFuture : {"7f01", "7f02", "7f03", "7f04"})  // as many as the server keeps for a device
      now.Execute("INSERT INTO sessions VALUES (?, 'phone')", farFuture);
  }
  Restart();
  for (int starts = 0; starts < 2; ++starts) {
    device.Call("sessionInit");
    device.Give("c_Cash", 70);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
    EXPECT_EQ(device.AmountOf("c_Cash"), 70 * (starts + 1));
  }
}

// One caller opens twice as many sessions as the server keeps.
TEST(UnstoredSessions, AFloodOnlyDisplacesItself) {
  constexpr size_t floodSize = 2 * server::UnstoredSessions::maxSessions;
  // All ids have the same length, so that later ones are greater, as in reality.
  const auto idInFlood = [](size_t number) { return "flood " + std::to_string(1'000'000 + number); };
  server::UnstoredSessions sessions;
  sessions.Add("earlier", {.device = "phone", .language = "en", .caller = "here"});
  for (size_t i = 0; i < floodSize; ++i) sessions.Add(idInFlood(i), {.device = "", .language = "", .caller = "there"});
  EXPECT_TRUE(sessions.Find("earlier"));
  EXPECT_FALSE(sessions.Find(idInFlood(0)));
  EXPECT_TRUE(sessions.Find(idInFlood(floodSize - 1)));
  sessions.Remove("earlier");
  EXPECT_FALSE(sessions.Find("earlier"));
}

TEST_F(ServerTest, StoresTheGamesTexts) {
  device.Begin();
  for (const char* settings : {"{\"music\":0.5}", "{\"music\":0.7}"}) {
    const Value texts = Value::Map{{"settings", settings}, {"tutorial", "{\"Training\":2}"}};
    EXPECT_EQ(device.Call("sessionKeepAlive", Value::Map{{"data", texts}})["data"], texts);
    EXPECT_EQ(device.Call("sessionInit")["data"], texts);
  }
}

}  // namespace
