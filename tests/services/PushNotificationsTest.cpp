#include "game/services/PushNotificationManager.h"
#include "tests/World.h"

TEST(PushNotifications, AreParsedOneByOne) {
  using Manager = PushNotificationManager;
  const world::CapturedLog logged;
  Manager::SetUnseenNotification(R"(push {"title":"Hello", "id":7, "new"})");
  Manager::SetUnseenNotification("id=8}");
  Manager::GetNextNotification();
  const auto& last = Manager::Last();
  EXPECT_EQ(last.size(), 3u);
  EXPECT_EQ(last.at("title"), "Hello");
  EXPECT_EQ(last.at("id"), "7");
  EXPECT_TRUE(last.at("new").empty());
  Manager::GetNextNotification();
  EXPECT_EQ(last.size(), 1u);
  EXPECT_EQ(last.at("id"), "8");
  EXPECT_FALSE(logged.Has("error"));
  Manager::SetUnseenNotification(R"({"link":"https://there/news", "time":"12:30"})");
  Manager::GetNextNotification();
  EXPECT_EQ(last.at("link"), "https://there/news");
  EXPECT_EQ(last.at("time"), "12:30");
  Manager::ParseDataFromNotification("{id=8, id=9}");
  EXPECT_TRUE(logged.Has("error"));
}
