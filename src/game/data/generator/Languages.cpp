// Loads the translations, and checks each against the English text from which it was made.
#include <algorithm>
#include <fstream>
#include <iostream>
#include <set>
#include "game/data/generator/Source.h"

namespace {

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
  std::vector<std::string> marks = ExtractDelimited(text, '{', '}');
  std::set<std::string> numbered(marks.begin(), marks.end());
  std::erase_if(numbered, [](auto& mark) { return mark.find_first_not_of("{}0123456789") != mark.npos; });
  return numbered;
}

// Describes how a translation differs from its English text where it must not; "" if it is correct.
std::string Difference(const std::string& english, const std::string& text, bool isList) {
  std::vector<std::string> englishTags = ExtractDelimited(english, '<', '>'), translatedTags = ExtractDelimited(text, '<', '>');
  // Sorts the tags, since their order may differ between languages. Links stay in their order, by which the game identifies them.
  auto linksFirst = [](auto& a, auto& b) {
    bool aIsLink = a.starts_with("<link"), bIsLink = b.starts_with("<link");
    if (aIsLink != bIsLink) return aIsLink;
    return !aIsLink && a < b;
  };
  std::stable_sort(englishTags.begin(), englishTags.end(), linksFirst);
  std::stable_sort(translatedTags.begin(), translatedTags.end(), linksFirst);
  if (Placeholders(english) != Placeholders(text)) return "other placeholders";
  if (std::count(english.begin(), english.end(), '|') != std::count(text.begin(), text.end(), '|'))
    return "another number of \"|\" parts";
  if (englishTags != translatedTags) return "other tags";
  if (isList && Split(english, ',').size() != Split(text, ',').size()) return "another number of items";
  return "";
}

// True if the game accesses the text's items by index. The file has lines such as "ui.Copy General_Rarity".
bool IsList(const std::filesystem::path& folder, const std::string& sheetName, const std::string& accessor) {
  static const std::vector<Line> lists = ReadLines(folder / "languages" / "lists.txt");  // read once: there is only one folder
  return std::any_of(lists.begin(), lists.end(), [&](auto& line) { return line.text == sheetName + " " + accessor; });
}

// Fills a column with the translations in a file. Each line has an accessor, the English text, and its translation.
void ReadTranslations(Sheet& sheet, size_t column, const std::filesystem::path& folder, const std::filesystem::path& file) {
  const int english = sheet.ColumnOf("en");
  std::string outdated;
  for (auto& [number, text] : ReadLines(file)) {
    const std::vector<std::string> cells = Split(text, '\t');
    if (cells.size() != 3) {
      ReportError(file, number, "expected accessor, English text and translation");
      continue;
    }
    const std::string &accessor = cells[0], &original = cells[1], &translation = cells[2];
    const int slot = sheet.SlotOf(accessor);
    if (slot < 0) {
      ReportError(file, number, "the sheet has no row " + accessor);
      continue;
    }
    const std::string difference = Difference(original, translation, IsList(folder, sheet.folder + "." + sheet.field, accessor));
    if (!difference.empty()) ReportError(file, number, difference + " than the English text");
    SheetRow& row = sheet.rows[slot];
    if (row.cells[english] == original) row.cells[column] = translation;
    else outdated += " " + accessor;
  }
  if (!outdated.empty())
    std::cerr << file.string() << ": note: the English text has changed, so these translations are not used:" << outdated << "\n";
}

}  // namespace

void Translate(Sheet& sheet, const std::filesystem::path& folder) {
  const int english = sheet.ColumnOf("en");
  for (size_t column = 0; column < sheet.columns.size(); ++column) {
    if (!sheet.columns[column].isTranslation) continue;
    for (auto& row : sheet.rows) row.cells[column] = row.cells[english];  // texts without a translation stay English
    const std::string fileName = sheet.folder + "." + sheet.field + ".tsv";
    const std::filesystem::path file = folder / "languages" / sheet.columns[column].member / fileName;
    if (std::filesystem::exists(file)) ReadTranslations(sheet, column, folder, file);
  }
}

void KeepTranslations(const std::vector<Document>& documents, const std::filesystem::path& folder, const std::string& name,
    const std::string& accessor) {
  const Sheet* const sheet = FindSheet(documents, name);
  const int slot = sheet ? sheet->SlotOf(accessor) : -1;
  if (slot < 0 || sheet->ColumnOf("en") < 0) return ReportError(name + ".tsv", 1, "has no text " + accessor);
  const std::string& english = sheet->rows[slot].cells[sheet->ColumnOf("en")];
  for (const std::string& language : languages) {
    const std::filesystem::path file = folder / "languages" / language / (sheet->folder + "." + sheet->field + ".tsv");
    std::ifstream in(file, std::ios::binary);
    if (!in) continue;
    // Replaces the English text in the row's line, and keeps the translation.
    std::string content, line;
    while (std::getline(in, line)) {
      if (line.starts_with(accessor + "\t")) line = accessor + "\t" + english + line.substr(line.rfind('\t'));
      content += line + "\n";
    }
    std::ofstream(file, std::ios::binary) << content;
  }
}
