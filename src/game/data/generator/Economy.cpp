// Writes data sheets as an economy text, with which a server changes them without a new build: see game/data/EconomyText.h.
#include "game/data/EconomyText.h"
#include "game/data/generator/Steps.h"

// Returns the text as a JSON string. Line feeds and tabs are the only control characters in cells.
static std::string JsonText(std::string_view text) {
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    if (c == '\n') quoted += "\\n";
    else if (c == '\t') quoted += "\\t";
    else quoted += c;
  }
  return quoted + "\"";
}

// Returns the name of a cell in a spreadsheet: "A1" for column 0 and row 0, "AB3" for column 27 and row 2.
static std::string CellName(size_t column, size_t row) {
  const std::string firstLetter = column < 26 ? "" : std::string(1, char('A' + column / 26 - 1));
  return firstLetter + char('A' + column % 26) + std::to_string(row + 1);
}

// Returns the sheet as JSON, in the format in which online spreadsheets are exported: with name and text of each non-empty cell.
static std::string Worksheet(const Sheet& sheet) {
  std::string entries;
  const auto add = [&](size_t column, size_t row, const std::string& text) {
    if (text.empty()) return;
    if (!entries.empty()) entries += ",\n";
    entries += R"({"title":{"$t":")" + CellName(column, row) + R"("},"content":{"$t":)" + JsonText(text) + "}}";
  };
  for (size_t column = 0; column < sheet.columns.size(); ++column) add(column, 0, sheet.columns[column].label);
  for (size_t i = 0; i < sheet.rows.size(); ++i) {
    const std::vector<std::string>& cells = sheet.rows[i].cells;
    for (size_t column = 0; column < cells.size(); ++column) add(column, i + 1, Unescape(cells[column]));
  }
  return R"({"feed":{"entry":[)" + entries + "]}}";
}

std::string EconomyText(const std::vector<Document>& documents, const std::vector<std::string>& sheetNames) {
  std::string text;
  for (const std::string& name : sheetNames) {
    const Sheet* const sheet = FindSheet(documents, name);
    if (!sheet) {
      ReportError(name + ".tsv", 1, "unknown sheet");
      continue;
    }
    if (!text.empty()) text += economySeparator;
    text += sheet->document + ".";
    text += sheet->field == levelsSheet ? levelsInEconomyKey : sheet->field;  // this sheet has another name in economy texts
    text += economyAssign;
    text += Worksheet(*sheet);
  }
  return text;
}
