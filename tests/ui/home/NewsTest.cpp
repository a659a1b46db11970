// The list of news, their articles and pictures, and critical news.
#include "engine/core/Value.h"
#include "engine/render/Texture.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "tests/HttpServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/OwnCar.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/home/CriticalNewsPopup.h"
#include "ui/home/NewsPopup.h"
#include "ui/home/NewsWidgets.h"

using namespace engine;
using UI::Popups::NewsItem, UI::Popups::NewsPopup;

struct NewsPopupTest : Interface {
  struct ArticleOptions {
    bool isFeatured = false;
    const char* url = "";  // address of a web page that replaces the article
  };
  // Returns an article that was already read ("viewed"), so that no server is needed.
  static NewsItem Article(const char* title, const ArticleOptions& options) {
    return MakeShared<NewsDataItem>(Value::Map{{"title", title}, {"featured", int(options.isFeatured)},
        {"referenceUrl", options.url}, {"body", std::string("About ") + title}, {"viewed", 1}});
  }
  std::string ListedTitles() {
    std::string titles;
    for (auto& entry : popup->object->FindDescendant("Items")->Children())
      if (entry->IsActive() && entry->Get<UI::Popups::NewsListItem>())
        titles += entry->FindDescendant("Title")->Get<TextLabel>()->Text() + " ";
    return titles;
  }
  std::string ShownArticle() { return popup->object->FindDescendant("StoryTitle")->Get<TextLabel>()->Text(); }
  const std::vector<NewsItem> news{Article("old", {}), Article("featured", {.isFeatured = true}),
      Article("website", {.url = "https://vexaroad.example"}), Article("older", {}), Article("oldest", {})};
  Ref<NewsPopup> popup = NewsPopup::ShowNewsPopup({}, news);
};

TEST_F(NewsPopupTest, BeginsWithTheFeaturedArticleAndGrowsOnDemand) {
  EXPECT_EQ(ListedTitles(), "featured old website ");
  popup->LoadMoreClicked();
  EXPECT_EQ(ListedTitles(), "featured old website older oldest ");
  EXPECT_FALSE(popup->object->FindDescendant("LoadMore")->IsActive());
  popup->object->FindDescendant("Feature")->Get<KovraButton>()->onClick();
  EXPECT_EQ(ShownArticle(), "featured");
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
  popup->ShowNext();
  EXPECT_EQ(ShownArticle(), "older") << "the web page isn't skipped";
  popup->ShowNext();
  popup->ShowNext();
  EXPECT_EQ(ShownArticle(), "featured");
  popup->ShowPrevious();
  EXPECT_EQ(ShownArticle(), "oldest");
}

TEST_F(NewsPopupTest, AnArticleIsClosedBeforeTheWholePopup) {
  popup->ShowNewsStory(news[0]);
  world::Play(1);
  PressEscape();
  ASSERT_TRUE(popup);
  EXPECT_TRUE(popup->object->FindDescendant("List")->IsActive());
  popup->ShowNewsStory(news[0]);
  const auto pressClose = [&] {
    popup->object->FindDescendant("Close")->Get<KovraButton>()->onClick();
    world::Play(1);
  };
  pressClose();
  EXPECT_TRUE(popup);
  pressClose();
  EXPECT_FALSE(popup);
}

TEST_F(NewsPopupTest, AWebPageIsOpenedInTheBrowserAndMarkedAsRead) {
  popup->ClosePopup();
  world::Play(1);
  const std::string address = "page:of-the-game";  // no browser opens it
  const auto page = MakeShared<NewsDataItem>(Value::Map{{"title", "website"}, {"featured", 1}, {"referenceUrl", address}});
  popup = NewsPopup::ShowNewsPopup({}, {page});
  popup->object->FindDescendant("Items")->Get<UI::Popups::NewsListItem>(Scope::Descendants)->OnNewsItemClicked();
  EXPECT_TRUE(popup->object->FindDescendant("List")->IsActive());
  EXPECT_TRUE(logged.Has(address));
  EXPECT_TRUE(page->IsViewed());

  logged.lines.clear();
  popup->FeatureStoryClicked();
  EXPECT_TRUE(popup->object->FindDescendant("List")->IsActive()) << "the featured card opens an empty article";
  EXPECT_TRUE(logged.Has(address));
}

// Downloads pictures from a server that only has "picture.png".
struct NewsPictures : Interface {
  static constexpr int width = 16, height = 9;  // pixels
  NewsPictures() {
    server.Get("/picture.png", [](const httplib::Request&, httplib::Response& answer) {
      const std::vector<uint8_t> picture = Texture::Create(width, height)->EncodePng();
      answer.set_content({picture.begin(), picture.end()}, "image/png");
    });
    server.Start();
  }
  // Opens an article with this picture at its top and between its texts.
  void Open(const std::string& fileName) {
    const std::string url = server.Address() + "/" + fileName;
    const auto news = MakeShared<NewsDataItem>(Value::Map{
        {"title", "Look"}, {"image", url}, {"viewed", 1}, {"body", "One text\n<img src=\"" + url + "\">\nanother text"}});
    news->DownloadMainImage();
    criticalNews = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
    newsPopup = NewsPopup::ShowNewsPopup({}, {news});
    newsPopup->ShowNewsStory(news);
  }
  size_t CountVisiblePictures() {  // only the downloaded picture has this width
    size_t count = 0;
    for (const Ref<SceneObject> popup : {criticalNews->object, newsPopup->object})
      for (auto& image : popup->All<RawImage>(Scope::Descendants))
        if (image->object->IsActive() && image->GetTexture() && image->GetTexture()->Width() == width) ++count;
    return count;
  }
  HttpServer server;
  Ref<UI::Popups::CriticalNewsPopup> criticalNews;
  Ref<NewsPopup> newsPopup;
};

TEST_F(NewsPictures, AreShownInTheirProportions) {
  Open("picture.png");
  // In the critical news, at the top of the article, and between its texts.
  EXPECT_TRUE(world::Await([&] { return CountVisiblePictures() == 3; }));
  world::Frames();
  const Vector2 size = RectOf(*criticalNews->object->FindDescendant("Picture/Image")).Size();
  EXPECT_NEAR(size.x / size.y, float(width) / height, .01f);
}

TEST_F(NewsPictures, ThatCannotBeLoadedLeaveNoGap) {
  Open("missing.png");
  EXPECT_TRUE(world::Await([&] { return !newsPopup->object->FindDescendant("StoryPicture")->IsActive(); }));
}

// News that interrupt the player.
struct CriticalNews : Interface {
  // Returns news about the goal of a community event, in the server's format. The event "TakedownIntro" unlocks a series in which
  // an Escort can be won.
  static Value CommunityNews(NewsDataItem::NewsType type, const char* event = "TakedownIntro") {
    return Value::Map{
        {"id", 3}, {"alert", 1}, {"title", "Goal"}, {"body", "See you there"}, {"category", int(type)}, {"newsData", event}};
  }
  static std::string ShownText(const Value& news) {
    const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(MakeShared<NewsDataItem>(news), {});
    const std::string text = TextOf(popup->object, "Body");
    world::Play(.5);
    popup->ClosePopup();
    world::Play(1);
    return text;
  }
};

TEST_F(CriticalNews, IsReadOnceThePlayerClosesIt) {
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
  OwnCar(R"({"name": "escort"})");
  UserNewsData& news = Storage::User().NewsData();
  news.ParseNews({CommunityNews(NewsDataItem::NewsType::CommunityEventOpen)});
  ASSERT_TRUE(news.HasCriticalNews());
  UI::Popups::CriticalNewsPopup::ShowPending(screens->GetCurrentScreenInstance());
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  EXPECT_FALSE(news.HasCriticalNews());
  EXPECT_TRUE(IsCallRunning(Data_Common::ServerCalls().newsRead())) << "the server isn't told, and would send the news again";
}

TEST_F(CriticalNews, DescribesTheCommunityGoal) {
  EXPECT_THAT(ShownText(CommunityNews(NewsDataItem::NewsType::CommunityEventOpen)),
      testing::AllOf(testing::HasSubstr("daily RAMPAGE"), testing::HasSubstr("1,000,000 </b></color> takedowns")));
  EXPECT_THAT(ShownText(CommunityNews(NewsDataItem::NewsType::CommunityEventClose)),
      testing::AllOf(testing::StartsWith("1,000,000 takedowns achieved!"), testing::HasSubstr("ESCORT")));
}

TEST_F(CriticalNews, AboutAnUnknownCommunityEventShowsItsOwnText) {
  EXPECT_EQ(ShownText(CommunityNews(NewsDataItem::NewsType::CommunityEventOpen, "FromALaterVersion")), "See you there");
}
