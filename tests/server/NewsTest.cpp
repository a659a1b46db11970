/*
 * Reads the news as players on one or two devices and compares the answers, so that language,
 * order and the read mark are checked without fixed texts.
 */
#include <algorithm>
#include <functional>
#include "tests/server/ServerTest.h"

namespace {

struct NewsTest : PlayerTest {
  static Value LatestNews(Device& player) { return player.Call("newsGet")["results"][0]; }
};

TEST_F(NewsTest, AreInThePlayersLanguage) {
  const Value english = LatestNews(device)["body"];
  Device germanPlayer(server, "tablet");
  const Value german = germanPlayer.Begin("de")["news"][0]["body"];
  EXPECT_NE(german, english);

  // The language changes within the running session, and the same item must then have the text
  // that the German player got.
  device.Call("sessionSetLanguage", {{"lang", "de"}});
  EXPECT_EQ(LatestNews(device)["body"], german);
  device.Call("sessionSetLanguage", {{"lang", "en"}});
  EXPECT_EQ(LatestNews(device)["body"], english);
}

TEST_F(NewsTest, AreSentInOneLanguage) { EXPECT_FALSE(LatestNews(device).Has("languages")); }

TEST_F(NewsTest, BeginWithTheLatest) {
  const Value news = device.Call("newsGet")["results"];
  EXPECT_GT(news.Count(), 1u);
  // The projection compares dates only, so two items of the same date pass in either order.
  EXPECT_TRUE(std::ranges::is_sorted(news.AsList(), std::greater(), [](const Value& item) { return item["dateUTC"].AsLong(); }));
}

TEST_F(NewsTest, AreMarkedOnceRead) {
  const Value latest = LatestNews(device);
  EXPECT_FALSE(latest["viewed"].AsLong());
  device.Call("newsRead", {{"newsID", latest["id"]}});
  EXPECT_TRUE(LatestNews(device)["viewed"].AsLong());
}

}  // namespace
