#include "tests/World.h"
#include "tools/tester/SearchUtil.h"

using KovraEngine::SearchUtil;

using SearchWords = std::vector<std::string>;

static std::optional<SearchWords> SearchInTabs(const std::string& text, size_t tab) {
  const std::vector<SearchWords> tabs{{"charger", "civic"}, {"charge*", "Supercharger"}};
  return SearchUtil::SearchInArrays(tabs, text, tab, &SearchUtil::StringContains);
}

TEST(Search, FindsWordsOfTheChosenTabInAnyCase) {
  EXPECT_EQ(SearchInTabs("CHARGE", 0), (SearchWords{"charger"}));
  EXPECT_EQ(SearchInTabs("zz", 1), SearchWords());
}

TEST(Search, SearchesAllTabsAfterAStar) {
  EXPECT_EQ(SearchInTabs("*charge", 0), (SearchWords{"charger", "charge*", "Supercharger"}));
}

TEST(Search, TakesALaterStarLiterally) { EXPECT_EQ(SearchInTabs("charge*", 1), (SearchWords{"charge*"})); }

TEST(Search, HasNoResultWithoutATextOrATab) {
  for (const char* nothing : {"", "*"}) EXPECT_EQ(SearchInTabs(nothing, 1), std::nullopt) << nothing;
  EXPECT_EQ(SearchInTabs("charge", 2), std::nullopt);
}
