#include "server/WebPages.h"
#include <cmath>
#include "server/CaseOdds.h"
#include "server/LiveFile.h"

namespace server {
namespace {

using engine::Value;

constexpr const char* style =
    "body{margin:0 auto;max-width:44em;padding:1.5em;background:#121822;color:#d3dbe4;font:1.05em/1.6 sans-serif}"
    "h1,h2,th{color:#fff}a{color:#2bacff}nav a{display:inline-block;margin-right:1.2em}nav{margin-top:3em}"
    "td,th{padding:.3em 1em .3em 0;text-align:right}td:first-child,th:first-child{text-align:left}"
    // On phones, the table is too wide: each case becomes a list, in which each line repeats the heading of its column.
    "@media(max-width:40em){th{display:none}td{display:flex;justify-content:space-between;gap:1em;padding:.1em 0}"
    "td::before{content:attr(title)}td:first-child{justify-content:start;gap:.4em;padding-top:1em;color:#fff;font-weight:bold}"
    "td:first-child::before{content:attr(title)':'}}";

// ---- the table of the cases' odds

// Texts in the reader's language. Most cases are named after a rarity, and have its name.
struct OddsTexts {
  std::string caseHeading;  // heading of the first column
  std::array<std::string, rarities.size()> rarityNames;
  std::string runnerUpCase;
};

// list: "cases" in pages.json, such as ["Case", "Common", "Uncommon", "Rare", "Epic", "Legendary", "Runner-Up"]
OddsTexts ReadOddsTexts(const Value& list) {
  OddsTexts texts{.caseHeading = list[0].AsText(), .rarityNames = {}, .runnerUpCase = list[rarities.size() + 1].AsText()};
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) texts.rarityNames[rarity] = list[rarity + 1].AsText();
  return texts;
}

std::string OddsCell(const std::string& heading, const std::string& text) {
  return "<td title=\"" + heading + "\">" + text + "</td>";
}

std::string OddsRow(const OddsTexts& texts, const std::string& caseName, const CaseOdds& odds) {
  std::string row = OddsCell(texts.caseHeading, caseName);
  for (size_t rarity = 0; rarity < odds.size(); ++rarity)
    row += OddsCell(texts.rarityNames[rarity], std::to_string(std::lround(odds[rarity] * 100)) + "%");
  return "<tr>" + row + "</tr>";
}

std::string OddsTable(const OddsTexts& texts, int garageLevel) {
  std::string headings = "<th>" + texts.caseHeading + "</th>";
  for (auto& rarity : texts.rarityNames) headings += "<th>" + rarity + "</th>";
  std::string rows = OddsRow(texts, texts.runnerUpCase, CalculateCaseOdds("RunnerUp", garageLevel));
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity)
    rows += OddsRow(texts, texts.rarityNames[rarity], CalculateCaseOdds(rarities[rarity], garageLevel));
  return "<table><tr>" + headings + "</tr>" + rows + "</table>";
}

// ---- parts of a page

std::string Head(const std::string& title) {
  return "<meta charset=\"utf-8\"><meta name=\"viewport\" content=\"width=device-width\"><title>" + title +
      " – Vexa Road</title><style>" + style + "</style>";
}

// Replaces each "{level}" by the garage level.
std::string WithGarageLevel(std::string text, int garageLevel) {
  const std::string placeholder = "{level}";
  for (size_t position = text.find(placeholder); position != text.npos; position = text.find(placeholder))
    text.replace(position, placeholder.size(), std::to_string(garageLevel));
  return text;
}

// Returns the page's title and text. A paragraph can be the table of odds, "{odds}", or a heading, which begins with "# ".
std::string Body(const Value& page, const OddsTexts& oddsTexts, int garageLevel) {
  std::string body = "<h1>" + page["title"].AsText() + "</h1>";
  for (const Value& paragraph : page["text"].AsList()) {
    const std::string text = WithGarageLevel(paragraph.AsText(), garageLevel);
    if (text == "{odds}") body += OddsTable(oddsTexts, garageLevel);
    else if (text.starts_with("# ")) body += "<h2>" + text.substr(2) + "</h2>";
    else body += "<p>" + text + "</p>";
  }
  return body;
}

// Returns links to the other pages.
std::string Navigation(const Value& pages, const std::string& shownPage, const std::string& language, int garageLevel) {
  std::string links;
  for (auto& [name, page] : pages.AsMap()) {
    if (name == shownPage) continue;
    const std::string address = "/pages/" + language + "/" + name + "?garage=" + std::to_string(garageLevel);
    links += "<a href=\"" + address + "\">" + page["title"].AsText() + "</a> ";
  }
  return "<nav>" + links + "</nav>";
}

}  // namespace

std::string WebPage(const std::string& wantedLanguage, const std::string& wantedPage, const std::string& article, int garageLevel) {
  static LiveFile file("server/pages.json");
  const Value& content = file.Read();  // texts by language, and under "articles" the page for each article
  const std::string language = content[wantedLanguage].Has("pages") ? wantedLanguage : "en";
  const Value& texts = content[language];
  const Value& pages = texts["pages"];
  const Value& pageOfArticle = content["articles"][article];
  const std::string& name = pageOfArticle.IsText() ? pageOfArticle.AsText() : wantedPage;
  if (!pages.Has(name)) return "";

  const Value& page = pages[name];
  const std::string htmlLanguage = language == "zt" ? "zh-Hant" : language;  // "zt" is the game's code for traditional Chinese
  return "<!doctype html><html lang=\"" + htmlLanguage + "\">" + Head(page["title"].AsText()) +
      Body(page, ReadOddsTexts(texts["cases"]), garageLevel) + Navigation(pages, name, language, garageLevel) + "</html>";
}

}  // namespace server
