/*
 * Checks how the game turns the server's news into articles, and how it tracks which of them were
 * read. Each test starts the player with a profile that contains the given articles. It then reads
 * the list or the separate queue of critical news, and looks at the server's log where a report is
 * expected.
 */
#include "game/profile/UserNewsData.h"
#include "tests/profile/Player.h"

struct News : Player {
  static UserNewsData& NewsData() { return User().NewsData(); }
  void StartWithNews(const std::string& articles) { StartWith(R"({"news": [)" + articles + "]}"); }
};

// ---- articles

TEST_F(News, AnArticleConsistsOfParagraphsAndPictures) {
  StartWithNews(R"({"id": 1, "body": "Look:\n<img src=\"http://a/b.png\">\nfine"})");
  EXPECT_THAT(NewsData().News().at(0)->body, testing::ElementsAre("Look:", "http://a/b.png", "fine"));
}

TEST_F(News, AnArticleShowsItsAgeAndCategory) {
  StartWithNews(R"({"id": 1, "category": 20, "dateUTC": 1799981000})");
  EXPECT_EQ(NewsData().News().at(0)->GetDateString(), "5 Hours Ago") << "dateUTC is 19,000 s before sessionStart";
  EXPECT_EQ(NewsData().News().at(0)->GetNewsTypeString(), "Patch Notes");
}

TEST_F(News, IncompleteEntriesDoNotAffectOthers) {
  // The number 3 is no article and is dropped, while the article without a title stays and gets a
  // substitute.
  StartWithNews(R"(3, {"id": 1, "title": "One"}, {"id": 2})");
  ASSERT_EQ(NewsData().News().size(), 2u);
  EXPECT_EQ(NewsData().News()[0]->title, "One");
  EXPECT_EQ(NewsData().News()[1]->title, "Error");
}

// ---- reading

TEST_F(News, ReadArticlesAreReportedToTheServer) {
  StartWithNews(R"({"id": 1}, {"id": 2}, {"id": 3, "viewed": 1})");
  EXPECT_EQ(NewsData().UnreadNewsCount(), 2);
  NewsData().News()[0]->MarkAsRead();
  NewsData().News()[1]->MarkAsRead();  // while the call for the first article is running
  EXPECT_EQ(NewsData().UnreadNewsCount(), 0);
  const auto isReported = [this](int id) {
    return std::ranges::any_of(
        server.Log(), [id](auto& request) { return request.call == "newsRead" && request.parameters["newsID"].AsInt() == id; });
  };
  // Marking takes effect at once in the game, but the reports arrive later, so the test waits for
  // both.
  EXPECT_TRUE(world::Await([&] { return isReported(1) && isReported(2); }));
}

// The server sends the latest news first.
TEST_F(News, CriticalNewsIsShownOnceAndTheOldestFirst) {
  // Here 5 is the oldest, and 4 is left out because it was already viewed.
  StartWithNews(R"({"id": 3, "alert": 1}, {"id": 4, "alert": 1, "viewed": 1}, {"id": 5, "alert": 1})");
  EXPECT_TRUE(NewsData().News().empty()) << "critical news isn't part of the list";
  EXPECT_EQ(NewsData().PopCriticalNews()->id, 5);
  EXPECT_EQ(NewsData().PopCriticalNews()->id, 3);
  EXPECT_FALSE(NewsData().HasCriticalNews());
}

// ---- requests

TEST_F(News, IsNotRequestedAgainAtOnceUnlessForced) {
  StartWithNews(R"({"id": 1})");
  Answer("newsGet", R"({"results": [{"id": 9}]})");
  // This succeeds without a request, so the prepared answer with article 9 is still unused.
  AwaitSuccess([](auto callback) { NewsData().RefreshNews(callback); });
  EXPECT_EQ(NewsData().News().at(0)->id, 1);
  AwaitSuccess([](auto callback) { NewsData().RefreshNewsNow(callback); });
  EXPECT_EQ(NewsData().News().at(0)->id, 9);
}
