#include "game/data/generator/Source.h"
#include <algorithm>
#include <fstream>
#include <iostream>
#include <set>
#include <sstream>

namespace {

// The generated class of a sheet inherits these names, so no accessor can have them.
const std::set<std::string_view> sheetMembers{"As", "Check", "Compiled", "ContainsKey", "Init", "Item", "Length", "Random",
    "Reload", "Row", "ToArray", "TryGet", "begin", "cellEnd", "end", "name"};
const std::set<std::string_view> keywords{"alignas", "alignof", "and", "asm", "auto", "bool", "break", "case", "catch", "char",
    "class", "co_await", "co_return", "co_yield", "concept", "const", "consteval", "constexpr", "constinit", "continue", "decltype",
    "default", "delete", "do", "double", "else", "enum", "explicit", "export", "extern", "false", "float", "for", "friend", "goto",
    "if", "inline", "int", "long", "mutable", "namespace", "new", "noexcept", "not", "nullptr", "operator", "or", "private",
    "protected", "public", "register", "requires", "return", "short", "signed", "sizeof", "static", "struct", "switch", "template",
    "this", "throw", "true", "try", "typedef", "typename", "union", "unsigned", "using", "virtual", "void", "volatile", "while",
    "xor"};

std::string AccessorName(std::string_view id) {
  std::string name;
  for (char c : id)
    if (isascii(c) && (isalnum(c) || c == '_')) name += c;
  return name;
}

bool IsLanguage(std::string_view member) { return std::count(std::begin(languages), std::end(languages), member); }

// Parses a label: "enum partType", "car[] filterWhite", "globalEnum carTier tier", "order", "long eventValue=longEventValue". A
// leading "+" means that the row's own class declares the member.
Column ReadLabel(const Sheet& sheet, const Document& document, std::string label) {
  Column column;
  column.isOwn = label.starts_with('+');
  if (column.isOwn) label.erase(0, 1);
  size_t equals = label.find('=');
  column.label = label.substr(0, equals);
  std::vector<std::string> words = Split(column.label, ' ');
  column.member = equals == label.npos ? words.back() : label.substr(equals + 1);
  if (words.size() > 1) {
    std::string& type = words[0];
    column.isEnum = type == "enum" || type == "eNum" || type == "globalEnum";  // some sheets spell it eNum
    column.type = column.isEnum ? words[1] : type;
    column.isList = column.type.ends_with("[]");
    if (column.isList) column.type.resize(column.type.size() - 2);
    for (auto& other : document.sheets) {
      const bool isAbove = other.index < sheet.index;  // a row can refer only to sheets before its own in documents.txt
      if (isAbove && other.field == column.type && !column.isEnum) column.refersTo = &other;
    }
  }
  // DData and DCopy only declare an id and texts, so the row's own class declares all other members.
  if (sheet.baseHeader == "game/data/DData" || sheet.baseHeader == "game/data/DCopy")
    column.isOwn = column.member != "id" && !IsLanguage(column.member);
  return column;
}

// The label "@languages" stands for a column per language, except for languages with a label of their own.
std::vector<Column> ReadLabels(const Sheet& sheet, const Document& document, const Line& line) {
  const std::vector<std::string> labels = Split(line.text, '\t');
  std::set<std::string> ownLabels;  // members with a label of their own
  for (auto& label : labels) {
    if (label.empty()) ReportError(sheet.file, line.number, "an empty label");
    if (label != "@languages") ownLabels.insert(ReadLabel(sheet, document, label).member);
  }

  std::vector<Column> columns;
  for (auto& label : labels) {
    if (label != "@languages") {
      columns.push_back(ReadLabel(sheet, document, label));
      continue;
    }
    for (auto& language : languages) {
      if (ownLabels.contains(language)) continue;
      columns.push_back(ReadLabel(sheet, document, "string " + language));
      columns.back().isTranslation = language != "en";
    }
  }
  return columns;
}

}  // namespace

void ReportError(const std::filesystem::path& file, int line, const std::string& message) {
  std::cerr << file.string() << ':' << line << ": error: " << message << '\n';
  ++errorCount;
}

int Sheet::ColumnOf(std::string_view member) const {
  for (size_t i = 0; i < columns.size(); ++i)
    if (columns[i].member == member) return int(i);
  return -1;
}

int Sheet::SlotOf(std::string_view accessor) const {
  for (size_t i = 0; i < rows.size(); ++i)
    if (rows[i].accessor == accessor) return int(i);
  return -1;
}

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
      ++i;
    } else text += cell[i];
  }
  return text;
}

std::vector<std::string> ItemsOf(const Column& column, const std::string& cell) {
  if (column.isList) return Split(cell, ',');
  return {cell};
}

std::vector<Line> ReadLines(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in) ReportError(file, 1, "can't be read");
  std::vector<Line> lines;
  std::string text;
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
  if (const size_t comma = document.title.rfind(", "); comma != document.title.npos) {
    document.time = document.title.substr(comma + 2);
    document.title.resize(comma);
  }
  return document;
}

// Reads "  Copy game/data/DCopy UICopy": sheet, header of the class of its rows, and perhaps a namespace for the accessors.
static bool ReadSheetLine(Sheet& sheet, std::istream& rest, const Document& document, const std::filesystem::path& folder) {
  if (!(rest >> sheet.baseHeader)) return false;
  rest >> sheet.accessorNamespace;
  sheet.index = int(document.sheets.size());
  sheet.document = document.name;
  sheet.folder = document.folder;
  sheet.file = folder / sheet.folder / (sheet.field + ".tsv");
  sheet.hasFile = std::filesystem::exists(sheet.file);
  return true;
}

std::vector<Document> ReadDocuments(const std::filesystem::path& folder) {
  std::vector<Document> documents;
  for (auto& line : ReadLines(folder / "documents.txt")) {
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

// Reads "=member<tab>cell", which defines the cell of all rows.
static void ReadConstant(Sheet& sheet, const Line& line) {
  const size_t tab = line.text.find('\t');
  const int column = tab == line.text.npos ? -1 : sheet.ColumnOf(line.text.substr(1, tab - 1));
  const bool isIdOrUnknown = column < 1;  // the ids, in the first column, can't be the same in all rows
  if (isIdOrUnknown) return ReportError(sheet.file, line.number, "expected \"=member<tab>cell\", for any column but the first");
  sheet.columns[column].constant = line.text.substr(tab + 1);
  sheet.columns[column].constantLine = line.number;
}

// Returns the name of the row's accessor. The second row with the same name gets the suffix "01"; a third one is an error.
static std::string UniqueAccessor(const Sheet& sheet, int line, const std::string& id) {
  std::string accessor = AccessorName(id);
  if (sheet.SlotOf(accessor) >= 0) accessor += "01";
  const bool isReserved = sheetMembers.contains(accessor) || keywords.contains(accessor);
  const bool isValid = !accessor.empty() && !isdigit(accessor[0]) && !isReserved;
  if (!isValid || sheet.SlotOf(accessor) >= 0)
    ReportError(sheet.file, line, "the id \"" + id + "\" doesn't result in a valid and unique accessor");
  return accessor;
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
  for (const Column& column : sheet.columns) row.cells.push_back(column.constant.value_or(""));
  for (size_t i = 0; i < cells.size(); ++i) row.cells[columnsWithCells[i]] = cells[i];
  sheet.rows.push_back(row);
}

void ReadSheet(Sheet& sheet, const Document& document) {
  if (!sheet.hasFile) return;
  const std::vector<Line> lines = ReadLines(sheet.file);
  if (lines.empty()) return ReportError(sheet.file, 1, "the first line must have the column labels");
  sheet.columns = ReadLabels(sheet, document, lines[0]);

  size_t lineIndex = 1;
  for (; lineIndex < lines.size() && lines[lineIndex].text.starts_with('='); ++lineIndex) ReadConstant(sheet, lines[lineIndex]);

  std::vector<int> columnsWithCells;
  for (int i = 0; i < int(sheet.columns.size()); ++i)
    if (!sheet.columns[i].constant && !sheet.columns[i].isTranslation) columnsWithCells.push_back(i);
  for (; lineIndex < lines.size(); ++lineIndex) ReadRow(sheet, lines[lineIndex], columnsWithCells);
}

const Sheet* FindSheet(const std::vector<Document>& documents, const std::string& name) {
  for (auto& document : documents)
    for (auto& sheet : document.sheets)
      if (sheet.hasFile && sheet.folder + "/" + sheet.field == name) return &sheet;
  return nullptr;
}
