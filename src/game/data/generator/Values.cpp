// Checks for cells that the game couldn't parse at its start: numbers, booleans, and names of enumerators. For the rules, see
// game/data/Cells.h.
#include <charconv>
#include <cmath>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>
#include "game/data/generator/Source.h"

namespace {

using Names = std::set<std::string>;

// Returns all enumerations declared with ENUM below src/, such as "eCarType", with their names. Several classes may have one with
// the same name.
std::map<std::string, Names> ReadEnumerations(const std::filesystem::path& src) {
  static const std::regex declaration(R"(\bENUM(?:_IN_CLASS)?\(\s*(\w+),([^)]*)\))"), comment("//[^\n]*"),
      name(R"((?:^|,)\s*(\w+?)_?\s*(?=[=,]|$))");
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

bool IsNumber(const std::string& text, bool isInteger) {
  double number = 0;
  const char* const textEnd = text.data() + text.size();
  const auto [end, error] = std::from_chars(text.data() + text.starts_with('+'), textEnd, number);
  return error == std::errc() && end == textEnd && std::isfinite(number) && (!isInteger || text.find_first_of(".e") == text.npos);
}

// "Time Trial" gives TimeTrial, and an empty text gives NULL.
bool IsEnumerator(const std::string& text, const Names& names) {
  std::string name;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == ' ') continue;
    const bool isWordStart = i > 0 && text[i - 1] == ' ';
    name += isWordStart ? char(std::toupper(text[i])) : text[i];
  }
  return names.count(text.empty() ? "NULL" : name) || IsNumber(text, true);
}

// Returns the valid names for the column's cells; null if it isn't an enumeration, or an unknown one.
const Names* NamesFor(const Column& column, const std::map<std::string, Names>& enumerations) {
  if (!column.isEnum) return nullptr;
  const auto found = enumerations.find("e" + std::string(1, char(std::toupper(column.type[0]))) + column.type.substr(1));
  return found == enumerations.end() ? nullptr : &found->second;
}

bool IsValidCell(const Column& column, const std::string& cell, const Names* names) {
  if (cell.empty() && (column.isList || !column.isEnum)) return true;
  if (column.isEnum) return !names || IsEnumerator(cell, *names);
  if (column.type == "bool") return cell == "true" || cell == "false";
  if (column.type == "int" || column.type == "long") return IsNumber(cell, true);
  return column.type != "float" || IsNumber(cell, false);
}

std::string JoinNames(const Names& names) {
  std::string all;
  for (auto& name : names) all += (all.empty() ? "" : ", ") + name;
  return all;
}

}  // namespace

void CheckValues(const std::vector<Document>& documents, const std::filesystem::path& src) {
  const auto enumerations = ReadEnumerations(src);
  for (auto& document : documents)
    for (auto& sheet : document.sheets)
      for (size_t i = 0; i < sheet.columns.size(); ++i) {
        const Column& column = sheet.columns[i];
        const Names* const names = NamesFor(column, enumerations);
        for (auto& row : sheet.rows) {
          if (column.constant && &row != &sheet.rows[0]) break;
          for (auto& cell : ItemsOf(column, row.cells[i])) {
            if (IsValidCell(column, cell, names)) continue;
            const std::string validValues = names ? "; valid values: " + JoinNames(*names) : "";
            ReportError(sheet.file, column.constant ? 1 : row.line,
                column.member + ": \"" + cell + "\" is not a valid " + column.type + validValues);
          }
        }
      }
}
