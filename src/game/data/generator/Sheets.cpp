/*
 * Builds the documents, sheets, columns and rows in memory from documents.txt and the .tsv files,
 * and offers lookups in them. ReadSheets first lists all sheets, then fills each from its file:
 * the labels give the columns, lines with "=" give some columns a constant, and the remaining
 * lines become rows. Each of these steps needs what the one before it stored in the Sheet.
 * Problems in the input are counted in errorCount and reading goes on, so one run can report
 * several.
 */
#include "game/data/generator/Sheets.h"
#include <algorithm>
#include <fstream>
#include <iostream>
#include <sstream>

void ReportError(const std::filesystem::path& file, int line, const std::string& message) {
  std::cerr << file.string() << ':' << line << ": error: " << message << '\n';
  ++errorCount;
}

int Sheet::ColumnOf(std::string_view member) const {
  for (size_t i = 0; i < columns.size(); ++i)
    if (columns[i].member == member) return int(i);
  return -1;
}

// The slot is the row's position in the sheet, which generated accessors and references hold as a
// number. Returns -1 if no row has the accessor.
int Sheet::SlotOf(std::string_view accessor) const {
  for (size_t i = 0; i < rows.size(); ++i)
    if (rows[i].accessor == accessor) return int(i);
  return -1;
}

// Expects a slash in the name, as in "ui/Copy", and passes over sheets without a file. The result
// points into documents, so it is valid only while that vector stays unchanged.
const Sheet* FindSheet(const std::vector<Document>& documents, const std::string& name) {
  for (const Document& document : documents)
    for (const Sheet& sheet : document.sheets)
      if (sheet.hasFile && sheet.folder + "/" + sheet.field == name) return &sheet;
  return nullptr;
}

// ---- cells

// Returns the character for which a backslash and this letter stand; 0 if there is none.
static char EscapedCharacter(char letter) {
  switch (letter) {
    case 'n': return '\n';
    case 't': return '\t';
    case '\\': return '\\';
    default: return 0;
  }
}

std::string Unescape(std::string_view cell) {
  std::string text;
  for (size_t i = 0; i < cell.size(); ++i) {
    const bool startsEscape = cell[i] == '\\' && i + 1 < cell.size();
    const char escaped = startsEscape ? EscapedCharacter(cell[i + 1]) : 0;
    if (escaped) {
      text += escaped;
      // Skips the letter too, so that a second backslash can't start another escape: \\n becomes a
      // backslash and an n, not a backslash and a line feed.
      ++i;
    } else text += cell[i];
  }
  return text;
}

std::vector<std::string> ItemsOf(const Column& column, const std::string& cell) {
  if (column.isList) return Split(cell, ',');
  return {cell};
}

// ---- documents.txt

std::vector<Line> ReadLines(const std::filesystem::path& file) {
  // Binary mode keeps carriage returns on every platform, so that the check below can find them.
  std::ifstream in(file, std::ios::binary);
  if (!in) ReportError(file, 1, "can't be read");
  std::vector<Line> lines;
  std::string text;
  // Comment lines are dropped but still counted, so that the numbers match the file.
  for (int number = 1; std::getline(in, text); ++number) {
    if (text.ends_with('\r')) ReportError(file, number, "the line ends in a carriage return");
    if (!text.starts_with("//")) lines.push_back({number, text});
  }
  return lines;
}

// Reads "Data_Cars Vehicles, 30/08/2019 12:56:12 AM": name, title, and time of the import.
static Document ReadDocumentLine(const std::string& name, std::istream& rest) {
  Document document;
  document.name = name;
  document.folder = name.substr(std::string_view("Data_").size());
  std::ranges::transform(document.folder, document.folder.begin(), ::tolower);
  std::getline(rest >> std::ws, document.title);
  // Only the last ", " separates the time, so a title may contain others. Without one, the time
  // stays empty.
  if (const size_t comma = document.title.rfind(", "); comma != document.title.npos) {
    document.time = document.title.substr(comma + 2);
    document.title.resize(comma);
  }
  return document;
}

// Reads "  Copy game/data/DCopy UICopy": sheet, header of the class of its rows, and perhaps a namespace for the accessors. Returns
// false if there is no header.
static bool ReadSheetLine(Sheet& sheet, std::istream& rest, const Document& document, const std::filesystem::path& folder) {
  if (!(rest >> sheet.baseHeader)) return false;
  rest >> sheet.accessorNamespace;
  // The caller adds the sheet only after this, so the first sheet of a document gets 0. ReadLabels
  // compares these indices to find earlier sheets.
  sheet.index = int(document.sheets.size());
  sheet.document = document.name;
  sheet.folder = document.folder;
  sheet.file = folder / sheet.folder / (sheet.field + ".tsv");
  sheet.hasFile = std::filesystem::exists(sheet.file);
  return true;
}

static std::vector<Document> ReadDocuments(const std::filesystem::path& folder) {
  std::vector<Document> documents;
  for (const Line& line : ReadLines(folder / "documents.txt")) {
    std::istringstream words(line.text);
    std::string name;
    if (!(words >> name)) continue;
    if (name.starts_with("Data_")) {
      documents.push_back(ReadDocumentLine(name, words));
      continue;
    }
    Sheet sheet;
    sheet.field = name;
    if (!documents.empty() && ReadSheetLine(sheet, words, documents.back(), folder)) documents.back().sheets.push_back(sheet);
    else ReportError(folder / "documents.txt", line.number, "expected a sheet and the class of its rows");
  }
  return documents;
}

// ---- sheets

// Reads "=member<tab>cell", which defines the cell of all rows.
static void ReadConstant(Sheet& sheet, const Line& line) {
  const size_t tab = line.text.find('\t');
  const int column = tab == line.text.npos ? -1 : sheet.ColumnOf(line.text.substr(1, tab - 1));
  // Covers -1, for a missing tab or an unknown member, as well as 0. "=tier<tab>3" yields the
  // member "tier" and the cell "3".
  const bool isIdOrUnknown = column < 1;  // the ids, in the first column, can't be the same in all rows
  if (isIdOrUnknown) return ReportError(sheet.file, line.number, "expected \"=member<tab>cell\", for any column but the first");
  sheet.columns[column].constant = line.text.substr(tab + 1);
  sheet.columns[column].constantLine = line.number;
}

// columnsWithCells: indices of the columns that have a cell in each line
static void ReadRow(Sheet& sheet, const Line& line, const std::vector<int>& columnsWithCells) {
  std::vector<std::string> cells = Split(line.text, '\t');
  if (cells.size() != columnsWithCells.size()) {
    const std::string expectation = std::to_string(columnsWithCells.size()) + " cells";
    ReportError(sheet.file, line.number, std::to_string(cells.size()) + " instead of " + expectation);
    cells.resize(columnsWithCells.size());
  }
  SheetRow row{.line = line.number, .accessor = UniqueAccessor(sheet, line.number, cells[0]), .cells = {}};
  // Gives the row a cell for every column, so that cells and columns share their indices. With the
  // columns id, tier (constant 3) and price, columnsWithCells is {0, 2}, and "wing<tab>50" becomes
  // "wing", "3", "50".
  for (const Column& column : sheet.columns) row.cells.push_back(column.constant.value_or(""));
  for (size_t i = 0; i < cells.size(); ++i) row.cells[columnsWithCells[i]] = cells[i];
  sheet.rows.push_back(row);
}

static void ReadSheet(Sheet& sheet, const Document& document) {
  if (!sheet.hasFile) return;
  const std::vector<Line> lines = ReadLines(sheet.file);
  if (lines.empty()) return ReportError(sheet.file, 1, "the first line must have the column labels");
  sheet.columns = ReadLabels(sheet, document, lines[0]);

  size_t lineIndex = 1;
  for (; lineIndex < lines.size() && lines[lineIndex].text.starts_with('='); ++lineIndex) ReadConstant(sheet, lines[lineIndex]);

  // Must follow the constants, since they decide which columns have no cell in the rows.
  std::vector<int> columnsWithCells;
  for (int i = 0; i < int(sheet.columns.size()); ++i)
    if (!sheet.columns[i].constant && !sheet.columns[i].isTranslation) columnsWithCells.push_back(i);
  for (; lineIndex < lines.size(); ++lineIndex) ReadRow(sheet, lines[lineIndex], columnsWithCells);
}

std::vector<Document> ReadSheets(const std::filesystem::path& folder) {
  // All sheets must be listed before any is read: refersTo points into a document's sheets, and
  // adding one later could move them.
  std::vector<Document> documents = ReadDocuments(folder);
  for (Document& document : documents)
    for (Sheet& sheet : document.sheets) ReadSheet(sheet, document);
  return documents;
}
