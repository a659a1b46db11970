// Checks the data sheets, and makes C++ of them: sheets <src/data/sheets> [<folder to write to>]
//   data/Data_Cars.h, .cpp            the document: a function for each of its sheets
//   data/sheets/cars/wing.h, .cpp     a sheet: its rows' class, an accessor for each row, and the rows themselves as text
#include <fstream>
#include <iostream>
#include <sstream>
#include "data/generator/Source.h"

namespace {

// Leaves a file alone that would stay as it is, so that nothing is compiled again for it.
void Write(const std::filesystem::path& file, const std::string& text) {
  std::ostringstream old;
  // Binary here and in the write below, so that the comparison sees the same bytes that were
  // written, without converted line ends.
  if (std::ifstream in(file, std::ios::binary); in) old << in.rdbuf();
  // A missing file reads as "", which would equal an empty text; the second test makes sure that
  // such a file is still created.
  if (old.str() == text && std::filesystem::exists(file)) return;
  std::filesystem::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << text;
}

std::string HeaderOf(const Sheet& sheet) { return "data/sheets/" + sheet.folder + "/" + sheet.field + ".h"; }

std::string TypeOf(const Sheet& sheet, const Column& column) {
  static const std::map<std::string, std::string> types{
      {"int", "int"}, {"long", "int"}, {"float", "float"}, {"bool", "bool"}, {"string", "std::string"}, {"Vector3", "engine::Vector3"},
      {"vector4", "engine::Vector4"}, {"Color", "engine::Colour"}, {"color", "engine::Colour"}};
  // A reference goes before an enum, and an enum before the plain types. The enum's name comes
  // from the label's type: "carTier" gives "eCarTier". A type that is none of these is a complaint
  // and stays empty.
  std::string type;
  if (column.refersTo) type = "Row<" + column.refersTo->RowClass() + ">";
  else if (column.isEnum) type = "e" + std::string(1, char(std::toupper(column.type[0]))) + column.type.substr(1);
  else if (auto known = types.find(column.type); known != types.end()) type = known->second;
  else Complain(sheet.file, 1, "\"" + column.label + "\" names no type that a column can have");
  return column.isList ? "std::vector<" + type + ">" : type;
}

std::string SheetHeader(const Sheet& sheet) {
  std::ostringstream out;
  out << "#pragma once\n#include \"data/" << sheet.document << ".h\"\n#include \"data/Enums.h\"\n#include \"data/Sheet.h\"\n#include \""
      << sheet.base << ".h\"\n\nnamespace " << sheet.document << "Types {\n\nclass " << sheet.RowClass() << " : public "
      << sheet.BaseClass() << " {\n public:\n";
  // Only the sheet's own columns become fields; the others are filled too, but are members of the
  // base class. The braces give numbers and bools a zero value until Read sets them.
  for (auto& column : sheet.columns) if (column.isOwn) out << "  " << TypeOf(sheet, column) << ' ' << column.member << "{};\n";
  out << "};\n\nclass Sheet" << sheet.RowClass() << " final : public Sheet<" << sheet.RowClass() << "> {\n public:\n  Sheet"
      << sheet.RowClass() << "();\n";
  // The slot is the row's position in sheet.rows. SheetSource writes the rows in that same order,
  // so both must go through the list alike.
  for (size_t slot = 0; slot < sheet.rows.size(); ++slot)
    out << "  auto " << sheet.rows[slot].accessor << "() { return Compiled(" << slot << "); }\n";
  out << "\n private:\n  void Read(DData& row, Cells& cells) override;\n};\n\n}  // namespace " << sheet.document << "Types\n";
  return out.str();
}

// The slots of the rows that a cell refers to.
std::string Slots(const Sheet& sheet, const SheetRow& row, const Column& column, const std::string& cell) {
  // An empty cell refers to nothing. For a sheet without a file there are no rows to look up, so
  // its references are dropped without a complaint.
  if (cell.empty() || !column.refersTo->hasFile) return "";
  std::string slots;
  // Turns accessors into positions, keeping their order: if a is row 0 and b is row 4 of the other
  // sheet, "b,a" becomes "4,0".
  for (auto& accessor : column.isList ? Split(cell, ',') : std::vector{cell}) {
    int slot = column.refersTo->SlotOf(accessor);
    if (slot < 0) Complain(sheet.file, row.line, column.member + ": " + column.refersTo->field + " has no row " + accessor);
    slots += (slots.empty() ? "" : ",") + std::to_string(slot);
  }
  return slots;
}

constexpr char cellEnd = '\x1f';                       // as SheetBase has it

std::string Quoted(std::string_view text) {            // as a C++ text
  std::string quoted = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') quoted += '\\', quoted += c;
    else if (c == '\n') quoted += "\\n";
    else if (c == '\t') quoted += "\\t";
    else if (c == cellEnd) quoted += "\\37";
    else quoted += c;
  }
  return quoted + "\"";
}

std::string SheetSource(const Sheet& sheet, int slot) {
  std::ostringstream out;
  out << "#include \"" << HeaderOf(sheet) << "\"\n#include \"data/Document.h\"\n";
  for (auto& column : sheet.columns) if (column.refersTo) out << "#include \"" << HeaderOf(*column.refersTo) << "\"\n";
  out << "\nnamespace " << sheet.document << "Types {\n\nstatic constexpr std::string_view allLabels[] = {";
  for (auto& column : sheet.columns) out << Quoted(column.label) << ", ";
  // C++ has no arrays without elements, so a sheet with no columns gets the one label "id"; its
  // Read below then takes just the id.
  if (sheet.columns.empty()) out << "\"id\"";
  out << "};\nstatic constexpr char allRows[] =\n";
  for (auto& row : sheet.rows) {
    for (size_t i = 0; i < row.cells.size(); ++i) {
      const Column& column = sheet.columns[i];
      // Each cell is a literal of its own with the separator at its end. The escape "\37"
      // therefore stands right before the closing quote; with the next cell in the same literal, a
      // digit at its start would be read as part of the octal number.
      out << Quoted((column.refersTo ? Slots(sheet, row, column, row.cells[i]) : Unescape(row.cells[i])) + cellEnd) << ' ';
    }
    out << '\n';
  }
  // The empty literal keeps allRows valid for a sheet without rows. The size leaves out the
  // closing zero, so that the text ends with the last separator; SheetBase::Init would take a
  // leftover character for one more row.
  out << "\"\";\n\nSheet" << sheet.RowClass() << "::Sheet" << sheet.RowClass() << "() : Sheet(\"" << sheet.document << '.' << sheet.field
      << "\", allLabels, {allRows, sizeof allRows - 1}) {}\n\nvoid Sheet" << sheet.RowClass() << "::Read(DData& data, Cells& cells) {\n  auto& row = static_cast<"
      << sheet.RowClass() << "&>(data);\n";
  // One read for each column, in the order of allLabels and of the cells in allRows. The three
  // loops must stay in step, or values land in the wrong fields.
  for (auto& column : sheet.columns) {
    if (column.refersTo) out << "  cells.Reference(row." << column.member << ", " << sheet.document << "::" << column.refersTo->field << "());\n";
    else out << "  cells(row." << column.member << ");\n";
  }
  if (sheet.columns.empty()) out << "  cells(row.id);\n";
  // DocumentSource declares this Make function by the same name, and the accessor's cast relies on
  // the slot being the sheet's place in the document's entries.
  std::string type = "Sheet" + sheet.RowClass();
  out << "}\n\nstd::unique_ptr<SheetBase> Make" << type << "() { return std::make_unique<" << type << ">(); }\n\n}  // namespace "
      << sheet.document << "Types\n\n"
      << sheet.document << "Types::" << type << "& " << sheet.document << "::" << sheet.field << "() { return static_cast<"
      << sheet.document << "Types::" << type << "&>(document[" << slot << "]); }\n";
  return out.str();
}

std::string DocumentHeader(const Document& document) {
  std::ostringstream out;
  // Forward declarations are enough for functions that return references, so a change to one
  // sheet's columns leaves this header as it is.
  out << "#pragma once\n\nclass Document;\nnamespace " << document.name << "Types {\n";
  for (auto& sheet : document.sheets) out << "class " << sheet.RowClass() << ";\nclass Sheet" << sheet.RowClass() << ";\n";
  out << "}\n\n// Include data/sheets/" << document.folder << "/<sheet>.h for the sheets that you use.\nclass " << document.name << " {\n public:\n";
  for (auto& sheet : document.sheets) out << "  static " << document.name << "Types::Sheet" << sheet.RowClass() << "& " << sheet.field << "();\n";
  out << "  static Document document;\n};\n";
  return out.str();
}

std::string DocumentSource(const Document& document) {
  std::ostringstream out;
  std::string types = document.name + "Types";
  out << "#include \"data/" << document.name << ".h\"\n#include \"data/Document.h\"\n\nnamespace " << types << " {\n";
  for (auto& sheet : document.sheets) out << "std::unique_ptr<SheetBase> MakeSheet" << sheet.RowClass() << "();\n";
  out << "}\n\nstatic constexpr Document::Entry entries[] = {\n";
  // Entries follow document.sheets, whose positions main hands to SheetSource as slots; another
  // order here would make the accessors cast to the wrong sheet.
  for (auto& sheet : document.sheets) out << "    {\"" << sheet.field << "\", &" << types << "::MakeSheet" << sheet.RowClass() << "},\n";
  out << "};\nDocument " << document.name << "::document(\"" << document.name << "\", entries);\n";
  return out.str();
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) return std::cerr << "usage: sheets <folder of the sheets> [<folder to write to>]\n", 2;
  std::filesystem::path from = arguments[1];
  // Gathers all output in memory first, so that nothing is written before every sheet has been
  // checked.
  std::map<std::filesystem::path, std::string> files;
  std::vector<Document> documents = ReadDocuments(from);
  for (auto& document : documents) {
    for (auto& sheet : document.sheets) {
      // The order matters: Translate needs the rows, and SheetSource needs the finished
      // translations. SheetSource also looks up referred rows at once, so a sheet has to come
      // after those it refers to.
      ReadSheet(sheet, document);
      Translate(sheet, from);
      std::filesystem::path file = HeaderOf(sheet);
      files[file] = SheetHeader(sheet);
      // The slot is the distance from the start of the vector, 2 for the third sheet; that needs
      // the loop to go by reference. replace_extension changes file itself, so the header has to
      // be stored first.
      files[file.replace_extension(".cpp")] = SheetSource(sheet, int(&sheet - document.sheets.data()));
    }
    files["data/" + document.name + ".h"] = DocumentHeader(document);
    files["data/" + document.name + ".cpp"] = DocumentSource(document);
  }
  // Runs after the loop, when the sheets of all documents have been read.
  CheckIds(documents, from);
  // Any complaint ends the run with 1 and leaves the target folder untouched; wrong usage gives 2.
  if (complaints) return 1;
  // Without a second argument the run is only a check.
  if (count > 2) for (auto& [file, text] : files) Write(arguments[2] / file, text);
}
