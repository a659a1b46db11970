/*
 * Checks how push messages are queued and split into keys and values. Most tests hand over raw
 * text with SetUnseenNotification, advance with GetNextNotification and read the result from Last,
 * in this order.
 */
#include "game/services/PushNotificationManager.h"
#include "tests/World.h"

using Manager = PushNotificationManager;

// Returns the contents of a message. There must be no other one in the queue.
static auto Parse(const std::string& message) {
  // With an older message in the queue, the next call would read that one instead.
  Manager::SetUnseenNotification(message);
  Manager::GetNextNotification();
  return Manager::Last();
}

TEST(PushNotifications, AreReadInTheirOrder) {
  Manager::SetUnseenNotification(R"({"id":7})");
  Manager::SetUnseenNotification(R"({"id":8})");
  for (const char* id : {"7", "8"}) {
    Manager::GetNextNotification();
    EXPECT_EQ(Manager::Last().at("id"), id);
  }
}

TEST(PushNotifications, HaveEqualsSignsForAllColons) {
  const auto push = Parse(R"({"id":8, "time":"12:30"})");
  EXPECT_EQ(push.at("id"), "8");
  // Even the colon within the value is replaced, although it separates nothing.
  EXPECT_EQ(push.at("time"), "12=30");
}

TEST(PushNotifications, MayHaveTextBeforeTheBracket) {
  const auto push = Parse(R"(push {"title":"Hello"})");
  // The text before the bracket must not become a key of its own.
  EXPECT_EQ(push.size(), 1u);
  EXPECT_EQ(push.at("title"), "Hello");
}

TEST(PushNotifications, MayHaveNoOpeningBracket) { EXPECT_EQ(Parse("id=8}").at("id"), "8"); }

TEST(PushNotifications, MayHaveKeysWithoutAValue) { EXPECT_EQ(Parse(R"({"new"})").at("new"), ""); }

TEST(PushNotifications, ARepeatedKeyIsAnError) {
  const world::CapturedLog logged;
  Manager::ParseDataFromNotification("{id=8, id=9}");
  EXPECT_TRUE(logged.Has("error"));
}
