#pragma once
// Helpers for tests of economy texts (see game/data/EconomyText.h) and reloads, whose worksheets have the JSON format in which
// online spreadsheets are exported.
#include <string>
#include <string_view>
#include <vector>

// Returns the text as a JSON string.
inline std::string JsonText(std::string_view text) {
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    if (c == '\n') quoted += "\\n";
    else quoted += c;
  }
  return quoted + "\"";
}

using Worksheet = std::vector<std::vector<std::string>>;

// A cell that isn't empty.
struct NamedCell {
  std::string name;  // such as "B12"
  std::string content;
};

// Returns cells in the format of the export, which wraps the JSON in a function call.
inline std::string ExportCells(const std::vector<NamedCell>& cells) {
  std::string entries;
  for (const auto& [name, content] : cells) {
    if (!entries.empty()) entries += ",";
    entries += R"({"title":{"$t":")" + name + R"("},"content":{"$t":)" + JsonText(content) + "}}";
  }
  return R"(callback({"feed":{"entry":[)" + entries + "]}});";
}

// Returns a worksheet in the format of the export, which omits empty cells.
inline std::string ExportWorksheet(const Worksheet& rows) {
  std::vector<NamedCell> cells;
  for (size_t row = 0; row < rows.size(); ++row) {
    for (size_t column = 0; column < rows[row].size(); ++column) {
      if (rows[row][column].empty()) continue;
      std::string letters = column < 26 ? "" : std::string(1, char('A' + column / 26 - 1));  // Z is followed by AA
      letters += char('A' + column % 26);
      cells.push_back({letters + std::to_string(row + 1), rows[row][column]});
    }
  }
  return ExportCells(cells);
}
