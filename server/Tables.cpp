#include "server/Tables.h"
#include <algorithm>
#include <charconv>
#include <mutex>
#include <stdexcept>
#include "engine/core/Split.h"
#include "engine/core/Text.h"
#include "game/data/EconomyText.h"
#include "game/data/SheetText.h"

namespace server {

using engine::Split;

// ---- reading a sheet; src/game/data/sheets/README.md describes the format

// Reads a column's label: "int levelUnlocked", or "long eventValue=longEventValue" if the column eventValue is the member
// longEventValue. A "+" before it only matters for the game's own classes.
Table::Label Table::ReadLabel(std::string text) {
  if (text.starts_with('+')) text.erase(0, 1);
  return {.type = text.substr(0, text.find(' ')), .member = text.substr(text.find_last_of("= ") + 1)};
}

// Reads a sheet such as this one, with tabs between the cells:
//   id id    string caseType    int timeToOpen    the columns' labels
//   =caseType    Slot                             value of this column in all rows, which then leave it out
//   Rare    6                                     a row
Table::Table(std::string_view sheet, std::string_view text) : sheet(sheet) {
  for (auto& line : Split(text, '\n')) {
    if (line.empty() || line.starts_with("//")) continue;
    auto cells = Split(line, '\t');
    if (labels.empty()) {
      for (auto& label : cells) {
        labels.push_back(ReadLabel(label));
        members.push_back(labels.back().member);
      }
    } else if (line[0] == '=') {
      std::string member = cells.at(0).substr(1);
      if (member == "en") member = "@languages";  // this column holds the English texts
      constants[member] = cells.at(1);
      std::erase(members, member);
    } else {
      rows.push_back(std::move(cells));
    }
  }
}

// ---- the tables in use. Several servers in one program share them.

static std::mutex mutex;            // guards the tables and this text
static std::string appliedEconomy;  // "": built-in values

// Earlier tables stay in memory, since calls on other threads may still use their rows.
std::deque<Table::Tables>& Table::AllVersions() {
  static std::deque<Tables> versions(1);
  return versions;
}

const Table& Table::Of(std::string_view sheet) {
  std::lock_guard lock(mutex);
  Tables& currentTables = AllVersions().back();
  const auto loadedTable = currentTables.find(sheet);
  if (loadedTable != currentTables.end()) return loadedTable->second;
  const auto text = sheetTexts.find(sheet);
  if (text == sheetTexts.end()) throw std::logic_error("cmake/server.cmake doesn't list the sheet " + std::string(sheet));
  return currentTables.emplace(sheet, Table(sheet, text->second)).first->second;
}

// ---- the economy text

// The sheets have three words for enumerations.
static bool IsEnumeration(std::string_view type) { return type == "enum" || type == "eNum" || type == "globalEnum"; }

// Returns whether cells of this type name rows of another sheet. Such a type is the name of that sheet. All other types are listed
// here.
static bool IsReference(std::string_view type) {
  constexpr std::string_view list = "[]";
  if (type.ends_with(list)) type.remove_suffix(list.size());
  static constexpr std::string_view valueTypes[] = {
      "id", "string", "int", "long", "float", "bool", "Vector3", "vector4", "Color", "color"};
  return !IsEnumeration(type) && !std::ranges::count(valueTypes, type);
}

// "Time trial" gives "TimeTrial".
static std::string JoinWords(const std::string& text) {
  const auto words = Split(text, ' ');
  std::string name = words.front();
  for (size_t i = 1; i < words.size(); ++i) name += engine::UpperFirst(words[i]);
  return name;
}

// Converts a cell to the format of the sheets' own files.
static std::string ConvertCell(const std::string& type, std::string cell) {
  if (type == "bool") return engine::ToLower(cell);
  if (IsEnumeration(type)) return JoinWords(cell);
  if (type.ends_with("[]")) std::erase(cell, ' ');
  // The files have a backslash and an "n" instead of each line feed.
  for (size_t i = cell.find('\n'); i != cell.npos; i = cell.find('\n', i)) cell.replace(i, 1, "\\n");
  return cell;
}

// A worksheet is a sheet in an economy text. Returns how many of its columns stand for this column of the sheet: one, or one for
// each language.
static size_t ColumnsInWorksheet(std::string_view member) {
  constexpr size_t languageCount = 11;
  return member == "@languages" ? languageCount : 1;
}

// The worksheet has all columns of the sheet, and its rows in the same order. References and texts keep their built-in values,
// which are copied from the row that is replaced.
void Table::ReplaceRows(std::string_view worksheet) {
  size_t columns = 0;
  for (auto& label : labels) columns += ColumnsInWorksheet(label.member);
  const auto texts = ReadSheetText(worksheet, columns);
  std::vector<std::vector<std::string>> newRows;
  for (size_t i = 0; i < texts.size(); ++i) {
    const Row previous(this, i < rows.size() ? &rows[i] : nullptr);
    auto& cells = newRows.emplace_back();
    size_t column = 0;
    for (auto& label : labels) {
      const bool isKept = IsReference(label.type) || label.member == "@languages";
      cells.push_back(isKept ? previous[label.member] : ConvertCell(label.type, texts[i][column]));
      column += ColumnsInWorksheet(label.member);
    }
  }
  members.clear();
  constants.clear();
  for (auto& label : labels) members.push_back(label.member);
  rows = std::move(newRows);
}

// Returns the path of the sheet to which a key of the economy text belongs: "Data_Common.Settings" gives "common/Settings". Returns
// "" for other keys.
static std::string SheetOf(std::string_view key) {
  constexpr std::string_view prefix = "Data_";
  if (!key.starts_with(prefix)) return "";
  const std::string_view document = key.substr(prefix.size(), key.find('.') - prefix.size());
  return engine::ToLower(document) + "/" + std::string(SheetOfEconomyKey(key));
}

void Table::ApplyEconomy(std::string_view text) {
  std::lock_guard lock(mutex);
  if (text == appliedEconomy) return;
  Tables newTables;
  for (auto& [key, worksheet] : ReadEconomyText(text)) {
    const auto builtIn = sheetTexts.find(SheetOf(key));
    if (builtIn == sheetTexts.end()) continue;  // only the game uses this sheet
    Table table(builtIn->first, builtIn->second);
    table.ReplaceRows(worksheet);
    newTables.emplace(builtIn->first, std::move(table));
  }
  AllVersions().push_back(std::move(newTables));
  appliedEconomy = text;
}

// ---- looking up

Table::Row Table::Find(std::string_view id) const {
  const auto found = std::ranges::find_if(rows, [&](auto& cells) { return cells[0] == id; });
  return {this, found == rows.end() ? nullptr : &*found};
}

std::vector<Table::Row> Table::Rows() const {
  std::vector<Row> allRows;
  for (auto& cells : rows) allRows.push_back({this, &cells});
  return allRows;
}

double Table::Highest(std::string_view member) const {
  double highest = 0;
  for (const Row& row : Rows()) highest = std::max(highest, row.Number(member));
  return highest;
}

const std::string& Table::Row::operator[](std::string_view member) const {
  static const std::string empty;
  const auto constant = table->constants.find(member);
  if (constant != table->constants.end()) return cells ? constant->second : empty;
  const auto column = size_t(std::ranges::find(table->members, member) - table->members.begin());
  if (column == table->members.size())
    throw std::logic_error("the sheet " + table->sheet + " has no column " + std::string(member));
  return cells ? cells->at(column) : empty;
}

double Table::Row::Number(std::string_view member) const {
  const std::string& cell = (*this)[member];
  double number = 0;
  std::from_chars(cell.data(), cell.data() + cell.size(), number);
  return number;
}

std::vector<std::string> Table::Row::List(std::string_view member) const {
  const std::string& cell = (*this)[member];
  return cell.empty() ? std::vector<std::string>() : Split(cell, ',');
}

}  // namespace server
