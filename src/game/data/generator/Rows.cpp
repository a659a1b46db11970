#include <algorithm>
#include <iomanip>
#include <iostream>
#include "game/data/generator/Source.h"

// For the option --row: prints the file and line of a row, and each column with the number of its cell. "=" marks columns that are
// the same in all rows, and so have no cell.
void ShowRow(const std::vector<Document>& documents, const std::string& name, const std::string& id) {
  const Sheet* const sheet = FindSheet(documents, name);
  if (!sheet) return ReportError(name + ".tsv", 1, "unknown sheet");
  const auto row =
      std::find_if(sheet->rows.begin(), sheet->rows.end(), [&](const SheetRow& other) { return other.cells[0] == id; });
  if (row == sheet->rows.end()) return ReportError(sheet->file, 1, "no row \"" + id + "\"");
  std::cout << sheet->file.string() << ":" << row->line << "\n";
  int cellNumber = 0;
  for (size_t i = 0; i < sheet->columns.size(); ++i) {
    const Column& column = sheet->columns[i];
    if (column.isTranslation) continue;
    if (!column.constant) ++cellNumber;
    const std::string label = column.constant ? "=" : std::to_string(cellNumber);
    std::cout << std::setw(4) << label << "  " << column.member << "  " << row->cells[i] << "\n";
  }
}
