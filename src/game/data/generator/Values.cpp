// Checks for cells that the game couldn't parse at its start: numbers, booleans, and names of enumerators. For the rules, see
// game/data/Cells.h. Cells of other types aren't checked.
#include <charconv>
#include <cmath>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>
#include "game/data/EnumeratorName.h"
#include "game/data/generator/Source.h"

namespace {

using Names = std::set<std::string>;

// Returns all enumerations declared with ENUM below src/, such as "eCarType", with the names of their values. Several classes may
// have an enumeration with the same name.
std::map<std::string, Names> ReadEnumerations(const std::filesystem::path& src) {
  static const std::regex comment("//[^\n]*");
  // "ENUM(eCarType, NULL_ = -1, Street)": captures "eCarType" and " NULL_ = -1, Street"
  static const std::regex declaration(R"(\bENUM(?:_IN_CLASS)?\(\s*(\w+),([^)]*)\))");
  // " NULL_ = -1, Street": captures "NULL", then "Street"
  static const std::regex name(R"((?:^|,)\s*(\w+?)_?\s*(?=[=,]|$))");
  std::map<std::string, Names> enumerations;
  if (!exists(src / "game/data/Enums.h")) return enumerations;  // the sheets are outside the source tree
  for (auto& file : std::filesystem::recursive_directory_iterator(src)) {
    if (file.path().extension() != ".h") continue;
    std::stringstream text;
    text << std::ifstream(file.path()).rdbuf();
    if (text.view().find("ENUM") == text.view().npos) continue;
    const std::string code = std::regex_replace(text.str(), comment, "");
    for (std::sregex_iterator found(code.begin(), code.end(), declaration), end; found != end; ++found) {
      const std::string names = (*found)[2];
      for (std::sregex_iterator enumerator(names.begin(), names.end(), name); enumerator != end; ++enumerator)
        enumerations[(*found)[1]].insert((*enumerator)[1]);
    }
  }
  return enumerations;
}

template <class T> bool IsNumber(const std::string& text) {
  T number{};
  const bool hasPlus = text.starts_with('+') && !text.starts_with("+-");
  const char* const textStart = text.data() + (hasPlus ? 1 : 0);
  const char* const textEnd = text.data() + text.size();
  const auto [end, error] = std::from_chars(textStart, textEnd, number);
  return error == std::errc() && end == textEnd && std::isfinite(double(number));
}

// Returns the valid names for the column's cells; null if it isn't an enumeration, or an unknown one.
const Names* NamesFor(const Column& column, const std::map<std::string, Names>& enumerations) {
  if (!column.isEnum) return nullptr;
  const auto found = enumerations.find(column.EnumName());
  return found == enumerations.end() ? nullptr : &found->second;
}

bool IsValidCell(const Column& column, const std::string& cell, const Names* names) {
  // An empty cell is read as NULL_, which not every enumeration has. In a list, it stands for no items.
  const bool needsNullEnumerator = column.isEnum && !column.isList;
  if (cell.empty() && !needsNullEnumerator) return true;
  if (column.isEnum) return !names || names->contains(EnumeratorName(cell)) || IsNumber<int>(cell);
  if (column.type == "bool") return cell == "true" || cell == "false";
  // A "long" becomes an int, too: see the types in main.cpp.
  if (column.type == "int" || column.type == "long") return IsNumber<int>(cell);
  return column.type != "float" || IsNumber<float>(cell);
}

std::string JoinNames(const Names& names) {
  std::string all;
  for (auto& name : names) all += (all.empty() ? "" : ", ") + name;
  return all;
}

void CheckCell(const Sheet& sheet, int line, const Column& column, const std::string& cell, const Names* names) {
  for (auto& item : ItemsOf(column, cell)) {
    if (IsValidCell(column, item, names)) continue;
    const std::string validValues = names ? "; valid values: " + JoinNames(*names) : "";
    ReportError(sheet.file, line, column.member + ": \"" + item + "\" is not a valid " + column.type + validValues);
  }
}

}  // namespace

void CheckValues(const std::vector<Document>& documents, const std::filesystem::path& src) {
  const auto enumerations = ReadEnumerations(src);
  for (auto& document : documents)
    for (auto& sheet : document.sheets)
      for (size_t i = 0; i < sheet.columns.size(); ++i) {
        const Column& column = sheet.columns[i];
        const Names* const names = NamesFor(column, enumerations);
        if (column.constant) {
          CheckCell(sheet, column.constantLine, column, *column.constant, names);
          continue;
        }
        for (auto& row : sheet.rows) CheckCell(sheet, row.line, column, row.cells[i], names);
      }
}
