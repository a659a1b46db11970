#pragma once
// The data sheets, as the generator reads them from src/game/data/sheets. Document and Sheet describe files here; the game has its
// own classes of these names.
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Split.h"

using engine::Split;

// ---- errors

// Reports an error in a file, in the format of compilers. The program continues in order to find further errors, and fails at its
// end.
void ReportError(const std::filesystem::path& file, int line, const std::string& message);
inline int errorCount = 0;  // errors reported so far

// ---- documents and their sheets

struct Sheet;

struct Column {
  std::string label;   // as in the first line of the file: "enum partType", "car[] filterWhite"
  std::string type;    // "partType", "car"; "" if the label has no type, since the base class declares the member
  std::string member;  // "partType", "filterWhite"
  bool isEnum = false;
  bool isList = false;
  bool isOwn = false;                   // declared by the row's own class, not by its base
  bool isTranslation = false;           // filled from the files in src/game/data/sheets/languages
  const Sheet* refersTo = nullptr;      // set if the cells name rows of another sheet
  std::optional<std::string> constant;  // set if all rows have the same cell
  int constantLine = 0;                 // number of the line that defines it

  std::string EnumName() const { return "e" + std::string(1, char(std::toupper(type[0]))) + type.substr(1); }  // "ePartType"
};

struct SheetRow {
  int line;                        // its number in the file
  std::string accessor;            // name of the function that returns the row: see Accessors.cpp
  std::vector<std::string> cells;  // one for each column; the first is the id
};

struct Sheet {
  std::string document;           // "Data_Cars"
  std::string folder;             // "cars"
  std::string field;              // "wing"
  std::string baseHeader;         // header of the rows' base class, without ".h": "game/data/cars/DPart"
  std::string accessorNamespace;  // such as "UICopy"; "": the accessors are members of the sheet's class
  int index = 0;                  // position in the document
  std::filesystem::path file;
  bool hasFile = false;  // false: the sheet has no columns and rows yet
  std::vector<Column> columns;
  std::vector<SheetRow> rows;

  std::string RowClass() const { return char(std::toupper(field[0])) + field.substr(1); }
  std::string BaseClass() const { return baseHeader.substr(baseHeader.rfind('/') + 1); }
  int ColumnOf(std::string_view member) const;  // index of a column; -1: none
  int SlotOf(std::string_view accessor) const;  // index of a row; -1: none
};

struct Document {
  std::string name;    // "Data_Cars"
  std::string folder;  // "cars"
  std::string title;
  std::string time;  // when its data was imported
  std::vector<Sheet> sheets;
};

inline const std::string languages[] = {"en", "de", "es", "zh", "zt", "ja", "ko", "fr", "it", "pt", "ru"};

// Reads all documents with their sheets. The columns of translations stay empty until Translate fills them.
std::vector<Document> ReadSheets(const std::filesystem::path& folder);
const Sheet* FindSheet(const std::vector<Document>& documents, const std::string& name);  // "cars/wing"; null if it has no file

// ---- cells

std::string Unescape(std::string_view cell);                                      // replaces \n, \t and \\ in a cell
std::vector<std::string> ItemsOf(const Column& column, const std::string& cell);  // just the cell, unless the column has lists

// Calls check(line, cell) for the cell of each row, or once if all rows have the same cell.
template <class Check> void CheckCells(const Sheet& sheet, size_t columnIndex, const Check& check) {
  const Column& column = sheet.columns[columnIndex];
  if (column.constant) return check(column.constantLine, *column.constant);
  for (const SheetRow& row : sheet.rows) check(row.line, row.cells[columnIndex]);
}

// ---- steps of ReadSheets, and reading of other files

struct Line {
  int number;
  std::string text;
};
std::vector<Line> ReadLines(const std::filesystem::path& file);  // without comments, which begin with "//"

std::vector<Column> ReadLabels(const Sheet& sheet, const Document& document, const Line& line);  // line: the first one of the file
std::string UniqueAccessor(
    const Sheet& sheet, int line, const std::string& id);  // for a new row; reports an error if there is none
