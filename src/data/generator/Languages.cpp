// The texts of the other languages, each checked against the English text that it was made from.
#include <algorithm>
#include <iostream>
#include <regex>
#include "data/generator/Source.h"

namespace {

std::vector<std::string> AllOf(const std::string& text, const char* pattern) {
  // Keeps each compiled pattern for later calls. The key is the pointer, not the characters, so
  // pass string literals: a buffer filled with another pattern would get the old regex back.
  static std::map<const char*, std::regex> made;
  const std::regex& wanted = made.try_emplace(pattern, pattern).first->second;
  std::vector<std::string> found;
  for (std::sregex_iterator i(text.begin(), text.end(), wanted), end; i != end; ++i) found.push_back(i->str());
  return found;
}

std::vector<std::string> Sorted(std::vector<std::string> list) { return std::sort(list.begin(), list.end()), list; }

// What a translation must have in common with its English; "" when it has.
std::string Difference(const std::string& english, const std::string& text, bool isList) {
  // Compares which placeholders occur, not how often or where: "{1} {0} {0}" goes with "{0} {1}".
  auto placeholders = [](const std::string& t) { auto all = Sorted(AllOf(t, R"(\{\d+\})")); return all.erase(std::unique(all.begin(), all.end()), all.end()), all; };
  if (placeholders(english) != placeholders(text)) return "other placeholders";
  if (std::count(english.begin(), english.end(), '|') != std::count(text.begin(), text.end(), '|')) return "another number of \"|\" parts";
  // Sorted but not thinned out: tags may change places, yet each must occur as often as in the
  // English.
  if (Sorted(AllOf(english, "<[^>]*>")) != Sorted(AllOf(text, "<[^>]*>"))) return "other tags";
  if (AllOf(english, "<link[^>]*>") != AllOf(text, "<link[^>]*>")) return "links in another order";
  if (isList && Split(english, ',').size() != Split(text, ',').size()) return "another number of items";
  return "";
}

// "ui.Copy General_Rarity": texts whose items the game takes by their place.
bool IsList(const std::filesystem::path& folder, const std::string& sheet, const std::string& accessor) {
  // Read once, at the first call; the folder of later calls has no effect.
  static const std::vector<Line> lists = ReadLines(folder / "languages" / "lists.txt");
  return std::any_of(lists.begin(), lists.end(), [&](auto& line) { return line.text == sheet + " " + accessor; });
}

}  // namespace

void Translate(Sheet& sheet, const std::filesystem::path& folder) {
  int english = sheet.ColumnOf("en");
  for (size_t column = 0; column < sheet.columns.size(); ++column) {
    if (!sheet.columns[column].isTranslation) continue;
    // Every row starts with the English text, so a missing file, a missing line or an outdated
    // translation still leaves something to show.
    for (auto& row : sheet.rows) row.cells[column] = row.cells[english];

    std::string name = sheet.folder + "." + sheet.field;
    std::filesystem::path file = folder / "languages" / sheet.columns[column].member / (name + ".tsv");
    if (!std::filesystem::exists(file)) continue;
    int old = 0;
    for (auto& [number, text] : ReadLines(file)) {
      std::vector<std::string> cells = Split(text, '\t');          // accessor, English, translation
      int slot = sheet.SlotOf(cells[0]);
      if (cells.size() != 3 || slot < 0) {
        Complain(file, number, cells.size() != 3 ? "not accessor, English text and translation" : "the sheet has no row " + cells[0]);
        continue;
      }
      // Checked against the English that the line itself quotes, not the row's present one, so a
      // fault is found in outdated lines too.
      std::string fault = Difference(cells[1], cells[2], IsList(folder, name, cells[0]));
      if (!fault.empty()) Complain(file, number, fault + " than the English text");
      auto& row = sheet.rows[slot];
      // A translation counts only while its English is unchanged. If the row now says "Go" and the
      // line was made from "Start", the column keeps "Go" and old goes up by one.
      if (row.cells[english] == cells[1]) row.cells[column] = cells[2];
      else ++old;
    }
    // Only a note, not a complaint: outdated translations don't keep the sheets from being made.
    if (old) std::cerr << file.string() << ": note: " << old << " texts were made from another English text, which is shown instead\n";
  }
}
