// Writes data sheets as an economy text, with which a server changes them without a new build: see game/data/EconomyText.h.
#include <algorithm>
#include "game/data/EconomyText.h"
#include "game/data/generator/Source.h"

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

// Returns the name of a cell in a spreadsheet: "A1" for column 0 and row 0.
static std::string CellName(size_t column, size_t row) {
  const std::string letters = column < 26 ? "" : std::string(1, char('A' + column / 26 - 1));
  return letters + char('A' + column % 26) + std::to_string(row + 1);
}

static std::string CellEntry(const std::string& name, const std::string& text) {
  return R"({"title":{"$t":")" + name + R"("},"content":{"$t":)" + JsonText(text) + "}}";
}

// Returns the sheet as JSON, in the format in which online spreadsheets are exported: with name and text of each non-empty cell.
static std::string Worksheet(const Sheet& sheet) {
  std::string entries;
  const auto add = [&](size_t column, size_t row, const std::string& text) {
    if (text.empty()) return;
    if (!entries.empty()) entries += ",\n";
    entries += CellEntry(CellName(column, row), text);
  };
  for (size_t column = 0; column < sheet.columns.size(); ++column) add(column, 0, sheet.columns[column].label);
  for (size_t i = 0; i < sheet.rows.size(); ++i) {
    const SheetRow& row = sheet.rows[i];
    if (row.cells[0].empty()) ReportError(sheet.file, row.line, "a row without an id would be left out of the economy text");
    for (size_t column = 0; column < row.cells.size(); ++column) add(column, i + 1, Unescape(row.cells[column]));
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
    text += sheet->field == levelsSheet ? levelsInEconomyKey : sheet->field;  // this sheet has another name in economy texts
    text += economyAssign;
    text += Worksheet(*sheet);
  }
  return text;
}
