// Critical news, which interrupts the player, also about community events.
#include "engine/core/Value.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/OwnCar.h"
#include "ui/home/CriticalNewsPopup.h"

using namespace engine;
using UI::Popups::CriticalNewsPopup;

namespace {

// Shows a news item in its popup and reads the result from the popup's texts or from the item's
// viewed state. GoogleTest builds a new fixture for each test, so an item that was read in one
// test is unread again in the next.
struct CriticalNews : Interface {
  using Type = NewsDataItem::NewsType;

  // Returns the popup once it can be closed.
  static Ref<CriticalNewsPopup> Show(const Shared<NewsDataItem>& item) {
    const Ref<CriticalNewsPopup> popup = CriticalNewsPopup::ShowPopup(item, {});
    world::Play(.5);
    return popup;
  }
  const Shared<NewsDataItem> news = MakeShared<NewsDataItem>(
      Value::Map{{"title", "Read this"}, {"alert", 1}, {"body", "All of it"}, {"category", int(Type::PatchNotes)}});
};

}  // namespace

TEST_F(CriticalNews, ShowsItsCategoryTitleAndText) {
  EXPECT_THAT(Texts(Show(news)->object), testing::IsSupersetOf({"Patch Notes", "Read this", "All of it"}));
}

TEST_F(CriticalNews, IsReadOnceThePlayerClosesIt) {
  const Ref<CriticalNewsPopup> popup = Show(news);
  // Goes through the player's input, in contrast to the direct call of ClosePopup in the next
  // test. Only the player's way of closing marks the news as read.
  PressEscape();
  world::Play(1);
  EXPECT_FALSE(popup);
  EXPECT_TRUE(news->IsViewed());
}

TEST_F(CriticalNews, StaysUnreadIfTheGameClosesIt) {
  const Ref<CriticalNewsPopup> popup = Show(news);
  // The call comes from code and not from the player, who may not have read the text yet.
  popup->ClosePopup();
  world::Play(1);
  EXPECT_FALSE(popup);
  EXPECT_FALSE(news->IsViewed());
}

// ---- community events: all players reach a goal together, which unlocks a series in which a car can be won

namespace {

// Builds items that name a community event. If the event is known, the popup composes its text
// from the event's goal and reward instead of showing the body that was sent.
struct CommunityNews : CriticalNews {
  // Returns news in the server's format. The event "TakedownIntro" unlocks a series in which an Escort can be won.
  static Value About(Type type, const char* event = "TakedownIntro") {
    return Value::Map{
        {"id", 3}, {"alert", 1}, {"title", "Goal"}, {"body", "See you there"}, {"category", int(type)}, {"newsData", event}};
  }
  // Reads just the body, so that a matching title or category can't satisfy a check.
  static std::string ShownText(const Value& data) { return TextOf(Show(MakeShared<NewsDataItem>(data))->object, "Body"); }
};

}  // namespace

TEST_F(CommunityNews, IsHiddenFromOwnersOfTheRewardCar) {
  OwnCar(R"({"name": "escort"})");
  UserNewsData& allNews = Storage::User().NewsData();
  allNews.ParseNews({About(Type::CommunityEventOpen)});
  // Owning the car doesn't matter while the news is parsed: it counts as critical until
  // ShowPending discards it. Without this check, the test would also pass if the news had been
  // ignored from the start.
  ASSERT_TRUE(allNews.HasCriticalNews());
  CriticalNewsPopup::ShowPending(screens->GetCurrentScreenInstance());
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  EXPECT_FALSE(allNews.HasCriticalNews());
  EXPECT_TRUE(IsCallRunning(Data_Common::ServerCalls().newsRead())) << "the server isn't told, and would send the news again";
}

TEST_F(CommunityNews, DescribesTheGoal) {
  // The text contains the label's markup, so the number is matched together with the closing tags
  // behind it.
  EXPECT_THAT(ShownText(About(Type::CommunityEventOpen)),
      testing::AllOf(testing::HasSubstr("daily RAMPAGE"), testing::HasSubstr("1,000,000 </b></color> takedowns")));
}

TEST_F(CommunityNews, DescribesTheReward) {
  EXPECT_THAT(ShownText(About(Type::CommunityEventClose)),
      testing::AllOf(testing::StartsWith("1,000,000 takedowns achieved!"), testing::HasSubstr("ESCORT")));
}

TEST_F(CommunityNews, AboutAnUnknownEventShowsItsOwnText) {
  // The body is the same as in the two tests above, where a description replaces it. For an event
  // that isn't in the data, the popup falls back to it.
  EXPECT_EQ(ShownText(About(Type::CommunityEventOpen, "FromALaterVersion")), "See you there");
}
