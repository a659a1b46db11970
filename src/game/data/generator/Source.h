#pragma once
// Reads and checks the data sheets. From the result, main.cpp generates C++. The functions are in Source.cpp, Languages.cpp,
// Ids.cpp, Values.cpp, Rows.cpp and Economy.cpp. Their parameter `folder` is src/game/data/sheets.
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Split.h"

using engine::Split;

// Reports an error in a file, in the format of compilers. The program continues in order to find further errors, and fails at its
// end.
void ReportError(const std::filesystem::path& file, int line, const std::string& message);
inline int errorCount = 0;  // errors reported so far

struct Line {
  int number;
  std::string text;
};
std::vector<Line> ReadLines(const std::filesystem::path& file);  // without comments, which begin with "//"

// ---- the sheets in src/game/data/sheets, parsed and checked. Sheet and Document describe files here; the game has its own classes
// of these names.

struct Sheet;

struct Column {
  std::string label;   // as in the first line of the file: "enum partType", "car[] filterWhite"
  std::string type;    // "partType", "car"; "" if the label has no type, since the base class declares the member
  std::string member;  // "partType", "filterWhite"
  bool isEnum = false;
  bool isList = false;
  bool isOwn = false;          // declared by the row's own class, not by its base
  bool isTranslation = false;  // contains translations of the English text; the cells are in src/game/data/sheets/languages
  const Sheet* refersTo = nullptr;
  std::optional<std::string> constant;  // set if all rows have the same cell
  int constantLine = 0;                 // number of the line that defines it

  std::string EnumName() const { return "e" + std::string(1, char(std::toupper(type[0]))) + type.substr(1); }  // "ePartType"
};

struct SheetRow {
  int line;                        // its number in the file
  std::string accessor;            // the id without characters that aren't allowed in names
  std::vector<std::string> cells;  // one for each column
};

struct Sheet {
  std::string document;           // "Data_Cars"
  std::string folder;             // "cars"
  std::string field;              // "wing"
  std::string baseHeader;         // header of the rows' base class, without ".h": "game/data/cars/DPart"
  std::string accessorNamespace;  // such as "UICopy"; "": the accessors are members of the sheet's class
  int index = 0;                  // position in the document
  std::filesystem::path file;
  bool hasFile = false;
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

std::vector<Document> ReadDocuments(const std::filesystem::path& folder);  // reads documents.txt
void ReadSheet(Sheet& sheet, const Document& document);
const Sheet* FindSheet(const std::vector<Document>& documents, const std::string& name);  // "cars/wing"; null if it has no file
void Translate(Sheet& sheet, const std::filesystem::path& folder);                        // fills the language columns

// Call it after an English text was reworded without changing its meaning: marks its translations as up to date.
void KeepTranslations(const std::vector<Document>& documents, const std::filesystem::path& folder, const std::string& name,
    const std::string& accessor);

// Checks the cells that contain ids as text: see ids.txt.
void CheckIds(const std::vector<Document>& documents, const std::filesystem::path& folder);
// Checks numbers and enumerators. src: the folder with the source code, in which the enumerations are declared.
void CheckValues(const std::vector<Document>& documents, const std::filesystem::path& src);

// Prints which cell of a row belongs to which column, as a help for editing it.
void ShowRow(const std::vector<Document>& documents, const std::string& name, const std::string& id);

// Returns the text with which a server changes these sheets ("common/SlotCases") without a new build: see game/data/EconomyText.h.
std::string EconomyText(const std::vector<Document>& documents, const std::vector<std::string>& names);

std::string Unescape(std::string_view cell);                                      // replaces \n, \t and \\ in a cell
std::vector<std::string> ItemsOf(const Column& column, const std::string& cell);  // just the cell, unless the column has lists
