#include "tests/World.h"
#include "tools/tester/SearchUtil.h"

using KovraEngine::SearchUtil;

TEST(Search, SearchesTheChosenTabOrAllAfterAStar) {
  const std::vector<std::vector<std::string>> tabs{{"xaby", "other"}, {"ab*", "Cab"}};
  auto search = [&](const std::string& text, size_t tab) {
    return SearchUtil::SearchInArrays(tabs, text, tab, &SearchUtil::StringContains);
  };
  using Words = std::vector<std::string>;
  EXPECT_EQ(search("AB", 0), (Words{"xaby"}));
  EXPECT_EQ(search("*ab", 0), (Words{"xaby", "ab*", "Cab"}));
  EXPECT_EQ(search("ab*", 1), (Words{"ab*"}));
  EXPECT_EQ(search("zz", 1), Words());
  for (const char* nothing : {"", "*"}) EXPECT_FALSE(search(nothing, 1)) << nothing;
  EXPECT_FALSE(search("ab", 2));
}
