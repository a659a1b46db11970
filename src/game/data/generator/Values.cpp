// Checks for cells that the game couldn't parse at its start: numbers, booleans, and names of enumerators. For the rules, see
// game/data/Cells.h. Cells of other types aren't checked.
#include <charconv>
#include <cmath>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>
#include "game/data/EnumeratorName.h"
#include "game/data/generator/Steps.h"

namespace {

using Names = std::set<std::string>;
using Enumerations = std::map<std::string, Names>;  // the names of the enumerators, by the name of the enumeration: "eCarType"

// ---- enumerations in the source code

// Adds the enumerations that a file declares with ENUM. Several classes may have an enumeration with the same name.
void ReadEnumerations(const std::string& text, Enumerations& enumerations) {
  static const std::regex comment("//[^\n]*");
  // "ENUM(eCarType, NULL_ = -1, Street)": captures "eCarType" and " NULL_ = -1, Street"
  static const std::regex declaration(R"(\bENUM(?:_IN_CLASS)?\(\s*(\w+),([^)]*)\))");
  // " NULL_ = -1, Street": captures "NULL", then "Street"
  static const std::regex enumerator(R"((?:^|,)\s*(\w+?)_?\s*(?=[=,]|$))");

  const std::string code = std::regex_replace(text, comment, "");
  const std::sregex_iterator end;
  for (std::sregex_iterator found(code.begin(), code.end(), declaration); found != end; ++found) {
    Names& names = enumerations[(*found)[1]];
    const std::string list = (*found)[2];
    for (std::sregex_iterator name(list.begin(), list.end(), enumerator); name != end; ++name) names.insert((*name)[1]);
  }
}

Enumerations ReadAllEnumerations(const std::filesystem::path& src) {
  Enumerations enumerations;
  if (!exists(src / "game/data/Enums.h")) return enumerations;  // the sheets are outside the source tree
  for (auto& file : std::filesystem::recursive_directory_iterator(src)) {
    if (file.path().extension() != ".h") continue;
    std::stringstream text;
    text << std::ifstream(file.path()).rdbuf();
    const bool mayHaveEnumerations = text.view().find("ENUM") != text.view().npos;  // saves time: few files declare enumerations
    if (mayHaveEnumerations) ReadEnumerations(text.str(), enumerations);
  }
  return enumerations;
}

// Returns the valid names for the column's cells; null if it isn't an enumeration, or an unknown one.
const Names* FindNames(const Column& column, const Enumerations& enumerations) {
  if (!column.isEnum) return nullptr;
  const auto found = enumerations.find(column.EnumName());
  return found == enumerations.end() ? nullptr : &found->second;
}

std::string Join(const Names& names) {
  std::string all;
  for (auto& name : names) all += (all.empty() ? "" : ", ") + name;
  return all;
}

// ---- cells

template <class T> bool IsNumber(const std::string& text) {
  T number{};
  const bool hasPlus = text.starts_with('+') && !text.starts_with("+-");
  const char* const textStart = text.data() + (hasPlus ? 1 : 0);
  const char* const textEnd = text.data() + text.size();
  const auto [end, error] = std::from_chars(textStart, textEnd, number);
  return error == std::errc() && end == textEnd && std::isfinite(double(number));
}

// text: a cell, or an item of a cell that contains a list
bool IsValid(const std::string& text, const Column& column, const Names* names) {
  // An empty cell is read as NULL_, which not every enumeration has. In a list, it stands for no items.
  const bool needsNullEnumerator = column.isEnum && !column.isList;
  if (text.empty() && !needsNullEnumerator) return true;
  if (column.isEnum) return !names || names->contains(EnumeratorName(text)) || IsNumber<int>(text);
  if (column.type == "bool") return text == "true" || text == "false";
  if (column.type == "int" || column.type == "long") return IsNumber<int>(text);  // a "long" becomes an int, too: see Code.cpp
  return column.type != "float" || IsNumber<float>(text);
}

void CheckColumn(const Sheet& sheet, size_t index, const Enumerations& enumerations) {
  const Column& column = sheet.columns[index];
  const Names* const names = FindNames(column, enumerations);
  CheckCells(sheet, index, [&](int line, const std::string& cell) {
    for (auto& item : ItemsOf(column, cell)) {
      if (IsValid(item, column, names)) continue;
      const std::string validValues = names ? "; valid values: " + Join(*names) : "";
      ReportError(sheet.file, line, column.member + ": \"" + item + "\" is not a valid " + column.type + validValues);
    }
  });
}

}  // namespace

void CheckValues(const std::vector<Document>& documents, const std::filesystem::path& src) {
  const Enumerations enumerations = ReadAllEnumerations(src);
  for (auto& document : documents)
    for (auto& sheet : document.sheets)
      for (size_t i = 0; i < sheet.columns.size(); ++i) CheckColumn(sheet, i, enumerations);
}
