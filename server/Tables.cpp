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

// Reads a column's label, "type member" or "label=member". A "+" before it only matters for the game's own classes.
Table::Label Table::ReadLabel(std::string text) {
  if (text.starts_with('+')) text.erase(0, 1);
  return {.type = text.substr(0, text.find(' ')), .member = text.substr(text.find_last_of("= +") + 1)};
}

// The first line has the columns' labels. A line "=member<tab>cell" gives the value of all rows.
Table::Table(std::string_view text) {
  for (auto& line : Split(text, '\n')) {
    if (line.empty() || line.starts_with("//")) continue;
    auto cells = Split(line, '\t');
    if (members.empty()) {
      for (auto& label : cells) members.push_back(labels.emplace_back(ReadLabel(label)).member);
    } else if (line[0] == '=') {
      const std::string member = cells.at(0).substr(1);
      constants[member] = cells.at(1);
      std::erase(members, member);
    } else {
      rows.push_back(std::move(cells));
    }
  }
}

static std::mutex mutex;  // several servers in one program share the tables
std::map<std::string, Table, std::less<>> Table::tables;

const Table& Table::Of(std::string_view sheet) {
  std::lock_guard lock(mutex);
  if (const auto loadedTable = tables.find(sheet); loadedTable != tables.end()) return loadedTable->second;
  const auto text = sheetTexts.find(sheet);
  if (text == sheetTexts.end()) throw std::logic_error("cmake/server.cmake doesn't list the sheet " + std::string(sheet));
  return tables.emplace(sheet, Table(text->second)).first->second;
}

// ---- the economy text

// Converts a cell to the format of the sheets' own files.
static std::string ConvertCell(const std::string& type, std::string cell) {
  if (type == "bool") return engine::ToLower(cell);
  if (type.ends_with("[]")) std::erase(cell, ' ');
  if (type != "enum" && type != "eNum" && type != "globalEnum") return cell;
  std::string name;  // "Time Trial": TimeTrial
  for (size_t i = 0; i < cell.size(); ++i) {
    if (cell[i] == ' ') continue;
    const bool followsSpace = i > 0 && cell[i - 1] == ' ';
    name += followsSpace ? char(std::toupper(cell[i])) : cell[i];
  }
  return name;
}

// True for types that refer to rows of another sheet.
static bool IsReference(std::string type) {
  if (type.ends_with("[]")) type.resize(type.size() - 2);
  static constexpr std::string_view valueTypes[] = {
      "id", "string", "int", "long", "float", "bool", "enum", "eNum", "globalEnum", "Vector3", "vector4", "Color", "color"};
  return !std::ranges::count(valueTypes, type);
}

void Table::ReplaceRows(std::string_view worksheet) {
  static constexpr size_t languageCount = 11;  // columns that "@languages" stands for
  size_t columns = 0;
  for (auto& label : labels) columns += label.member == "@languages" ? languageCount : 1;
  const auto texts = ReadSheetText(worksheet, columns);
  std::vector<std::vector<std::string>> newRows;
  for (size_t i = 0; i < texts.size(); ++i) {
    const Row previous(this, i < rows.size() ? &rows[i] : nullptr);
    auto& cells = newRows.emplace_back();
    size_t column = 0;
    for (auto& label : labels) {
      const bool isKept = IsReference(label.type) || label.member == "@languages";
      cells.push_back(isKept ? previous[label.member] : ConvertCell(label.type, texts[i][column]));
      column += label.member == "@languages" ? languageCount : 1;
    }
  }
  members.clear();
  constants.clear();
  for (auto& label : labels) members.push_back(label.member);
  rows = std::move(newRows);
}

void Table::ApplyEconomy(std::string_view text) {
  std::map<std::string, Table, std::less<>> newTables;
  for (auto& [key, worksheet] : ReadEconomyText(text)) {
    if (!key.starts_with("Data_")) continue;
    const std::string name = engine::ToLower(key.substr(5, key.find('.') - 5)) + "/" + std::string(SheetOfEconomyKey(key));
    const auto builtIn = sheetTexts.find(name);
    if (builtIn == sheetTexts.end()) continue;  // only the game uses this sheet
    Table table(builtIn->second);
    table.ReplaceRows(worksheet);
    newTables.emplace(name, std::move(table));
  }
  std::lock_guard lock(mutex);
  tables = std::move(newTables);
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

const std::string& Table::Row::operator[](std::string_view member) const {
  static const std::string empty;
  if (!cells) return empty;
  const auto column = size_t(std::ranges::find(table->members, member) - table->members.begin());
  if (column < cells->size()) return (*cells)[column];
  const auto constant = table->constants.find(member);
  return constant == table->constants.end() ? empty : constant->second;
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
