// Checks the data sheets, and generates C++ from them:
//   game/data/Data_Cars.h, .cpp        the document: a function for each of its sheets
//   game/data/sheets/cars/wing.h, .cpp a sheet: its rows' class, an accessor for each row, and the rows themselves as text
//   game/data/sheets/ui/Copy/Garage.h  the accessors that begin with "Garage", for sheets with too many accessors for one header
// Called without arguments, it lists its other commands.
#include <fstream>
#include <iostream>
#include <sstream>
#include "game/data/generator/Source.h"
#include "game/data/generator/Templates.h"

namespace {

// The values of a template's placeholders, by name. For a sheet, AddColumns fills "labels", "members", "includes" and "reads";
// AddRows fills "rows"; AddAccessors fills "accessors" and "definitions".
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

// Returns the indices of the rows to which a cell refers, separated by commas.
std::string Slots(const Sheet& sheet, const SheetRow& row, const Column& column, const std::string& cell) {
  if (cell.empty() || !column.refersTo->hasFile) return "";  // a sheet without a file has no rows
  std::string slots;
  for (auto& accessor : ItemsOf(column, cell)) {
    int slot = column.refersTo->SlotOf(accessor);
    if (slot < 0) ReportError(sheet.file, row.line, column.member + ": " + column.refersTo->field + " has no row " + accessor);
    slots += (slots.empty() ? "" : ",") + std::to_string(slot);
  }
  return slots;
}

// The same as SheetBase::cellEnd. That header can't be included here, since it declares another class Sheet than Source.h.
constexpr char cellEnd = '\x1f';

std::string Quoted(std::string_view text) {  // as a C++ string literal
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') {
      quoted += '\\';
      quoted += c;
    } else if (c == '\n') quoted += "\\n";
    else if (c == '\t') quoted += "\\t";
    else if (c == cellEnd) quoted += "\\37";  // no digit can follow, since each cell ends its own literal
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

// Adds a function for each row: a member of the sheet's class, or a function in the namespace for texts.
void AddAccessors(const Sheet& sheet, Values& values) {
  const bool hasNamespace = !sheet.accessorNamespace.empty();
  Values row = values;
  row["rowType"] = "Row<" + values["Types"] + "::" + values["Row"] + ">";  // qualified, since a row may be named like its class
  for (size_t slot = 0; slot < sheet.rows.size(); ++slot) {
    row["slot"] = std::to_string(slot);
    row["accessor"] = sheet.rows[slot].accessor;
    if (!hasNamespace) values["accessors"] += FillTemplate("  $rowType $accessor();\n", row);
    values["definitions"] += FillTemplate(hasNamespace ? textAccessor : memberAccessor, row);
  }
  if (!hasNamespace) return;
  values["accessors"] = "  using Sheet::Compiled;\n";  // makes this protected function available to the accessors
  values["definitions"] = "\nnamespace " + sheet.accessorNamespace + " {\n" + values["definitions"] + "}  // namespace " +
      sheet.accessorNamespace + "\n";
}

Values ValuesOf(const Sheet& sheet) {
  Values values{{"Document", sheet.document}, {"Types", sheet.document + "Types"}, {"Row", sheet.RowClass()},
      {"Base", sheet.BaseClass()}, {"baseHeader", sheet.baseHeader}, {"field", sheet.field}, {"header", HeaderOf(sheet)},
      {"sheetIndex", std::to_string(sheet.index)}};
  for (auto name : {"members", "accessors", "includes", "labels", "reads", "rows", "definitions"}) values[name] = "";
  AddColumns(sheet, values);
  AddRows(sheet, values);
  AddAccessors(sheet, values);
  return values;
}

// Headers for sheets with their accessors in a namespace: "Garage_title" is declared in Copy/Garage.h.
std::map<std::filesystem::path, std::string> TextsHeaders(const Sheet& sheet) {
  std::map<std::filesystem::path, std::string> files;
  if (sheet.accessorNamespace.empty()) return files;
  std::map<std::string, std::string> accessors;
  for (const SheetRow& row : sheet.rows)
    accessors[row.accessor.substr(0, row.accessor.find('_'))] += "Row<" + sheet.BaseClass() + "> " + row.accessor + "();\n";
  for (auto& [word, functions] : accessors)
    files["game/data/sheets/" + sheet.folder + "/" + sheet.field + "/" + word + ".h"] = FillTemplate(
        textsHeader, {{"baseHeader", sheet.baseHeader}, {"accessorNamespace", sheet.accessorNamespace}, {"accessors", functions}});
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
  const bool exists = std::filesystem::exists(file);
  if (exists && oldText.str() == text) return;
  const auto oldTime = exists ? std::filesystem::last_write_time(file) : std::filesystem::file_time_type();
  if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << text;
  if (exists && OnlyGainsAccessors(oldText.str(), text)) std::filesystem::last_write_time(file, oldTime);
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

// Returns the documents with all their sheets. Their translations are omitted for KeepTranslations, since Translate would report
// those that this command marks as up to date.
std::vector<Document> ReadSheets(const std::filesystem::path& folder, bool withTranslations) {
  std::vector<Document> documents = ReadDocuments(folder);
  for (auto& document : documents)
    for (auto& sheet : document.sheets) {
      ReadSheet(sheet, document);
      if (withTranslations) Translate(sheet, folder);
    }
  return documents;
}

enum class Command { None, Check, Generate, ShowRow, WriteEconomy, KeepTranslations };

Command CommandOf(int argumentCount, const std::string& option) {
  if (argumentCount == 2) return Command::Check;
  if (argumentCount == 3 && !option.starts_with("--")) return Command::Generate;
  if (argumentCount == 5 && option == "--row") return Command::ShowRow;
  if (argumentCount > 4 && option == "--economy") return Command::WriteEconomy;
  if (argumentCount == 5 && option == "--reworded") return Command::KeepTranslations;
  return Command::None;
}

}  // namespace

int main(int count, char** arguments) {
  const Command command = CommandOf(count, count > 2 ? arguments[2] : "");
  if (command == Command::None) {
    std::cerr << "Usage: sheets FOLDER                                checks the data sheets in this folder\n"
                 "       sheets FOLDER OUTPUT                         also generates C++ from them\n"
                 "       sheets FOLDER --row SHEET ID                 shows a row with its columns\n"
                 "       sheets FOLDER --economy FILE SHEET ...       writes a text with which a server changes these sheets\n"
                 "       sheets FOLDER --reworded SHEET ACCESSOR      keeps the translations of a reworded text\n";
    return 2;
  }

  const std::filesystem::path folder = arguments[1];
  const std::vector<Document> documents = ReadSheets(folder, /*withTranslations=*/command != Command::KeepTranslations);
  if (command == Command::ShowRow) {
    ShowRow(documents, arguments[3], arguments[4]);
    return errorCount > 0;
  }
  if (command == Command::KeepTranslations) {
    KeepTranslations(documents, folder, arguments[3], arguments[4]);
    return errorCount > 0;
  }

  // The other commands check the sheets, and write nothing if there are errors. Generate and EconomyText report some of these.
  const auto files = Generate(documents);
  CheckIds(documents, folder);
  CheckValues(documents, /*src=*/folder / "../../..");  // the sheets are in src/game/data/sheets
  std::string economy;
  if (command == Command::WriteEconomy) economy = EconomyText(documents, {arguments + 4, arguments + count});
  if (errorCount > 0) return 1;

  if (command == Command::WriteEconomy) Write(arguments[3], economy);
  if (command == Command::Generate)
    for (auto& [file, text] : files) Write(arguments[2] / file, text);
  return 0;
}
