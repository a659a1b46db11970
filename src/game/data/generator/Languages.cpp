// Loads the translations, and checks each against the English text from which it was made. A file of translations, such as
// languages/de/ui.Copy.tsv, belongs to one sheet. Each of its lines has an accessor, the English text, and the translation.
#include <algorithm>
#include <fstream>
#include <iostream>
#include <set>
#include "game/data/generator/Steps.h"

namespace {

std::string NameOf(const Sheet& sheet) { return sheet.folder + "." + sheet.field; }  // "ui.Copy"

std::filesystem::path TranslationsOf(const Sheet& sheet, const std::string& language, const std::filesystem::path& folder) {
  return folder / "languages" / language / (NameOf(sheet) + ".tsv");
}

// ---- comparison of two texts

// Returns the parts of a text between two characters, including these: "<b>", "{0}".
std::vector<std::string> ExtractDelimited(const std::string& text, char open, char close) {
  std::vector<std::string> parts;
  size_t from = text.find(open);
  while (from != text.npos) {
    const size_t to = text.find(close, from);
    if (to == text.npos) break;
    parts.push_back(text.substr(from, to + 1 - from));
    from = text.find(open, to);
  }
  return parts;
}

// Returns the numbered placeholders of a text, such as "{0}".
std::set<std::string> Placeholders(const std::string& text) {
  const std::vector<std::string> marks = ExtractDelimited(text, '{', '}');
  std::set<std::string> numbered(marks.begin(), marks.end());
  std::erase_if(numbered, [](auto& mark) { return mark.find_first_not_of("{}0123456789") != mark.npos; });
  return numbered;
}

// Returns the tags of a text in a comparable order, since languages may order them differently. Links come first and keep their
// order, by which the game identifies them.
std::vector<std::string> SortedTags(const std::string& text) {
  std::vector<std::string> tags = ExtractDelimited(text, '<', '>');
  const auto otherTags = std::ranges::stable_partition(tags, [](auto& tag) { return tag.starts_with("<link"); });
  std::ranges::sort(otherTags);
  return tags;
}

// Describes how a translation differs from its English text where it must not; "" if it is correct.
std::string Difference(const std::string& english, const std::string& translation, bool isList) {
  if (Placeholders(english) != Placeholders(translation)) return "other placeholders";
  if (std::ranges::count(english, '|') != std::ranges::count(translation, '|')) return "another number of \"|\" parts";
  if (SortedTags(english) != SortedTags(translation)) return "other tags";
  if (isList && Split(english, ',').size() != Split(translation, ',').size()) return "another number of items";
  return "";
}

// ---- translations of a sheet

// Returns the accessors of texts that are lists. The game accesses the items of these lists by index. lists.txt has lines such as
// "ui.Copy General_Rarity".
std::set<std::string> ListsOf(const Sheet& sheet, const std::filesystem::path& folder) {
  std::set<std::string> accessors;
  for (auto& line : ReadLines(folder / "languages" / "lists.txt")) {
    const std::vector<std::string> words = Split(line.text, ' ');
    if (words[0] == NameOf(sheet)) accessors.insert(words.back());
  }
  return accessors;
}

// Fills a column with the translations in a file.
void ReadTranslations(Sheet& sheet, size_t column, const std::filesystem::path& file, const std::set<std::string>& lists) {
  const int english = sheet.ColumnOf("en");
  std::string outdated;
  for (auto& [number, text] : ReadLines(file)) {
    const std::vector<std::string> cells = Split(text, '\t');
    if (cells.size() != 3) {
      ReportError(file, number, "expected accessor, English text and translation");
      continue;
    }
    const std::string& accessor = cells[0];
    const std::string& original = cells[1];
    const std::string& translation = cells[2];
    const int slot = sheet.SlotOf(accessor);
    if (slot < 0) {
      ReportError(file, number, "the sheet has no row " + accessor);
      continue;
    }
    const std::string difference = Difference(original, translation, lists.contains(accessor));
    if (!difference.empty()) ReportError(file, number, difference + " than the English text");

    SheetRow& row = sheet.rows[slot];
    if (row.cells[english] == original) row.cells[column] = translation;
    else outdated += " " + accessor;
  }
  if (!outdated.empty())
    std::cerr << file.string() << ": note: the English text has changed, so these translations are not used:" << outdated << "\n";
}

void TranslateSheet(Sheet& sheet, const std::filesystem::path& folder) {
  const int english = sheet.ColumnOf("en");
  for (size_t column = 0; column < sheet.columns.size(); ++column) {
    if (!sheet.columns[column].isTranslation) continue;
    for (auto& row : sheet.rows) row.cells[column] = row.cells[english];  // texts without a translation stay English
    const std::filesystem::path file = TranslationsOf(sheet, /*language=*/sheet.columns[column].member, folder);
    if (exists(file)) ReadTranslations(sheet, column, file, ListsOf(sheet, folder));
  }
}

}  // namespace

void Translate(std::vector<Document>& documents, const std::filesystem::path& folder) {
  for (auto& document : documents)
    for (auto& sheet : document.sheets) TranslateSheet(sheet, folder);
}

void KeepTranslations(const std::vector<Document>& documents, const std::filesystem::path& folder, const std::string& sheetName,
    const std::string& accessor) {
  const Sheet* const sheet = FindSheet(documents, sheetName);
  const int slot = sheet ? sheet->SlotOf(accessor) : -1;
  const int englishColumn = sheet ? sheet->ColumnOf("en") : -1;
  if (slot < 0 || englishColumn < 0) return ReportError(sheetName + ".tsv", 1, "has no text " + accessor);

  const std::string& english = sheet->rows[slot].cells[englishColumn];
  for (const std::string& language : languages) {
    const std::filesystem::path file = TranslationsOf(*sheet, language, folder);
    std::ifstream in(file, std::ios::binary);
    if (!in) continue;
    // Replaces the English text in the row's line, and keeps the translation.
    std::string content;
    std::string line;
    while (std::getline(in, line)) {
      if (line.starts_with(accessor + "\t")) line = accessor + "\t" + english + line.substr(line.rfind('\t'));
      content += line + "\n";
    }
    std::ofstream(file, std::ios::binary) << content;
  }
}
