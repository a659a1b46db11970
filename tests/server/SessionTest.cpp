// Logging in, and what players find at the next login.
#include <set>
#include "game/data/sheets/common/ExternalLinks.h"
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
  EXPECT_EQ(profile["items"]["c_Gold"].AsLong(), 100);

  const Value again = device.Call("sessionInit", Value::Map{{"hideCases", 1}, {"hideGarage", 1}, {"hideInventory", 1}});
  EXPECT_EQ(again["userID"], profile["userID"]);
  EXPECT_FALSE(again.Has("newUser"));
  EXPECT_FALSE(again.Has("cases")) << "the game has this section already";
  EXPECT_FALSE(again.Has("cars")) << "the game has this section already";
  EXPECT_TRUE(again["items"].Has("c_Gold"));
}

TEST_F(ServerTest, NewsAreInThePlayersLanguageFromTheStart) {
  const Value profile = device.Begin();
  EXPECT_EQ(profile["language"].AsText(), "en");
  EXPECT_EQ(profile["country"].AsText(), "US");
  const auto text = [this] { return device.Call("newsGet")["results"][0]["body"].AsText(); };
  const std::string english = text();
  Device german(server, "tablet");
  EXPECT_NE(german.Begin(30, "de")["news"][0]["body"].AsText(), english);
  device.Call("sessionSetLanguage", Value::Map{{"lang", "de"}});
  EXPECT_NE(text(), english);
  EXPECT_FALSE(device.Call("newsGet")["results"][0].Has("languages"));
  device.Call("sessionSetLanguage", Value::Map{{"lang", "en"}});
  EXPECT_EQ(text(), english);
}

TEST_F(ServerTest, TheLatestNewsComesFirst) {
  const Value news = device.Begin()["news"];
  EXPECT_GT(news.Count(), 1);
  EXPECT_TRUE(std::ranges::is_sorted(news.AsList(), std::greater(), [](const Value& item) { return item["dateUTC"].AsLong(); }));
}

TEST_F(ServerTest, SettingsAndReadNewsPersistBetweenSessions) {
  const Value news = device.Begin()["news"][0];
  EXPECT_FALSE(news["viewed"].AsLong());
  device.Call("profileSetCountry", Value::Map{{"countryCode", "IT"}});
  device.Call("newsRead", Value::Map{{"newsID", news["id"]}});
  for (const char* text : {"{\"steer\":\"Drag\"}", "{\"steer\":\"Tap\"}"})
    device.Call("sessionKeepAlive", Value::Map{{"data", Value::Map{{"settings", text}}}});
  device.Call("profileSetGDPRSettings", Value::Map{{"consentedToTerms", 0}, {"seenUnderageShopMessage", 1}});
  device.Call("profileSettings", Value::Map{{"push", 2}, {"pushToken", ""}});
  const Value next = device.Call("sessionInit", Value::Map{{"l", "de"}});
  EXPECT_EQ(next["country"].AsText(), "IT");
  EXPECT_EQ(next["language"].AsText(), "de") << "the language of the latest session";
  EXPECT_FALSE(next["gdprSettings"]["consentedToTerms"].AsLong());
  EXPECT_TRUE(next["gdprSettings"]["seenUnderageShopMessage"].AsLong());
  EXPECT_EQ(next["userSettingsPushNotifications"].AsLong(), 0) << "2 stands for off";
  EXPECT_TRUE(next["news"][0]["viewed"].AsLong());
  EXPECT_EQ(next["data"]["settings"].AsText(), "{\"steer\":\"Tap\"}");
  device.Call("profileSettings", Value::Map{{"push", 1}, {"pushToken", ""}});
  EXPECT_EQ(device.Call("sessionInit")["userSettingsPushNotifications"].AsLong(), 1);
}

TEST_F(ServerTest, PlayersWhoChooseTheSameWordsHaveDifferentNames) {
  const Value words = Value::Map{{"firstID", 2}, {"lastID", 3}};
  Device other(server, "tablet");
  std::set<std::string> names;
  for (Device* player : {&device, &other}) {
    player->Begin();
    names.insert(player->Call("profileSetName", words)["displayName"].AsText());
    EXPECT_EQ(player->error, ErrorCode::SUCCESS);
  }
  EXPECT_EQ(names.size(), 2u);
  names.insert(device.Call("profileSetName", words)["displayName"].AsText());
  EXPECT_EQ(names.size(), 2u) << "players who choose their own name again keep it";
  device.Call("profileSetName", Value::Map{{"firstID", 3}, {"lastID", 2}});
  EXPECT_EQ(other.Call("profileSetName", words)["displayName"].AsText(), *names.begin()) << "the name is free again";
}

TEST_F(ServerTest, FurtherPagesOfferOtherNames) {
  device.Begin();
  std::set<std::string> names;
  for (int page = 1; page <= 3; ++page) {
    const Value offered = device.Call("nameReserve", Value::Map{{"page", page}});
    for (auto& name : offered["results"].AsList()) names.insert(name["display"].AsText());
  }
  EXPECT_EQ(names.size(), 30u);
}

// Most players are the first player of their own server.
TEST(Names, DifferForTheFirstPlayersOfSeveralServers) {
  std::set<std::string> names;
  for (const char* folder : {"/a", "/b", "/c", "/d"}) {
    server::GameServer server;
    server.Start(0, engine::Files::DataFolder() + folder);
    Device device(server, "phone");
    device.Begin();
    names.insert(device.Call("nameReserve", engine::Value::Map{{"page", 1}})["results"][0]["display"].AsText());
  }
  EXPECT_GT(names.size(), 1u);
}

TEST_F(ServerTest, PlayersCannotReachEachOthersData) {
  device.Begin();
  device.Give("c_Cash", 500);
  Device other(server, "tablet");
  other.Begin();
  EXPECT_EQ(other.Has("c_Cash"), 0);
  EXPECT_EQ(device.Has("c_Cash"), 500);
  const std::string car = device.AddCar("civic");
  other.Call("carSell", Value::Map{{"carID", car}, {"canRemoveLastCar", 1}});
  EXPECT_EQ(other.error, ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  // The session identifies the caller, not the device in the parameters.
  Device thief(server, "phone");
  thief.Call("profileGetInventory");
  EXPECT_EQ(thief.error, ErrorCode::SERVER_REQUIRES_INIT);
}

TEST_F(ServerTest, UnknownSessionsAreReported) {
  device.Begin();
  device.session = "0123456789abcdef";
  device.Call("profileGetInventory");
  EXPECT_EQ(device.error, ErrorCode::SERVER_REQUIRES_INIT);
  device.Call("sessionInit");  // still with the lost session id, like the game
  EXPECT_EQ(device.Has("c_Gold"), 100);
}

// The id of a session begins with the time of its start. The server has sessions from the future.
TEST_F(ServerTest, PlayersCanLogInAfterTheClockWasAhead) {
  device.Begin();
  server.Stop();
  {
    server::Database now(engine::Files::DataFolder() + "/server.db", false);
    for (const char* ahead : {"7f01", "7f02", "7f03", "7f04"}) now.Execute("INSERT INTO sessions VALUES (?, 'phone')", ahead);
  }
  Restart();
  for (int starts = 0; starts < 2; ++starts) {
    device.Call("sessionInit");
    device.Give("c_Cash", 70);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
    EXPECT_EQ(device.Has("c_Cash"), 70 * (starts + 1));
  }
}

// One caller opens twice as many sessions as the server keeps.
TEST(UnstoredSessions, AFloodOnlyDisplacesItself) {
  server::UnstoredSessions sessions;
  sessions.Add("0", {"phone", "en", "here"});
  for (size_t i = 0; i < 2 * server::UnstoredSessions::maxSessions; ++i)
    sessions.Add("1" + std::to_string(1'000'000 + i), {"", "", "there"});
  EXPECT_TRUE(sessions.Find("0"));
  EXPECT_FALSE(sessions.Find("11000000"));
  EXPECT_TRUE(sessions.Find("1" + std::to_string(1'000'000 + 2 * server::UnstoredSessions::maxSessions - 1)));
  sessions.Remove("0");
  EXPECT_FALSE(sessions.Find("0"));
}

TEST_F(ServerTest, TheGamesLinksLeadToPagesInItsLanguages) {
  httplib::Client browser("127.0.0.1", server.Port());
  const auto page = [&](const std::string& address) {
    const auto response = browser.Get(address);
    return response && response->status == 200 ? response->body : "";
  };
  std::set<std::string> texts;
  for (const char* language : {"en", "de", "es", "zh", "zt", "ja", "ko", "fr", "it", "pt", "ru"}) {
    const std::string folder = std::string("/pages/") + language;
    for (const Row<DExternalLink> link : Data_Common::ExternalLinks()) EXPECT_NE(page(folder + link->URL()), "") << link->id;
    texts.insert(page(folder + "/privacy"));
    EXPECT_NE(page(folder + "/help/55?garage=2"), page(folder + "/help/55?garage=9")) << "the odds depend on the garage level";
  }
  EXPECT_EQ(texts.size(), 11u);
  EXPECT_NE(page("/pages/xx/help"), "");
  EXPECT_EQ(page("/pages/en/nothing"), "");
}

TEST_F(ServerTest, StoresTheGamesTexts) {
  device.Begin();
  const Value texts = Value::Map{{"settings", "{\"music\":0.5}"}, {"tutorial", "{\"Training\":2}"}};
  EXPECT_EQ(device.Call("sessionKeepAlive", Value::Map{{"data", texts}})["data"], texts);
  EXPECT_EQ(device.Call("sessionWhoAmI")["data"], texts);
}

}  // namespace
