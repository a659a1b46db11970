#include <array>
#include <set>
#include "game/data/sheets/common/ExternalLinks.h"
#include "tests/server/Device.h"

namespace {

TEST_F(ServerTest, TheGamesLinksLeadToPagesInItsLanguages) {
  httplib::Client browser("127.0.0.1", server.Port());
  const auto page = [&](const std::string& address) {
    const auto response = browser.Get(address);
    return response && response->status == 200 ? response->body : "";
  };
  std::set<std::string> texts;
  constexpr std::array languages{"en", "de", "es", "zh", "zt", "ja", "ko", "fr", "it", "pt", "ru"};
  for (const char* language : languages) {
    const std::string folder = std::string("/pages/") + language;
    for (const Row<DExternalLink> link : Data_Common::ExternalLinks()) EXPECT_NE(page(folder + link->URL()), "") << link->id;
    texts.insert(page(folder + "/privacy"));
    const std::string oddsOfCases = folder + "/help/55";  // the help article with the odds
    EXPECT_NE(page(oddsOfCases + "?garage=2"), page(oddsOfCases + "?garage=9")) << "the odds don't depend on the garage level";
  }
  EXPECT_EQ(texts.size(), languages.size()) << "some languages have the same text";
  EXPECT_NE(page("/pages/xx/help").find("<html lang=\"en\">"), std::string::npos) << "unknown languages get English texts";
  EXPECT_EQ(page("/pages/en/nothing"), "");
}

}  // namespace
