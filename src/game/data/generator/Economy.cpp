#include <algorithm>
#include "game/data/EconomyText.h"
#include "game/data/generator/Source.h"

static std::string JsonText(std::string_view text) {  // cells contain no other control characters
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    if (c == '\n') quoted += "\\n";
    else if (c == '\t') quoted += "\\t";
    else quoted += c;
  }
  return quoted + "\"";
}

static std::string CellName(size_t column, size_t row) {  // column and row from 0: "A1"
  const std::string letters = column < 26 ? "" : std::string(1, char('A' + column / 26 - 1));
  return letters + char('A' + column % 26) + std::to_string(row + 1);
}

// Writes a sheet in the format of the spreadsheet service: an entry for each non-empty cell.
static std::string Worksheet(const Sheet& sheet) {
  std::string entries;
  const auto add = [&](size_t column, size_t row, const std::string& text) {
    if (text.empty()) return;
    entries += (entries.empty() ? "" : ",\n") + ("{\"title\":{\"$t\":\"" + CellName(column, row)) +
        "\"},\"content\":{\"$t\":" + JsonText(text) + "}}";
  };
  for (size_t column = 0; column < sheet.columns.size(); ++column) add(column, 0, sheet.columns[column].label);
  for (size_t row = 0; row < sheet.rows.size(); ++row) {
    const SheetRow& cells = sheet.rows[row];
    if (cells.cells[0].empty()) ReportError(sheet.file, cells.line, "a row without an id would be left out of the economy text");
    for (size_t column = 0; column < cells.cells.size(); ++column) add(column, row + 1, Unescape(cells.cells[column]));
  }
  return "{\"feed\":{\"entry\":[" + entries + "]}}";
}

std::string EconomyText(const std::vector<Document>& documents, const std::vector<std::string>& names) {
  std::string text;
  for (const std::string& name : names) {
    const Sheet* const sheet = FindSheet(documents, name);
    if (!sheet) {
      ReportError(name + ".tsv", 1, "unknown sheet");
      continue;
    }
    if (!text.empty()) text += economySeparator;
    text += sheet->document + ".";
    text += sheet->field == levelsSheet ? levelsInEconomyKey : sheet->field;
    text += economyAssign;
    text += Worksheet(*sheet);
  }
  return text;
}
