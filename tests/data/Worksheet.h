#pragma once
#include <string>
#include <string_view>
#include <vector>

// Returns the text as a JSON string.
inline std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    if (c == '\n') quoted += "\\n";
    else quoted += c;
  }
  return quoted + "\"";
}

using Worksheet = std::vector<std::vector<std::string>>;

// Returns the worksheet as the spreadsheet service sends it; an empty cell has no entry.
inline std::string Feed(const Worksheet& rows) {
  std::string entries;
  for (size_t row = 0; row < rows.size(); ++row) {
    for (size_t column = 0; column < rows[row].size(); ++column) {
      if (rows[row][column].empty()) continue;
      std::string letters = column < 26 ? "" : std::string(1, char('A' + column / 26 - 1));
      entries += (entries.empty() ? "" : ",") + ("{\"title\":{\"$t\":\"" + letters) + char('A' + column % 26) +
          std::to_string(row + 1) + "\"},\"content\":{\"$t\":" + Quoted(rows[row][column]) + "}}";
    }
  }
  return "callback({\"feed\":{\"entry\":[" + entries + "]}});";
}
