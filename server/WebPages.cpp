#include "server/WebPages.h"
#include <cmath>
#include "server/CaseOdds.h"
#include "server/LiveFile.h"

namespace server {
namespace {

const engine::Value& Pages() {
  static LiveFile file("server/pages.json");
  return file.Read();
}

constexpr const char* style =
    "body{margin:0 auto;max-width:44em;padding:1.5em;background:#121822;color:#d3dbe4;font:1.05em/1.6 sans-serif}"
    "h1,h2,th{color:#fff}a{color:#2bacff}nav a{display:inline-block;margin-right:1.2em}nav{margin-top:3em}"
    "td,th{padding:.3em 1em .3em 0;text-align:right}td:first-child,th:first-child{text-align:left}"
    // On phones, the table is too wide: each case becomes a list, in which each line repeats the heading of its column.
    "@media(max-width:40em){th{display:none}td{display:flex;justify-content:space-between;gap:1em;padding:.1em 0}"
    "td::before{content:attr(title)}td:first-child{justify-content:start;gap:.4em;padding-top:1em;color:#fff;font-weight:bold}"
    "td:first-child::before{content:attr(title)':'}}";

// names: the heading of the first column, the rarities, and the runner-up case. Other cases are named after their rarity.
std::string OddsTable(const engine::Value& names, int garageLevel) {
  std::string table = "<table><tr>";
  for (size_t column = 0; column <= rarities.size(); ++column) table += "<th>" + names[column].AsText() + "</th>";
  table += "</tr>";
  const auto addCase = [&](const char* id, const std::string& name) {
    const auto addCell = [&](size_t column, const std::string& text) {
      table += "<td title=\"" + names[column].AsText() + "\">" + text + "</td>";
    };
    table += "<tr>";
    addCell(0, name);
    const CaseOdds odds = CalculateCaseOdds(id, garageLevel);
    for (size_t rarity = 0; rarity < odds.size(); ++rarity)
      addCell(rarity + 1, std::to_string(std::lround(odds[rarity] * 100)) + "%");
    table += "</tr>";
  };
  addCase("RunnerUp", names[rarities.size() + 1].AsText());
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) addCase(rarities[rarity], names[rarity + 1].AsText());
  return table + "</table>";
}

}  // namespace

std::string WebPage(const std::string& language, const std::string& page, const std::string& article, int garageLevel) {
  const engine::Value& all = Pages();  // texts by language, and the page for each article
  const engine::Value& texts = all[all.Has(language) ? language : "en"];
  const std::string& name = all["articles"].Has(article) ? all["articles"][article].AsText() : page;
  if (!texts["pages"].Has(name)) return "";
  const engine::Value& shownPage = texts["pages"][name];
  std::string body = "<h1>" + shownPage["title"].AsText() + "</h1>";
  for (const engine::Value& paragraph : shownPage["text"].AsList()) {
    const std::string& line = paragraph.AsText();
    if (line == "{odds}") body += OddsTable(texts["cases"], garageLevel);
    else if (line.starts_with("# ")) body += "<h2>" + line.substr(2) + "</h2>";
    else body += "<p>" + line + "</p>";
  }

  const std::string level = std::to_string(garageLevel);
  const std::string placeholder = "{level}";
  if (const size_t position = body.find(placeholder); position != body.npos) body.replace(position, placeholder.size(), level);

  body += "<nav>";
  for (auto& [other, content] : texts["pages"].AsMap())
    if (other != name)
      body += "<a href=\"/pages/" + language + "/" + other + "?garage=" + level + "\">" + content["title"].AsText() + "</a> ";

  const std::string htmlLanguage = language == "zt" ? "zh-Hant" : language;
  return "<!doctype html><html lang=\"" + htmlLanguage +
      "\"><meta charset=\"utf-8\"><meta name=\"viewport\" content=\"width=device-width\"><title>" + shownPage["title"].AsText() +
      " – Vexa Road</title><style>" + style + "</style>" + body + "</nav></html>";
}

}  // namespace server
