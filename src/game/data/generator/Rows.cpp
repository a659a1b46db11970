#include <algorithm>
#include <iomanip>
#include <iostream>
#include "game/data/generator/Source.h"

// Columns that are the same in all rows are omitted from the rows, so the cells don't line up with the labels.
void ShowRow(const std::vector<Document>& documents, const std::string& name, const std::string& id) {
  const Sheet* const sheet = FindSheet(documents, name);
  if (!sheet) return ReportError(name + ".tsv", 1, "unknown sheet");
  const auto row =
      std::find_if(sheet->rows.begin(), sheet->rows.end(), [&](const SheetRow& other) { return other.cells[0] == id; });
  if (row == sheet->rows.end()) return ReportError(sheet->file, 1, "no row \"" + id + "\"");
  std::cout << sheet->file.string() << ":" << row->line << "\n";
  int number = 0;
  for (size_t i = 0; i < sheet->columns.size(); ++i) {
    const Column& column = sheet->columns[i];
    if (column.isTranslation) continue;
    if (!column.constant) ++number;
    const std::string label = column.constant ? "=" : std::to_string(number);
    std::cout << std::setw(4) << label << "  " << column.member << "  " << row->cells[i] << "\n";
  }
}
