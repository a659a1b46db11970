/*
 * Searches two small lists of words, the tabs, and checks which words are found. A star at the
 * start of the text widens the search to all tabs.
 */
#include "tests/World.h"
#include "tools/tester/SearchUtil.h"

using KovraEngine::SearchUtil;

using Words = std::vector<std::string>;

static std::optional<Words> Search(const std::string& text, size_t tab) {
  const std::vector<Words> tabs{
      {"charger", "civic"},
      {"charge*", "Supercharger"},
  };
  return SearchUtil::SearchInArrays(tabs, text, tab, &SearchUtil::StringContains);
}

TEST(Search, FindsWordsOfTheChosenTabInAnyCase) {
  EXPECT_EQ(Search("CHARGE", 0), Words{"charger"});
  // An empty list means that nothing matched, unlike nullopt, which means that no search took
  // place.
  EXPECT_EQ(Search("zz", 1), Words{});
}

TEST(Search, SearchesAllTabsAfterAStar) { EXPECT_EQ(Search("*charge", 0), (Words{"charger", "charge*", "Supercharger"})); }

TEST(Search, TakesALaterStarLiterally) { EXPECT_EQ(Search("charge*", 1), Words{"charge*"}); }

TEST(Search, HasNoResultWithoutATextOrATab) {
  // A star alone leaves no text to search for.
  for (const char* emptyText : {"", "*"}) EXPECT_EQ(Search(emptyText, 1), std::nullopt) << emptyText;
  constexpr size_t missingTab = 2;
  EXPECT_EQ(Search("charge", missingTab), std::nullopt);
}
