// The news popup: its list, its articles and their pictures.
#include "engine/core/Value.h"
#include "engine/interface/Controls.h"
#include "engine/render/Texture.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/home/CriticalNewsPopup.h"
#include "ui/home/NewsPopup.h"
#include "ui/home/NewsWidgets.h"

using namespace engine;
using testing::ElementsAre;
using UI::Popups::CriticalNewsPopup, UI::Popups::NewsPopup;

// ---- the list and its articles

namespace {

// With designated initializers, a test names just what is special about an article, as in
// {.isFeatured = true}.
struct ArticleOptions {
  bool isFeatured = false;
  const char* url = "";  // address of a web page that replaces the article
};

// The popup with five articles, among them a web page.
struct NewsPopupTest : Interface {
  // Returns an article that was already read ("viewed"), so that no server is needed.
  static Shared<NewsDataItem> Article(const char* title, const ArticleOptions& options = {}) {
    return MakeShared<NewsDataItem>(Value::Map{{"title", title}, {"featured", int(options.isFeatured)},
        {"referenceUrl", options.url}, {"body", std::string("About ") + title}, {"viewed", 1}});
  }
  // The order matters to the tests: the list puts the featured article first and keeps the others
  // as they are here. The web page stands between "old" and "older", so that stepping from one to
  // the other has to skip it.
  const std::vector<Shared<NewsDataItem>> news{
      Article("old"),
      Article("featured", {.isFeatured = true}),
      Article("website", {.url = "https://vexaroad.example"}),
      Article("older"),
      Article("oldest"),
  };
  // Must be declared after the news, since members are initialized in the order of their
  // declaration and the popup receives that list.
  Ref<NewsPopup> popup = NewsPopup::ShowNewsPopup({}, news);

  std::vector<std::string> ListedTitles() {
    std::vector<std::string> titles;
    for (auto& item : popup->object->All<UI::Popups::NewsListItem>(Scope::Descendants))
      titles.push_back(TextOf(item->object, "Title"));
    return titles;
  }
  bool IsListVisible() { return popup->object->FindDescendant("List")->IsActive(); }
  std::string ShownArticle() { return TextOf(popup->object, "StoryTitle"); }
  // Calls the handler of a button anywhere in the popup, and then waits until its effect has
  // finished.
  void Press(const char* button) {
    popup->object->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
  }
};

}  // namespace

TEST_F(NewsPopupTest, BeginsWithTheFeaturedArticleAndGrowsOnDemand) {
  // Three of the five articles are listed at first. Loading more adds the other two, and as
  // nothing is left to load, the button disappears.
  EXPECT_THAT(ListedTitles(), ElementsAre("featured", "old", "website"));
  popup->LoadMoreClicked();
  EXPECT_THAT(ListedTitles(), ElementsAre("featured", "old", "website", "older", "oldest"));
  EXPECT_FALSE(popup->object->FindDescendant("LoadMore")->IsActive());
}

TEST_F(NewsPopupTest, TheLargeCardOpensTheFeaturedArticle) {
  Press("Feature");
  EXPECT_EQ(ShownArticle(), "featured");
}

TEST_F(NewsPopupTest, AShortArticleStandsAtTheTopFromTheFirstFrame) {
  popup->ShowNewsStory(news[0]);
  const Ref<ScrollView> text = popup->object->FindDescendant("Reader")->Get<ScrollView>();
  for (int frame = 0; frame < 5; ++frame) {
    // The first check runs before any frame has passed, so text that jumps to its place a frame
    // later is noticed too. A deviation of less than one unit is tolerated.
    EXPECT_NEAR(text->Content()->AnchoredPosition().y, 0, 1) << frame;
    world::Frames();
  }
}

TEST_F(NewsPopupTest, NextAndPreviousWrapAroundAndSkipWebPages) {
  popup->ShowNewsStory(news[0]);
  // The steps follow the order of the list: from "old" past the web page to "older", then
  // "oldest", and from the end back to "featured". One step back from there wraps around to
  // "oldest".
  popup->ShowNext();
  EXPECT_EQ(ShownArticle(), "older") << "the web page isn't skipped";
  popup->ShowNext();
  popup->ShowNext();
  EXPECT_EQ(ShownArticle(), "featured");
  popup->ShowPrevious();
  EXPECT_EQ(ShownArticle(), "oldest");
}

TEST_F(NewsPopupTest, TheBackKeyLeadsFromAnArticleToTheList) {
  popup->ShowNewsStory(news[0]);
  world::Play(1);
  PressEscape();
  // An ASSERT, because the next line uses the popup, which would be gone if the key had closed
  // more than the article.
  ASSERT_TRUE(popup);
  EXPECT_TRUE(IsListVisible());
}

TEST_F(NewsPopupTest, TheCloseButtonClosesAnArticleBeforeTheWholePopup) {
  popup->ShowNewsStory(news[0]);
  world::Play(1);
  Press("Close");
  ASSERT_TRUE(popup);
  EXPECT_TRUE(IsListVisible());
  // The same button now acts on the list, where no article is open, and therefore closes the
  // popup.
  Press("Close");
  EXPECT_FALSE(popup);
}

// ---- articles that are just links

namespace {

struct NewsOnTheWeb : Interface {
  const std::string address = "page:of-the-game";  // no browser opens it, but the log mentions it
  // The page is both the only item and the featured one, so it can be opened from the list as well
  // as from the large card.
  const Shared<NewsDataItem> page =
      MakeShared<NewsDataItem>(Value::Map{{"title", "website"}, {"featured", 1}, {"referenceUrl", address}});
  const Ref<NewsPopup> popup = NewsPopup::ShowNewsPopup({}, {page});

  // Both ways of opening must have the same result: the address is passed on, the page counts as
  // viewed, and the list stays visible because there is no text to show.
  void ExpectOpenedInBrowser() {
    EXPECT_TRUE(logged.Has(address));
    EXPECT_TRUE(page->IsViewed());
    EXPECT_TRUE(popup->object->FindDescendant("List")->IsActive()) << "an empty article has opened";
  }
};

}  // namespace

TEST_F(NewsOnTheWeb, OpensFromTheList) {
  popup->object->Get<UI::Popups::NewsListItem>(Scope::Descendants)->OnNewsItemClicked();
  ExpectOpenedInBrowser();
}

TEST_F(NewsOnTheWeb, OpensFromTheLargeCard) {
  popup->FeatureStoryClicked();
  ExpectOpenedInBrowser();
}

// ---- pictures

namespace {

// Downloads pictures from a server that only has "picture.png".
struct NewsPictures : Interface {
  // The width identifies the picture among the other images, and both numbers give the proportions
  // that are checked later, 16 to 9.
  static constexpr int width = 16, height = 9;  // pixels
  NewsPictures() {
    // This is the only path the server knows, so a request for another file fails. The picture is
    // created when it is requested, so no image file is needed.
    server.Get("/picture.png", [](const httplib::Request&, httplib::Response& answer) {
      const std::vector<uint8_t> picture = Texture::Create(width, height)->EncodePng();
      answer.set_content({picture.begin(), picture.end()}, "image/png");
    });
    server.Start();
  }
  // Shows an article with this picture at its top and between its texts, and the same as critical news.
  void Open(const std::string& fileName) {
    const std::string url = server.Address() + "/" + fileName;
    // The picture in the text has the same address as the one at the top, so one file serves both
    // places.
    const std::string body = "One text\n<img src=\"" + url + "\">\nanother text";
    const auto news = MakeShared<NewsDataItem>(Value::Map{{"title", "Look"}, {"image", url}, {"viewed", 1}, {"body", body}});
    news->DownloadMainImage();
    criticalNews = CriticalNewsPopup::ShowPopup(news, {});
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

  // Belongs to the fixture, because the downloads continue after Open() has returned.
  HttpServer server;
  Ref<CriticalNewsPopup> criticalNews;
  Ref<NewsPopup> newsPopup;
};

}  // namespace

TEST_F(NewsPictures, AreShownInTheirProportions) {
  Open("picture.png");
  constexpr size_t places = 3;  // in the critical news, at the top of the article, and between its texts
  EXPECT_TRUE(world::Await([&] { return CountVisiblePictures() == places; }));
  // Gives the layout a frame to adapt to the loaded picture before its size is measured.
  world::Frames();
  const Vector2 size = RectOf(*criticalNews->object->FindDescendant("Picture/Image")).Size();
  // 16 to 9 is about 1.78. Without the conversion to float, the integer division would give 1.
  EXPECT_NEAR(size.x / size.y, float(width) / height, .01f);
}

TEST_F(NewsPictures, ThatCannotBeLoadedLeaveNoGap) {
  Open("missing.png");
  // It takes a while until the download has failed, hence the wait. Then the object that holds the
  // picture has to be inactive, so that it takes up no room above the text.
  EXPECT_TRUE(world::Await([&] { return !newsPopup->object->FindDescendant("StoryPicture")->IsActive(); }));
}
