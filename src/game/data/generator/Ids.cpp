// Checks that ids which sheets contain as text exist in the sheets to which they refer: see src/game/data/sheets/ids.txt.
#include <fnmatch.h>
#include <algorithm>
#include <set>
#include <sstream>
#include "game/data/generator/Source.h"

namespace {

// "restrictedCar car = cars.car": the columns restrictedCar and car, of any sheet, contain ids of the sheet cars.car. The sheet
// "parts" stands for looks, which contain ids of several sheets: "Car=suv;Paint=…".
struct Rule {
  std::vector<std::string> members, sheets;
};

class IdChecker {
 public:
  IdChecker(const std::vector<Document>& documents, const std::filesystem::path& file) {
    for (auto& document : documents)
      for (auto& sheet : document.sheets) sheets[sheet.folder + "." + sheet.field] = &sheet;
    for (auto& line : ReadLines(file)) ReadLine(file, line);
  }

  void CheckSheet(const Sheet& sheet) const {
    for (size_t i = 0; i < sheet.columns.size(); ++i) {
      const Column& column = sheet.columns[i];
      if (column.refersTo || column.isEnum || column.type == "int") continue;  // such columns have no ids as text
      for (auto& rule : rules)
        if (std::ranges::count(rule.members, column.member)) CheckColumn(sheet, i, rule);
    }
  }

 private:
  // A line is either a rule or an id that needs no row.
  void ReadLine(const std::filesystem::path& file, const Line& line) {
    const size_t equals = line.text.find(" = ");
    if (equals == line.text.npos) {
      idsWithoutRow.insert(line.text);
      return;
    }
    const Rule rule{Split(line.text.substr(0, equals), ' '), Split(line.text.substr(equals + 3), ' ')};
    for (auto& sheet : rule.sheets)
      if (sheet != "parts" && !sheets.contains(sheet)) return ReportError(file, line.number, "unknown sheet: " + sheet);
    rules.push_back(rule);
  }

  void CheckColumn(const Sheet& sheet, size_t index, const Rule& rule) const {
    const Column& column = sheet.columns[index];
    if (column.constant) return CheckCell({sheet.file, column.constantLine}, column, *column.constant, rule);
    for (auto& row : sheet.rows) CheckCell({sheet.file, row.line}, column, row.cells[index], rule);
  }

  struct Place {  // where a cell is, for error messages
    const std::filesystem::path& file;
    int line;
  };

  void CheckCell(const Place& place, const Column& column, const std::string& rawCell, const Rule& rule) const {
    const std::string cell = Unescape(rawCell);
    if (rule.sheets[0] == "parts") return CheckParts(place, cell);
    for (auto& id : ItemsOf(column, cell)) CheckId(place, id, rule.sheets);
  }

  void CheckParts(const Place& place, std::string cell) const {
    std::ranges::replace(cell, '\n', ';');
    for (auto& part : Split(cell, ';')) {
      if (part.empty()) continue;
      const size_t equals = part.find('=');
      std::string type = part.substr(0, equals);
      std::ranges::transform(type, type.begin(), ::tolower);
      if (equals == part.npos || !sheets.contains("cars." + type))
        ReportError(place.file, place.line, "\"" + part + "\" is not a car part");
      else CheckId(place, part.substr(equals + 1), {"cars." + type});
    }
  }

  // The id can contain "*" for any characters.
  static bool HasRow(const Sheet& sheet, const std::string& id) {
    return std::ranges::any_of(sheet.rows, [&](auto& row) { return fnmatch(id.c_str(), row.cells[0].c_str(), 0) == 0; });
  }

  // Reports an error if none of the sheets has a row with that id. A sheet without a file counts as if it had the row.
  void CheckId(const Place& place, const std::string& id, const std::vector<std::string>& sheetNames) const {
    if (id.find_first_not_of(' ') == id.npos || idsWithoutRow.contains(id)) return;
    std::string names;
    for (auto& name : sheetNames) {
      const Sheet& other = *sheets.at(name);
      if (!other.hasFile || HasRow(other, id)) return;
      names += (names.empty() ? "" : " nor ") + name;
    }
    ReportError(place.file, place.line, "no row \"" + id + "\" in " + names);
  }

  std::map<std::string, const Sheet*> sheets;
  std::vector<Rule> rules;
  std::set<std::string> idsWithoutRow;
};

}  // namespace

void CheckIds(const std::vector<Document>& documents, const std::filesystem::path& folder) {
  IdChecker checker(documents, folder / "ids.txt");
  for (auto& document : documents)
    for (auto& sheet : document.sheets) checker.CheckSheet(sheet);
}
