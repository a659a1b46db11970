#include "engine/core/Value.h"
#include "engine/render/Texture.h"
#include "game/profile/UserGarageData.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/home/CriticalNewsPopup.h"
#include "ui/home/NewsPopup.h"
#include "ui/home/NewsWidgets.h"

using namespace engine;
using UI::Popups::NewsItem, UI::Popups::NewsPopup;

struct NewsPopupTest : Interface {
  static NewsItem Article(const char* title, bool featured = false, const char* page = "") {
    return MakeShared<NewsDataItem>(Value::Map{{"title", title}, {"featured", int(featured)}, {"referenceUrl", page},
        {"body", std::string("About ") + title}, {"viewed", 1}});
  }
  std::string Listed() {
    std::string titles;
    for (auto& entry : popup->object->FindDescendant("Items")->Children())
      if (entry->IsActive() && entry->Get<UI::Popups::NewsListItem>())
        titles += entry->FindDescendant("Title")->Get<TextLabel>()->Text() + " ";
    return titles;
  }
  std::string Shown() { return popup->object->FindDescendant("StoryTitle")->Get<TextLabel>()->Text(); }
  const std::vector<NewsItem> news{
      Article("a"), Article("b", true), Article("c", false, "https://vexaroad.example"), Article("d"), Article("e")};
  Ref<NewsPopup> popup = NewsPopup::ShowNewsPopup({}, news);
};

TEST_F(NewsPopupTest, BeginsWithTheFeaturedArticleAndGrowsOnDemand) {
  EXPECT_EQ(Listed(), "b a c ");
  popup->LoadMoreClicked();
  EXPECT_EQ(Listed(), "b a c d e ");
  EXPECT_FALSE(popup->object->FindDescendant("LoadMore")->IsActive());
  popup->object->FindDescendant("Feature")->Get<KovraButton>()->onClick();
  EXPECT_EQ(Shown(), "b");
}

TEST_F(NewsPopupTest, AShortArticleStandsAtTheTopFromTheFirstFrame) {
  popup->ShowNewsStory(news[0]);
  const Ref<ScrollView> text = popup->object->FindDescendant("Reader")->Get<ScrollView>();
  for (int frame = 0; frame < 5; ++frame) {
    EXPECT_NEAR(text->Content()->AnchoredPosition().y, 0, 1) << frame;
    world::Frames();
  }
}

TEST_F(NewsPopupTest, NextAndPreviousWrapAroundAndSkipWebPages) {
  popup->ShowNewsStory(news[0]);
  popup->ShowNext();  // c is a web page
  EXPECT_EQ(Shown(), "d");
  popup->ShowNext();
  popup->ShowNext();
  EXPECT_EQ(Shown(), "b");
  popup->ShowPrevious();
  EXPECT_EQ(Shown(), "e");
  world::Play(1);
  PressEscape();
  ASSERT_TRUE(popup);
  EXPECT_TRUE(popup->object->FindDescendant("List")->IsActive());  // back to the list first
  popup->ShowNewsStory(news[0]);
  for (const bool isInList : {false, true}) {
    popup->object->FindDescendant("Close")->Get<KovraButton>()->onClick();
    world::Play(1);
    EXPECT_EQ(bool(popup), !isInList);
  }
}

TEST_F(NewsPopupTest, AWebPageIsOpenedInTheBrowserAndMarkedAsRead) {
  popup->ClosePopup();
  world::Play(1);
  // not an address that a browser could open
  const auto page = MakeShared<NewsDataItem>(Value::Map{{"title", "f"}, {"referenceUrl", "page:of-the-game"}});
  popup = NewsPopup::ShowNewsPopup({}, {page});
  for (auto& entry : popup->object->FindDescendant("Items")->Children())
    if (const auto item = entry->IsActive() ? entry->Get<UI::Popups::NewsListItem>() : nullptr) item->OnNewsItemClicked();
  EXPECT_TRUE(popup->object->FindDescendant("List")->IsActive());
  EXPECT_TRUE(logged.Has("page:of-the-game"));
  EXPECT_TRUE(page->IsViewed());
}

// This includes pictures within the text of an article. A picture that cannot be loaded leaves no gap.
TEST_F(Interface, NewsPicturesAreShown) {
  HttpServer server;
  server.Get("/there.png", [](const httplib::Request&, httplib::Response& answer) {
    const std::vector<uint8_t> picture = Texture::Create(16, 9)->EncodePng();
    answer.set_content({picture.begin(), picture.end()}, "image/png");
  });
  server.Start();
  for (const std::string name : {"there", "lost"}) {
    const std::string address = server.Address() + "/" + name + ".png";
    const auto news = MakeShared<NewsDataItem>(Value::Map{
        {"title", "Look"}, {"image", address}, {"viewed", 1}, {"body", "One text\n<img src=\"" + address + "\">\nanother text"}});
    news->DownloadMainImage();
    const auto important = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
    const auto story = NewsPopup::ShowNewsPopup({}, {news});
    story->ShowNewsStory(news);
    const auto seen = [&] {  // counts pictures loaded from the server
      size_t count = 0;
      for (const Ref<SceneObject> popup : {important->object, story->object})
        for (auto& image : popup->All<RawImage>(Scope::Descendants))
          if (image->object->IsActive() && image->GetTexture() && image->GetTexture()->Width() == 16) ++count;
      return count;
    };
    if (name == "there") {
      EXPECT_TRUE(world::Await([&] { return seen() == 3; }));
      world::Frames();
      const Vector2 size = RectOf(*important->object->FindDescendant("Picture/Image")).Size();
      EXPECT_NEAR(size.x / size.y, 16 / 9.f, .01f) << "it isn't squashed";
    } else
      EXPECT_TRUE(world::Await([&] { return !story->object->FindDescendant("StoryPicture")->IsActive(); })) << "no empty frame";
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}

struct CriticalNews : Interface {
  std::string Told(NewsDataItem::NewsType type) {  // the text about the community goal
    const NewsItem news = MakeShared<NewsDataItem>(
        Value::Map{{"title", "Goal"}, {"category", int(type)}, {"newsData", "TakedownIntro"}, {"viewed", 1}});
    const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
    const std::string text = popup->object->FindDescendant("Body")->Get<TextLabel>()->Text();
    world::Play(.5);
    popup->ClosePopup();
    world::Play(1);
    return text;
  }
};

TEST_F(CriticalNews, OnlyThePlayerMarksNewsAsRead) {
  const NewsItem news = MakeShared<NewsDataItem>(Value::Map{
      {"title", "Read this"}, {"alert", 1}, {"body", "All of it"}, {"category", int(NewsDataItem::NewsType::PatchNotes)}});
  for (const bool isRead : {false, true}) {
    const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
    EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"Patch Notes", "Read this", "All of it"}));
    world::Play(.5);
    if (isRead) PressEscape();
    else popup->ClosePopup();
    world::Play(1);
    EXPECT_FALSE(popup);
    EXPECT_EQ(news->IsViewed(), isRead);
  }
}

TEST_F(CriticalNews, OwnersOfTheRewardCarSeeNoCommunityNews) {
  bool isNew = false;
  Storage::User().GarageData().ParseCar("own", ReadJson(R"({"name": "escort"})"), isNew);
  const NewsItem news = MakeShared<NewsDataItem>(Value::Map{{"title", "Goal"},
      {"category", int(NewsDataItem::NewsType::CommunityEventOpen)}, {"newsData", "TakedownIntro"}, {"viewed", 1}});
  const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
  world::Play(1);
  EXPECT_FALSE(popup);
}

TEST_F(CriticalNews, DescribesTheCommunityGoal) {
  EXPECT_THAT(Told(NewsDataItem::NewsType::CommunityEventOpen),
      testing::AllOf(testing::HasSubstr("daily RAMPAGE"), testing::HasSubstr("1,000,000 </b></color> takedowns")));
  EXPECT_THAT(Told(NewsDataItem::NewsType::CommunityEventClose),
      testing::AllOf(testing::StartsWith("1,000,000 takedowns achieved!"), testing::HasSubstr("ESCORT")));
}
