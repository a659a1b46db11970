#pragma once
// Helpers for tests that reload data sheets. The new rows come from worksheets: tables of an online spreadsheet, which exports them
// as JSON.
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/EconomyText.h"

using Worksheet = std::vector<std::vector<std::string>>;  // rows of cells; the first row has the labels

// New rows for Data_Cars::tyre(), which has ten rows, from tyre00 to tyre09.
inline const Worksheet twoTyres{{"id", "enum partType"}, {"a", "Tyre"}, {"b", "Tyre"}};

struct NamedCell {
  std::string name;  // such as "B12"
  std::string content;
};

// Returns cells in the format of the export, which wraps the JSON in a function call.
inline std::string ExportCells(const std::vector<NamedCell>& cells) {
  using engine::Value;
  Value::List entries;
  for (const auto& [name, content] : cells)
    entries.push_back(Value::Map{{"title", Value::Map{{"$t", name}}}, {"content", Value::Map{{"$t", content}}}});
  return "callback(" + engine::WriteJson(Value::Map{{"feed", Value::Map{{"entry", entries}}}}) + ");";
}

// Returns "A" for 0, "Z" for 25 and "AA" for 26.
inline std::string ColumnName(size_t column) {
  const std::string lastLetter(1, char('A' + column % 26));
  return column < 26 ? lastLetter : ColumnName(column / 26 - 1) + lastLetter;
}

// Returns a worksheet in the format of the export, which omits empty cells.
inline std::string ExportWorksheet(const Worksheet& rows) {
  std::vector<NamedCell> cells;
  for (size_t row = 0; row < rows.size(); ++row) {
    for (size_t column = 0; column < rows[row].size(); ++column) {
      const std::string& content = rows[row][column];
      if (!content.empty()) cells.push_back({ColumnName(column) + std::to_string(row + 1), content});
    }
  }
  return ExportCells(cells);
}

// Returns a sheet's entry in an economy text, with which a server replaces rows. key: "Data_Cars.tyre"
inline std::string EconomyEntry(const std::string& key, const std::string& exportedWorksheet) {
  return key + std::string(economyAssign) + exportedWorksheet + std::string(economySeparator);
}
