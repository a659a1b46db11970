#pragma once
#include <string>

namespace server {

// Returns one of the web pages to which the game's links lead; "" if there is no such page. Their texts are in
// assets/server/pages.json, and can contain HTML.
//   language      such as "de"; the page is in English if there are no texts in this language
//   page          such as "terms" or "help"
//   article       number of a help article, such as "59"; "": none. If pages.json names a page for the article, it replaces `page`.
//   garageLevel   the player's; the odds of cases depend on it
std::string WebPage(const std::string& language, const std::string& page, const std::string& article, int garageLevel);

}  // namespace server
