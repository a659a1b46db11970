#include "engine/core/Value.h"
#include "engine/render/Texture.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "tests/HttpServer.h"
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
  const std::vector<NewsItem> news{Article("a", {}), Article("b", {.isFeatured = true}),
      Article("c", {.url = "https://vexaroad.example"}), Article("d", {}), Article("e", {})};
  Ref<NewsPopup> popup = NewsPopup::ShowNewsPopup({}, news);
};

TEST_F(NewsPopupTest, BeginsWithTheFeaturedArticleAndGrowsOnDemand) {
  EXPECT_EQ(ListedTitles(), "b a c ");
  popup->LoadMoreClicked();
  EXPECT_EQ(ListedTitles(), "b a c d e ");
  EXPECT_FALSE(popup->object->FindDescendant("LoadMore")->IsActive());
  popup->object->FindDescendant("Feature")->Get<KovraButton>()->onClick();
  EXPECT_EQ(ShownArticle(), "b");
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
  EXPECT_EQ(ShownArticle(), "d");
  popup->ShowNext();
  popup->ShowNext();
  EXPECT_EQ(ShownArticle(), "b");
  popup->ShowPrevious();
  EXPECT_EQ(ShownArticle(), "e");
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
  // not an address that a browser could open
  const auto page = MakeShared<NewsDataItem>(Value::Map{{"title", "f"}, {"referenceUrl", "page:of-the-game"}});
  popup = NewsPopup::ShowNewsPopup({}, {page});
  popup->object->FindDescendant("Items")->Get<UI::Popups::NewsListItem>(Scope::Descendants)->OnNewsItemClicked();
  EXPECT_TRUE(popup->object->FindDescendant("List")->IsActive());
  EXPECT_TRUE(logged.Has("page:of-the-game"));
  EXPECT_TRUE(page->IsViewed());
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
  size_t CountVisiblePictures() {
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

struct CriticalNews : Interface {
  static Value CommunityNews(NewsDataItem::NewsType type) {  // about the goal of a community event, in the server's format
    return Value::Map{{"id", 3}, {"alert", 1}, {"title", "Goal"}, {"category", int(type)}, {"newsData", "TakedownIntro"}};
  }
  std::string CommunityText(NewsDataItem::NewsType type) {
    const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(MakeShared<NewsDataItem>(CommunityNews(type)), {});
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
  OwnCar(R"({"name": "escort"})");
  UserNewsData& news = Storage::User().NewsData();
  news.ParseNews({CommunityNews(NewsDataItem::NewsType::CommunityEventOpen)});
  ASSERT_TRUE(news.HasCriticalNews());
  UI::Popups::CriticalNewsPopup::ShowPending(screens->GetCurrentScreenInstance());
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  EXPECT_FALSE(news.HasCriticalNews());
  EXPECT_FALSE(Data_Common::ServerCalls().newsRead()->CanStartCall()) << "the server isn't told, and would send the news again";
}

TEST_F(CriticalNews, DescribesTheCommunityGoal) {
  EXPECT_THAT(CommunityText(NewsDataItem::NewsType::CommunityEventOpen),
      testing::AllOf(testing::HasSubstr("daily RAMPAGE"), testing::HasSubstr("1,000,000 </b></color> takedowns")));
  EXPECT_THAT(CommunityText(NewsDataItem::NewsType::CommunityEventClose),
      testing::AllOf(testing::StartsWith("1,000,000 takedowns achieved!"), testing::HasSubstr("ESCORT")));
}
