// Reads the labels of a sheet's columns. src/game/data/sheets/README.md describes them.
#include <algorithm>
#include <set>
#include "game/data/generator/Sheets.h"

static constexpr std::string_view allLanguages = "@languages";

static bool IsLanguage(const std::string& member) { return std::ranges::count(languages, member); }

// Returns the sheet to which the cells of a column refer, or null if the type isn't a sheet. Rows can refer only to sheets that
// come before their own in documents.txt.
static const Sheet* FindEarlierSheet(const Document& document, const Sheet& sheet, const std::string& type) {
  for (const Sheet& other : document.sheets)
    if (other.index < sheet.index && other.field == type) return &other;
  return nullptr;
}

// Reads "globalEnum carTier tier", "car[] filterWhite", "long eventValue=longEventValue", or "order", which has no type.
static Column ReadLabel(const Sheet& sheet, const Document& document, std::string label) {
  Column column;
  const bool hasPlus = label.starts_with('+');
  if (hasPlus) label.erase(0, 1);
  const size_t equals = label.find('=');
  column.label = label.substr(0, equals);
  const std::vector<std::string> words = Split(column.label, ' ');
  column.member = equals == label.npos ? words.back() : label.substr(equals + 1);

  if (words.size() > 1) {
    column.isEnum = words[0] == "enum" || words[0] == "eNum" || words[0] == "globalEnum";  // a sheet spells it eNum
    column.type = column.isEnum ? words[1] : words[0];
    column.isList = column.type.ends_with("[]");
    if (column.isList) column.type.resize(column.type.size() - 2);
    if (!column.isEnum) column.refersTo = FindEarlierSheet(document, sheet, column.type);
  }

  // DData and DCopy only declare an id and texts, so the row's own class declares all other members, even without a "+".
  const bool hasPlainBase = sheet.baseHeader == "game/data/DData" || sheet.baseHeader == "game/data/DCopy";
  column.isOwn = hasPlainBase ? column.member != "id" && !IsLanguage(column.member) : hasPlus;
  return column;
}

std::vector<Column> ReadLabels(const Sheet& sheet, const Document& document, const Line& line) {
  const std::vector<std::string> labels = Split(line.text, '\t');
  std::set<std::string> members;  // members whose columns have their own labels
  for (const std::string& label : labels) {
    if (label.empty()) ReportError(sheet.file, line.number, "an empty label");
    if (label != allLanguages) members.insert(ReadLabel(sheet, document, label).member);
  }

  std::vector<Column> columns;
  for (const std::string& label : labels) {
    if (label != allLanguages) {
      columns.push_back(ReadLabel(sheet, document, label));
      continue;
    }
    for (const std::string& language : languages) {
      if (members.contains(language)) continue;
      columns.push_back(ReadLabel(sheet, document, "string " + language));
      columns.back().isTranslation = language != "en";
    }
  }
  return columns;
}
