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

std::string OddsCell(const std::string& heading, const std::string& text) {
  return "<td title=\"" + heading + "\">" + text + "</td>";
}

// Names in the player's language
struct OddsNames {
  std::string caseHeading;  // heading of the first column
  std::array<std::string, rarities.size()> rarityNames;
  std::string runnerUpCase;

  // list: the column's heading, the rarities, and the name of the runner-up case, in this order
  explicit OddsNames(const engine::Value& list) {
    caseHeading = list[0].AsText();
    for (size_t i = 0; i < rarities.size(); ++i) rarityNames[i] = list[1 + i].AsText();
    runnerUpCase = list[1 + rarities.size()].AsText();
  }
};

std::string OddsRow(const OddsNames& names, const std::string& caseName, const CaseOdds& odds) {
  std::string row = OddsCell(names.caseHeading, caseName);
  for (size_t rarity = 0; rarity < odds.size(); ++rarity)
    row += OddsCell(names.rarityNames[rarity], std::to_string(std::lround(odds[rarity] * 100)) + "%");
  return "<tr>" + row + "</tr>";
}

// Returns the table of the cases' odds: the runner-up case, and those that are named after their rarity.
std::string OddsTable(const OddsNames& names, int garageLevel) {
  std::string table = "<table><tr><th>" + names.caseHeading + "</th>";
  for (auto& rarity : names.rarityNames) table += "<th>" + rarity + "</th>";
  table += "</tr>" + OddsRow(names, names.runnerUpCase, CalculateCaseOdds("RunnerUp", garageLevel));
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity)
    table += OddsRow(names, names.rarityNames[rarity], CalculateCaseOdds(rarities[rarity], garageLevel));
  return table + "</table>";
}

// Returns the paragraphs as HTML. "# " begins a heading, "{odds}" stands for the table of odds, and "{level}" for the garage level.
std::string Body(const engine::Value& texts, const engine::Value& page, int garageLevel) {
  std::string body = "<h1>" + page["title"].AsText() + "</h1>";
  for (const engine::Value& paragraph : page["text"].AsList()) {
    const std::string& line = paragraph.AsText();
    if (line == "{odds}") body += OddsTable(OddsNames(texts["cases"]), garageLevel);
    else if (line.starts_with("# ")) body += "<h2>" + line.substr(2) + "</h2>";
    else body += "<p>" + line + "</p>";
  }
  const std::string placeholder = "{level}";
  for (size_t position = body.find(placeholder); position != body.npos; position = body.find(placeholder))
    body.replace(position, placeholder.size(), std::to_string(garageLevel));
  return body;
}

// Returns links to the other pages.
std::string Navigation(const engine::Value& pages, const std::string& shownPage, const std::string& language, int garageLevel) {
  std::string links;
  for (auto& [name, page] : pages.AsMap()) {
    if (name == shownPage) continue;
    links += "<a href=\"/pages/" + language + "/" + name + "?garage=" + std::to_string(garageLevel) + "\">" +
        page["title"].AsText() + "</a> ";
  }
  return "<nav>" + links + "</nav>";
}

}  // namespace

std::string WebPage(const std::string& wantedLanguage, const std::string& page, const std::string& article, int garageLevel) {
  const engine::Value& file = Pages();  // texts by language, and under "articles" the page for each article
  const std::string language = file[wantedLanguage].Has("pages") ? wantedLanguage : "en";
  const engine::Value &texts = file[language], &pages = texts["pages"];
  const std::string& pageName = file["articles"].Has(article) ? file["articles"][article].AsText() : page;
  if (!pages.Has(pageName)) return "";
  const engine::Value& shownPage = pages[pageName];
  const std::string htmlLanguage = language == "zt" ? "zh-Hant" : language;  // "zt" is the game's code for traditional Chinese
  return "<!doctype html><html lang=\"" + htmlLanguage +
      "\"><meta charset=\"utf-8\"><meta name=\"viewport\" content=\"width=device-width\"><title>" + shownPage["title"].AsText() +
      " – Vexa Road</title><style>" + style + "</style>" + Body(texts, shownPage, garageLevel) +
      Navigation(pages, pageName, language, garageLevel) + "</html>";
}

}  // namespace server
