// Generates C++ from the data sheets, by filling the templates in Templates.h:
//   game/data/Data_Cars.h, .cpp         a document: a function for each of its sheets
//   game/data/sheets/cars/wing.h, .cpp  a sheet: its rows' class, an accessor for each row, and the rows themselves as text
//   game/data/sheets/ui/Copy/Garage.h   the accessors that begin with "Garage", for sheets with too many accessors for one header
#include "game/data/CellEnd.h"
#include "game/data/generator/Steps.h"
#include "game/data/generator/Templates.h"

namespace {

using Files = std::map<std::filesystem::path, std::string>;      // texts by path
using Values = std::map<std::string, std::string, std::less<>>;  // values of a template's placeholders, by name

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

std::string Quoted(std::string_view text) {  // as a C++ string literal
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    if (c == '\n') quoted += "\\n";
    else if (c == '\t') quoted += "\\t";
    else if (c == cellEnd) quoted += "\\37";  // octal escape code; no digit can follow, since each cell ends its own literal
    else quoted += c;
  }
  return quoted + "\"";
}

std::string HeaderOf(const Sheet& sheet) { return "game/data/sheets/" + sheet.folder + "/" + sheet.field + ".h"; }

// ---- columns of a sheet

std::string TypeOf(const Sheet& sheet, const Column& column) {
  // The sheets' names of types, with their different spellings. No number in a column of type long needs more than an int.
  static const Values types{{"int", "int"}, {"long", "int"}, {"float", "float"}, {"bool", "bool"}, {"string", "std::string"},
      {"Vector3", "engine::Vector3"}, {"vector4", "engine::Vector4"}, {"Color", "engine::Color"}, {"color", "engine::Color"}};
  std::string type;
  if (column.refersTo) type = "Row<" + column.refersTo->RowClass() + ">";
  else if (column.isEnum) type = column.EnumName();
  else if (const auto found = types.find(column.type); found != types.end()) type = found->second;
  else ReportError(sheet.file, 1, "\"" + column.label + "\" has no valid column type");
  return column.isList ? "std::vector<" + type + ">" : type;
}

std::string Labels(const Sheet& sheet) {
  std::string labels;
  for (auto& column : sheet.columns) labels += (labels.empty() ? "" : ", ") + Quoted(column.label);
  return labels.empty() ? Quoted("id") : labels;  // a sheet without a file has no columns yet
}

// Declares the members of the rows that their base class lacks.
std::string Members(const Sheet& sheet) {
  std::string members;
  for (auto& column : sheet.columns)
    if (column.isOwn) members += "  " + TypeOf(sheet, column) + " " + column.member + "{};\n";
  return members;
}

// Includes the sheets to which the rows refer.
std::string Includes(const Sheet& sheet) {
  std::string includes;
  for (auto& column : sheet.columns)
    if (column.refersTo) includes += "#include \"" + HeaderOf(*column.refersTo) + "\"\n";
  return includes;
}

// Reads the cells of a row into its members: see game/data/Cells.h.
std::string Reads(const Sheet& sheet) {
  std::string reads;
  for (auto& column : sheet.columns) {
    const std::string member = "row." + column.member;
    if (column.refersTo) reads += "  cells.Reference(" + member + ", " + sheet.document + "::" + column.refersTo->field + "());\n";
    else reads += "  cells(" + member + ");\n";
  }
  return reads.empty() ? "  cells(row.id);\n" : reads;
}

// ---- rows of a sheet

// Returns the indices of the rows to which a cell refers, separated by commas.
std::string Slots(const Sheet& sheet, int line, const Column& column, const std::string& cell) {
  if (cell.empty() || !column.refersTo->hasFile) return "";  // a sheet without a file has no rows
  std::string slots;
  for (auto& accessor : ItemsOf(column, cell)) {
    const int slot = column.refersTo->SlotOf(accessor);
    if (slot < 0) ReportError(sheet.file, line, column.member + ": " + column.refersTo->field + " has no row " + accessor);
    slots += (slots.empty() ? "" : ",") + std::to_string(slot);
  }
  return slots;
}

std::string Rows(const Sheet& sheet) {
  std::string rows;
  for (auto& row : sheet.rows) {
    for (size_t i = 0; i < row.cells.size(); ++i) {
      const Column& column = sheet.columns[i];
      const std::string cell = column.refersTo ? Slots(sheet, row.line, column, row.cells[i]) : Unescape(row.cells[i]);
      rows += Quoted(cell + cellEnd) + " ";
    }
    rows += "\n";
  }
  return rows;
}

// ---- accessors: a function for each row. It is a member of the sheet's class, or stands in a namespace for texts.

std::string DeclareAccessors(const Sheet& sheet, const Values& names) {
  // Functions outside of the class are declared by TextHeaders. They need access to this protected function.
  if (!sheet.accessorNamespace.empty()) return "  using Sheet::Compiled;\n";

  std::string declarations;
  for (auto& row : sheet.rows) declarations += "  " + names.at("rowType") + " " + row.accessor + "();\n";
  return declarations;
}

std::string DefineAccessors(const Sheet& sheet, Values names) {
  const bool hasNamespace = !sheet.accessorNamespace.empty();
  std::string definitions;
  for (size_t slot = 0; slot < sheet.rows.size(); ++slot) {
    names["slot"] = std::to_string(slot);
    names["accessor"] = sheet.rows[slot].accessor;
    definitions += FillTemplate(hasNamespace ? textAccessor : memberAccessor, names);
  }
  if (!hasNamespace) return definitions;
  return "\nnamespace " + sheet.accessorNamespace + " {\n" + definitions + "}  // namespace " + sheet.accessorNamespace + "\n";
}

// Returns the headers of a sheet with accessors in a namespace: "Garage_title" is declared in Copy/Garage.h.
Files TextHeaders(const Sheet& sheet) {
  if (sheet.accessorNamespace.empty()) return {};
  std::map<std::string, std::string> declarations;  // by the first word of the accessors
  for (auto& row : sheet.rows) {
    const std::string firstWord = row.accessor.substr(0, row.accessor.find('_'));
    declarations[firstWord] += "Row<" + sheet.BaseClass() + "> " + row.accessor + "();\n";
  }

  Files files;
  for (auto& [word, accessors] : declarations) {
    const std::string file = "game/data/sheets/" + sheet.folder + "/" + sheet.field + "/" + word + ".h";
    files[file] = FillTemplate(
        textHeader, {{"baseHeader", sheet.baseHeader}, {"accessorNamespace", sheet.accessorNamespace}, {"accessors", accessors}});
  }
  return files;
}

// ---- values of the templates

Values ValuesOf(const Sheet& sheet) {
  const std::string types = sheet.document + "Types";
  Values values{
      {"Document", sheet.document},
      {"Types", types},
      {"Row", sheet.RowClass()},
      {"rowType", "Row<" + types + "::" + sheet.RowClass() + ">"},  // qualified, since a row may be named like its class
      {"Base", sheet.BaseClass()},
      {"baseHeader", sheet.baseHeader},
      {"field", sheet.field},
      {"header", HeaderOf(sheet)},
      {"sheetIndex", std::to_string(sheet.index)},
      {"labels", Labels(sheet)},
      {"members", Members(sheet)},
      {"includes", Includes(sheet)},
      {"reads", Reads(sheet)},
      {"rows", Rows(sheet)},
  };
  values["accessors"] = DeclareAccessors(sheet, values);
  values["definitions"] = DefineAccessors(sheet, values);
  return values;
}

Values ValuesOf(const Document& document) {
  const std::string types = document.name + "Types";
  Values values{{"Document", document.name}, {"Types", types}, {"folder", document.folder}, {"title", document.title},
      {"time", document.time}};
  for (auto& sheet : document.sheets) {
    const std::string row = sheet.RowClass();
    values["classes"] += "class " + row + ";\nclass Sheet" + row + ";\n";
    values["functions"] += "  static " + types + "::Sheet" + row + "& " + sheet.field + "();\n";
    values["makers"] += "std::unique_ptr<SheetBase> Make" + row + "();\n";
    values["entries"] += "    {\"" + sheet.field + "\", &" + types + "::Make" + row + "},\n";
  }
  return values;
}

}  // namespace

Files GenerateCode(const std::vector<Document>& documents) {
  Files files;
  for (auto& document : documents) {
    for (auto& sheet : document.sheets) {
      const Values values = ValuesOf(sheet);
      std::filesystem::path file = HeaderOf(sheet);
      files[file] = FillTemplate(sheetHeader, values);
      files[file.replace_extension(".cpp")] = FillTemplate(sheetSource, values);
      files.merge(TextHeaders(sheet));
    }
    const Values values = ValuesOf(document);
    files["game/data/" + document.name + ".h"] = FillTemplate(documentHeader, values);
    files["game/data/" + document.name + ".cpp"] = FillTemplate(documentSource, values);
  }
  return files;
}
