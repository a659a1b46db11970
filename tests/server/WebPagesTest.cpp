#include <set>
#include "game/data/sheets/common/ExternalLinks.h"
#include "tests/server/ServerTest.h"

namespace {

// The web pages that the game opens, such as the terms of use. Their paths begin with a language: "/pages/en/terms".
struct WebPagesTest : ServerTest {
  static constexpr const char* languages[] = {"en", "de", "es", "zh", "zt", "ja", "ko", "fr", "it", "pt", "ru"};

  // Returns the page's HTML; "" if there is no such page.
  std::string Page(const std::string& language, const std::string& name) {
    const auto response = httplib::Client("127.0.0.1", server.Port()).Get("/pages/" + language + name);
    return response && response->status == 200 ? response->body : "";
  }
};

TEST_F(WebPagesTest, EachLinkOfTheGameHasAPageInEachLanguage) {
  for (const char* language : languages)
    for (const Row<DExternalLink> link : Data_Common::ExternalLinks())
      EXPECT_NE(Page(language, link->URL()), "") << link->id << " in " << language;
}

TEST_F(WebPagesTest, EachLanguageHasItsOwnText) {
  std::set<std::string> texts;
  for (const char* language : languages) EXPECT_TRUE(texts.insert(Page(language, "/privacy")).second) << language;
}

TEST_F(WebPagesTest, TheOddsOfCasesDependOnTheGarageLevel) {
  const std::string article = "/help/55";  // the help article that the game opens for an uncommon case
  for (const char* language : languages)
    EXPECT_NE(Page(language, article + "?garage=2"), Page(language, article + "?garage=9")) << language;
}

TEST_F(WebPagesTest, UnknownLanguagesGetEnglishTexts) {
  EXPECT_NE(Page("xx", "/help").find("<html lang=\"en\">"), std::string::npos);
}

TEST_F(WebPagesTest, UnknownPagesDontExist) { EXPECT_EQ(Page("en", "/nothing"), ""); }

}  // namespace
