// Checks the data sheets, and generates C++ from them:
//   game/data/Data_Cars.h, .cpp        the document: a function for each of its sheets
//   game/data/sheets/cars/wing.h, .cpp a sheet: its rows' class, an accessor for each row, and the rows themselves as text
//   game/data/sheets/ui/Copy/Garage.h  the accessors that begin with "Garage", for sheets with too many accessors for one header
// Called without arguments, it lists its other commands.
#include <fstream>
#include <iostream>
#include <sstream>
#include "game/data/generator/Source.h"

namespace {

constexpr std::string_view documentHeader = R"(#pragma once

class Document;
namespace $Types {
$classes}

// Include game/data/sheets/$folder/<sheet>.h for the sheets that you use.
class $Document {
 public:
$functions  static Document document;
};
)";

constexpr std::string_view documentSource = R"(#include "game/data/$Document.h"
#include "game/data/Document.h"

namespace $Types {
$makers
static constexpr Document::Entry entries[] = {
$entries};

}  // namespace $Types

Document $Document::document("$Document", "$title", "$time", $Types::entries);
)";

constexpr std::string_view sheetHeader = R"(#pragma once
#include "game/data/$Document.h"
#include "game/data/Enums.h"
#include "game/data/Sheet.h"
#include "$baseHeader.h"

namespace $Types {

class $Row : public $Base {
 public:
$members};

class Sheet$Row final : public Sheet<$Row> {
 public:
  Sheet$Row();
$accessors
 private:
  void Read(DData& row, Cells& cells) override;
};

}  // namespace $Types
)";

constexpr std::string_view textsHeader = R"(#pragma once
#include "$baseHeader.h"

namespace $texts {

$accessors
}  // namespace $texts
)";

constexpr std::string_view sheetSource = R"(#include "$header"
#include "game/data/Cells.h"
#include "game/data/Document.h"
$includes
namespace $Types {

// Named after the sheet, since several are compiled as one file.
static constexpr std::string_view labelsOf$Row[] = {$labels};
static constexpr char rowsOf$Row[] =
$rows"";

Sheet$Row::Sheet$Row() : Sheet("$Document.$field", labelsOf$Row, {rowsOf$Row, sizeof rowsOf$Row - 1}) {}

void Sheet$Row::Read(DData& data, Cells& cells) {
  [[maybe_unused]] auto& row = static_cast<$Row&>(data);
$reads}

std::unique_ptr<SheetBase> Make$Row() { return std::make_unique<Sheet$Row>(); }

}  // namespace $Types

$Types::Sheet$Row& $Document::$field() { return static_cast<$Types::Sheet$Row&>(document[$slot]); }
$definitions)";

using Values = std::map<std::string, std::string, std::less<>>;

// Replaces each "$name" by its value. Throws std::out_of_range if there is none.
std::string FillTemplate(std::string_view text, const Values& values) {
  std::string filled;
  while (true) {
    const size_t placeholder = text.find('$');
    filled += text.substr(0, placeholder);
    if (placeholder == text.npos) return filled;
    size_t end = placeholder + 1;
    while (end < text.size() && isalpha(text[end])) ++end;
    filled += values.at(std::string(text.substr(placeholder + 1, end - placeholder - 1)));
    text.remove_prefix(end);
  }
}

std::string HeaderOf(const Sheet& sheet) { return "game/data/sheets/" + sheet.folder + "/" + sheet.field + ".h"; }

std::string TypeOf(const Sheet& sheet, const Column& column) {
  // The sheets' names of types, with their different spellings. No number in a column of type long needs more than an int.
  static const Values types{{"int", "int"}, {"long", "int"}, {"float", "float"}, {"bool", "bool"}, {"string", "std::string"},
      {"Vector3", "engine::Vector3"}, {"vector4", "engine::Vector4"}, {"Color", "engine::Color"}, {"color", "engine::Color"}};
  std::string type;
  if (column.refersTo) type = "Row<" + column.refersTo->RowClass() + ">";
  else if (column.isEnum) type = column.EnumName();
  else if (auto found = types.find(column.type); found != types.end()) type = found->second;
  else ReportError(sheet.file, 1, "\"" + column.label + "\" has no valid column type");
  return column.isList ? "std::vector<" + type + ">" : type;
}

// Returns the slots of the rows to which a cell refers.
std::string Slots(const Sheet& sheet, const SheetRow& row, const Column& column, const std::string& cell) {
  if (cell.empty() || !column.refersTo->hasFile) return "";
  std::string slots;
  for (auto& accessor : ItemsOf(column, cell)) {
    int slot = column.refersTo->SlotOf(accessor);
    if (slot < 0) ReportError(sheet.file, row.line, column.member + ": " + column.refersTo->field + " has no row " + accessor);
    slots += (slots.empty() ? "" : ",") + std::to_string(slot);
  }
  return slots;
}

constexpr char cellEnd = '\x1f';  // same as SheetBase::cellEnd

std::string Quoted(std::string_view text) {  // as a C++ string literal
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') {
      quoted += '\\';
      quoted += c;
    } else if (c == '\n') quoted += "\\n";
    else if (c == '\t') quoted += "\\t";
    else if (c == cellEnd) quoted += "\\37";
    else quoted += c;
  }
  return quoted + "\"";
}

void AddColumns(const Sheet& sheet, Values& values) {
  for (auto& column : sheet.columns) {
    std::string member = "row." + column.member;
    values["labels"] += (values["labels"].empty() ? "" : ", ") + Quoted(column.label);
    if (column.isOwn) values["members"] += "  " + TypeOf(sheet, column) + " " + column.member + "{};\n";
    if (column.refersTo) {
      values["includes"] += "#include \"" + HeaderOf(*column.refersTo) + "\"\n";
      values["reads"] += "  cells.Reference(" + member + ", " + sheet.document + "::" + column.refersTo->field + "());\n";
    } else values["reads"] += "  cells(" + member + ");\n";
  }
  if (sheet.columns.empty()) {  // no file yet
    values["labels"] = "\"id\"";
    values["reads"] = "  cells(row.id);\n";
  }
}

void AddRows(const Sheet& sheet, Values& values) {
  for (auto& row : sheet.rows) {
    for (size_t i = 0; i < row.cells.size(); ++i) {
      const Column& column = sheet.columns[i];
      const std::string cell = column.refersTo ? Slots(sheet, row, column, row.cells[i]) : Unescape(row.cells[i]);
      values["rows"] += Quoted(cell + cellEnd) + " ";
    }
    values["rows"] += "\n";
  }
}

constexpr std::string_view memberAccessor = R"($rowType $Types::Sheet$Row::$accessor() { return Compiled($slot); }
)";
constexpr std::string_view textAccessor = R"(Row<$Base> $accessor() { return $Document::$field().Compiled($slot); }
)";

// Adds a function for each row: a member of the sheet's class, or a function in the namespace for texts.
void AddAccessors(const Sheet& sheet, Values& values) {
  Values row = values;
  row["rowType"] = "Row<" + values["Types"] + "::" + values["Row"] + ">";  // qualified, since a row may be named like its class
  for (size_t slot = 0; slot < sheet.rows.size(); ++slot) {
    row["slot"] = std::to_string(slot);
    row["accessor"] = sheet.rows[slot].accessor;
    values["accessors"] += FillTemplate("  $rowType $accessor();\n", row);
    values["definitions"] += FillTemplate(sheet.texts.empty() ? memberAccessor : textAccessor, row);
  }
  if (sheet.texts.empty()) return;
  values["accessors"] = "  using Sheet::Compiled;\n";
  values["definitions"] = "\nnamespace " + sheet.texts + " {\n" + values["definitions"] + "}  // namespace " + sheet.texts + "\n";
}

Values ValuesOf(const Sheet& sheet) {
  Values values{{"Document", sheet.document}, {"Types", sheet.document + "Types"}, {"Row", sheet.RowClass()},
      {"Base", sheet.BaseClass()}, {"baseHeader", sheet.base}, {"field", sheet.field}, {"header", HeaderOf(sheet)},
      {"slot", std::to_string(sheet.slot)}};
  for (auto name : {"members", "accessors", "includes", "labels", "reads", "rows", "definitions"}) values[name] = "";
  AddColumns(sheet, values);
  AddRows(sheet, values);
  AddAccessors(sheet, values);
  return values;
}

// Headers for sheets with their accessors in a namespace: "Garage_title" is declared in Copy/Garage.h.
std::map<std::filesystem::path, std::string> TextsHeaders(const Sheet& sheet) {
  std::map<std::filesystem::path, std::string> files;
  if (sheet.texts.empty()) return files;
  std::map<std::string, std::string> accessors;
  for (const SheetRow& row : sheet.rows)
    accessors[row.accessor.substr(0, row.accessor.find('_'))] += "Row<" + sheet.BaseClass() + "> " + row.accessor + "();\n";
  for (auto& [word, functions] : accessors)
    files["game/data/sheets/" + sheet.folder + "/" + sheet.field + "/" + word + ".h"] =
        FillTemplate(textsHeader, {{"baseHeader", sheet.base}, {"texts", sheet.texts}, {"accessors", functions}});
  return files;
}

Values ValuesOf(const Document& document) {
  Values values{{"Document", document.name}, {"Types", document.name + "Types"}, {"folder", document.folder},
      {"title", document.title}, {"time", document.time}};
  for (auto& sheet : document.sheets) {
    std::string row = sheet.RowClass();
    values["classes"] += "class " + row + ";\nclass Sheet" + row + ";\n";
    values["functions"] += "  static " + values["Types"] + "::Sheet" + row + "& " + sheet.field + "();\n";
    values["makers"] += "std::unique_ptr<SheetBase> Make" + row + "();\n";
    values["entries"] += "    {\"" + sheet.field + "\", &" + values["Types"] + "::Make" + row + "},\n";
  }
  return values;
}

// True if the new text only adds accessors to the old one.
bool OnlyGainsAccessors(std::string_view old, const std::string& text) {
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    if (old.starts_with(line + "\n")) old.remove_prefix(line.size() + 1);
    else if (!line.ends_with("();")) return false;
  }
  return old.empty();
}

// Doesn't touch files that stay the same, to avoid recompiling. A header that only gains accessors for new rows keeps its
// modification time, since everything compiled without them is still valid.
void Write(const std::filesystem::path& file, const std::string& text) {
  std::ostringstream oldText;
  if (std::ifstream in(file, std::ios::binary); in) oldText << in.rdbuf();
  std::error_code isNew;
  const auto time = std::filesystem::last_write_time(file, isNew);
  if (oldText.str() == text && !isNew) return;
  if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << text;
  if (!isNew && OnlyGainsAccessors(oldText.str(), text)) std::filesystem::last_write_time(file, time);
}

// Returns the generated files by their path. Reports errors that are found on the way.
std::map<std::filesystem::path, std::string> Generate(const std::vector<Document>& documents) {
  std::map<std::filesystem::path, std::string> files;
  for (auto& document : documents) {
    for (auto& sheet : document.sheets) {
      const Values values = ValuesOf(sheet);
      std::filesystem::path file = HeaderOf(sheet);
      files[file] = FillTemplate(sheetHeader, values);
      files[file.replace_extension(".cpp")] = FillTemplate(sheetSource, values);
      files.merge(TextsHeaders(sheet));
    }
    files["game/data/" + document.name + ".h"] = FillTemplate(documentHeader, ValuesOf(document));
    files["game/data/" + document.name + ".cpp"] = FillTemplate(documentSource, ValuesOf(document));
  }
  return files;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::cerr << "Usage: sheets FOLDER                                checks the data sheets in this folder\n"
                 "       sheets FOLDER OUTPUT                         also generates C++ from them\n"
                 "       sheets FOLDER --row SHEET ID                 shows a row with its columns\n"
                 "       sheets FOLDER --economy FILE SHEET ...       writes these sheets for a server\n"
                 "       sheets FOLDER --reworded SHEET ACCESSOR      keeps the translations of a reworded text\n";
    return 2;
  }
  const std::filesystem::path folder = arguments[1], sourceFolder = folder / "../../..";
  const std::string option = count > 2 ? arguments[2] : "";
  std::vector<Document> documents = ReadDocuments(folder);
  for (auto& document : documents)
    for (auto& sheet : document.sheets) {
      ReadSheet(sheet, document);
      if (option != "--reworded") Translate(sheet, folder);
    }
  if (count == 5 && option == "--row") {
    ShowRow(documents, arguments[3], arguments[4]);
  } else if (count == 5 && option == "--reworded") {
    KeepTranslations(documents, folder, arguments[3], arguments[4]);
  } else {
    const auto files = Generate(documents);
    CheckIds(documents, folder);
    CheckValues(documents, sourceFolder);
    if (count > 4 && option == "--economy") {
      const std::string text = EconomyText(documents, {arguments + 4, arguments + count});
      if (!errorCount) Write(arguments[3], text);
    } else if (count > 2 && !errorCount) {
      for (auto& [file, text] : files) Write(arguments[2] / file, text);
    }
  }
  return errorCount > 0;
}
