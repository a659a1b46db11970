/*
 * Checks how devices log in, what the server remembers between logins, and which player a session
 * gives access to. LoginTest begins with a device unknown to the server, SessionTest with a player
 * who is logged in. Many tests change something with one call and read it back from the answer to
 * another "sessionInit", which finds the player by the device id. The tests of UnstoredSessions at
 * the end use that class directly, without a server.
 */
#include "server/Database.h"
#include "server/UnstoredSessions.h"
#include "tests/server/ServerTest.h"

namespace {

// ---- the first login, and the next one

struct LoginTest : ServerTest {};

TEST_F(LoginTest, ANewDeviceHasNoPlayer) {
  const Value answer = device.Call("sessionInit");
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_FALSE(answer.Has("userID")) << "the game wouldn't ask for the player's age";
  EXPECT_TRUE(answer.Has("time"));
  // The device has a session now, but no player belongs to it. The error therefore differs from
  // SERVER_REQUIRES_INIT, which callers without a valid session get.
  device.Call("carGetAllDetails");
  EXPECT_EQ(device.error, ErrorCode::ACCOUNT_NOT_LOGGEDIN);
}

TEST_F(LoginTest, ANewPlayerGetsAProfile) {
  const Value profile = device.Begin();
  EXPECT_EQ(profile["newUser"].AsLong(), 1);
  EXPECT_GT(profile["userID"].AsLong(), 0);
  EXPECT_EQ(profile["age"].AsLong(), Device::playersAge);
  EXPECT_EQ(profile["gdprSettings"]["consentedToTerms"].AsLong(), 1);
  EXPECT_EQ(profile["items"]["c_Gold"].AsLong(), startingGold);
  for (const char* section :
      {"displayName", "items", "cars", "cases", "gifts", "missionsMeta", "store", "versus", "times", "news", "data", "skipDetails"})
    EXPECT_TRUE(profile.Has(section)) << section;
}

TEST_F(LoginTest, AKnownDeviceGetsWhatTheGameLacks) {
  const Value player = device.Begin()["userID"];
  // The three flags tell the server to leave out cases, cars and inventory. Currencies are the
  // exception: they are part of the items, but have to be sent in spite of the flag.
  const Value profile = device.Call("sessionInit", {{"hideCases", 1}, {"hideGarage", 1}, {"hideInventory", 1}});
  EXPECT_EQ(profile["userID"], player);
  EXPECT_FALSE(profile.Has("newUser"));
  EXPECT_FALSE(profile.Has("cases"));
  EXPECT_FALSE(profile.Has("cars"));
  EXPECT_TRUE(profile["items"].Has("c_Gold")) << "the game doesn't store currencies";
}

TEST_F(LoginTest, TheCountryFollowsFromTheLanguage) {
  const Value profile = device.Begin("de");
  EXPECT_EQ(profile["language"].AsText(), "de");
  EXPECT_EQ(profile["country"].AsText(), "DE");
}

// ---- what the server stores for the next login

struct SessionTest : PlayerTest {};

TEST_F(SessionTest, TheChosenCountryPersists) {
  device.Call("profileSetCountry", {{"countryCode", "IT"}});
  // By itself, the language "de" would lead to the country "DE". The player's own choice has to
  // outlast the login, while the language still changes.
  const Value profile = device.Call("sessionInit", {{"l", "de"}});
  EXPECT_EQ(profile["country"].AsText(), "IT");
  EXPECT_EQ(profile["language"].AsText(), "de");
}

TEST_F(SessionTest, ConsentPersists) {
  // New players have consented, so the 0 is a real change and can't be mistaken for the initial
  // value.
  device.Call("profileSetGDPRSettings", {{"consentedToTerms", 0}, {"seenUnderageShopMessage", 1}});
  const Value settings = device.Call("sessionInit")["gdprSettings"];
  EXPECT_FALSE(settings["consentedToTerms"].AsLong());
  EXPECT_TRUE(settings["seenUnderageShopMessage"].AsLong());
}

TEST_F(SessionTest, PushMessagesCanBeSwitchedOff) {
  constexpr int on = 1, off = 2;
  // Calls use 1 and 2, but the profile answers with 1 and 0. Testing both choices makes sure that
  // at least one pass changes the setting, whatever its initial value is.
  for (const int choice : {off, on}) {
    device.Call("profileSettings", {{"push", choice}});
    EXPECT_EQ(device.Call("sessionInit")["userSettingsPushNotifications"].AsLong(), choice == on);
  }
}

// The server doesn't interpret these texts.
TEST_F(SessionTest, TextsOfTheGamePersist) {
  // The second pass replaces a text that is already stored. Comparing whole maps also shows that
  // no entries are added or lost.
  for (const char* settings : {"{\"music\":0.5}", "{\"music\":0.7}"}) {
    const Value texts = Value::Map{{"settings", settings}, {"tutorial", "{\"Training\":2}"}};
    EXPECT_EQ(device.Call("sessionKeepAlive", {{"data", texts}})["data"], texts);
    EXPECT_EQ(device.Call("sessionInit")["data"], texts);
  }
}

// ---- who may call

TEST_F(SessionTest, PlayersHaveTheirOwnItems) {
  device.Give("c_Cash", 500);
  Device other(server, "tablet");
  other.Begin();
  EXPECT_EQ(other.AmountOf("c_Cash"), 0);
  EXPECT_EQ(device.AmountOf("c_Cash"), 500);
}

TEST_F(SessionTest, OtherPlayersCantSellACar) {
  const std::string car = device.AddCar("civic");
  Device other(server, "tablet");
  other.Begin();
  // The permission to sell the last car rules out that refusal. For the caller, another player's
  // car doesn't exist, so the error is the same as for an unknown id.
  other.Call("carSell", {{"carID", car}, {"canRemoveLastCar", 1}});
  EXPECT_EQ(other.error, ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
}

TEST_F(SessionTest, TheSessionIdentifiesTheCaller) {
  // Its session is still empty, so the call carries the device id alone. That has to be
  // insufficient, as the id merely helps to find the player at login.
  Device thief(server, "phone");  // has the player's device id, but no session
  thief.Call("profileGetInventory");
  EXPECT_EQ(thief.error, ErrorCode::SERVER_REQUIRES_INIT);
}

TEST_F(SessionTest, LostSessionsCanBeReplaced) {
  device.session = "0123456789abcdef";  // unknown to the server
  device.Call("profileGetInventory");
  EXPECT_EQ(device.error, ErrorCode::SERVER_REQUIRES_INIT);
  // The client takes the new session from this answer and uses it for the next call. The gold
  // shows that the login led back to the same player, not to a new one.
  device.Call("sessionInit");
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold);
}

// The id of a session begins with the time of its start. Since the clock was ahead, the server has stored sessions from the future.
TEST_F(SessionTest, PlayersCanLogInAfterTheClockWasAhead) {
  // The test writes to the server's database file itself, so the server has to be stopped first.
  // The inner block closes the database again before the restart.
  server.Stop();
  {
    server::Database database(engine::Files::DataFolder() + "/server.db");
    // These ids sort after that of a session begun now. If the server made room by dropping the
    // smallest id, it would drop the new session at once, and the player could never log in.
    for (const char* farFuture : {"7f01", "7f02", "7f03", "7f04"})  // as many as the server keeps for a device
      database.Execute("INSERT INTO sessions VALUES (?, 'phone')", farFuture);
  }
  Restart();
  // The gifts add up to 70 and then 140, which shows that both new sessions work and belong to the
  // same player.
  for (int logins = 1; logins <= 2; ++logins) {
    device.Call("sessionInit");
    device.Give("c_Cash", 70);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
    EXPECT_EQ(device.AmountOf("c_Cash"), 70 * logins);
  }
}

// ---- sessions that aren't in the database

// One caller opens twice as many sessions as the server keeps.
TEST(UnstoredSessions, AFloodOnlyDisplacesItself) {
  // Twice the limit, so that the flood would push out all other sessions if the oldest ones simply
  // had to go.
  constexpr size_t floodSize = 2 * server::UnstoredSessions::maxSessions;
  // All ids have the same length, so that later ids are greater, as in reality.
  const auto idInFlood = [](size_t number) { return "flood " + std::to_string(1'000'000 + number); };
  server::UnstoredSessions sessions;
  sessions.Add("earlier", {.device = "phone", .language = "en", .caller = "here"});
  for (size_t i = 0; i < floodSize; ++i) sessions.Add(idInFlood(i), {.device = "", .language = "", .caller = "there"});
  // The earlier session is the oldest, but comes from another caller and has to stay. The flood
  // loses its own first session instead, and keeps its latest.
  EXPECT_TRUE(sessions.Find("earlier"));
  EXPECT_FALSE(sessions.Find(idInFlood(0)));
  EXPECT_TRUE(sessions.Find(idInFlood(floodSize - 1)));
}

TEST(UnstoredSessions, CanBeRemoved) {
  server::UnstoredSessions sessions;
  sessions.Add("id", {.device = "phone", .language = "en", .caller = ""});
  // The id is enough to remove a session; device and caller aren't needed.
  sessions.Remove("id");
  EXPECT_FALSE(sessions.Find("id"));
}

}  // namespace
