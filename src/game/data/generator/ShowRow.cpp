#include <algorithm>
#include <iomanip>
#include <iostream>
#include "game/data/generator/Steps.h"

// Prints the file and line of the row, and each column with the number of its cell. "=" marks columns that are the same in all
// rows, and so have no cell.
void ShowRow(const std::vector<Document>& documents, const std::string& sheetName, const std::string& id) {
  const Sheet* const sheet = FindSheet(documents, sheetName);
  if (!sheet) return ReportError(sheetName + ".tsv", 1, "unknown sheet");
  const auto row = std::ranges::find_if(sheet->rows, [&](const SheetRow& other) { return other.cells[0] == id; });
  if (row == sheet->rows.end()) return ReportError(sheet->file, 1, "no row \"" + id + "\"");

  std::cout << sheet->file.string() << ":" << row->line << "\n";
  int cellNumber = 0;
  for (size_t i = 0; i < sheet->columns.size(); ++i) {
    const Column& column = sheet->columns[i];
    if (column.isTranslation) continue;
    const std::string number = column.constant ? "=" : std::to_string(++cellNumber);
    std::cout << std::setw(4) << number << "  " << column.member << "  " << row->cells[i] << "\n";
  }
}
