#pragma once
#include <string>

namespace server {

// Returns one of the web pages to which the game's links lead, such as "terms" or "help"; "" if there is no such page. Their texts
// are in assets/server/pages.json, which also names the page for each article of the help. They can contain HTML. language: such as
// "de"; languages that the game doesn't have give English. garageLevel: the player's; the odds of cases depend on it.
std::string WebPage(const std::string& language, const std::string& page, const std::string& article, int garageLevel);

}  // namespace server
