#include <algorithm>
#include "tests/server/Device.h"

namespace {

TEST_F(ServerTest, NewsAreInThePlayersLanguageFromTheStart) {
  const Value profile = device.Begin();
  EXPECT_EQ(profile["language"].AsText(), "en");
  EXPECT_EQ(profile["country"].AsText(), "US");
  const auto text = [this] { return device.Call("newsGet")["results"][0]["body"].AsText(); };  // text of the latest item
  const std::string english = text();
  Device german(server, "tablet");
  EXPECT_NE(german.Begin(/*age=*/30, "de")["news"][0]["body"].AsText(), english);

  device.Call("sessionSetLanguage", Value::Map{{"lang", "de"}});
  EXPECT_NE(text(), english);
  EXPECT_FALSE(device.Call("newsGet")["results"][0].Has("languages")) << "the game gets the texts of all languages";
  device.Call("sessionSetLanguage", Value::Map{{"lang", "en"}});
  EXPECT_EQ(text(), english);
}

TEST_F(ServerTest, TheLatestNewsComesFirst) {
  const Value news = device.Begin()["news"];
  EXPECT_GT(news.Count(), 1);
  EXPECT_TRUE(std::ranges::is_sorted(news.AsList(), std::greater(), [](const Value& item) { return item["dateUTC"].AsLong(); }));
}

TEST_F(ServerTest, ReadNewsAreMarked) {
  const Value news = device.Begin()["news"][0];
  EXPECT_FALSE(news["viewed"].AsLong());
  device.Call("newsRead", Value::Map{{"newsID", news["id"]}});
  EXPECT_TRUE(device.Call("sessionInit")["news"][0]["viewed"].AsLong());
}

}  // namespace
