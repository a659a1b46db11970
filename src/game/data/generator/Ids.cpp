// Checks that ids which sheets contain as text exist in the sheets to which they refer: see src/game/data/sheets/ids.txt.
#include <fnmatch.h>
#include <algorithm>
#include <functional>
#include <set>
#include "game/data/generator/Steps.h"

namespace {

// A line of ids.txt, such as "restrictedCar car = cars.car": the columns restrictedCar and car, of any sheet, contain ids of rows
// in the sheet cars.car.
struct Rule {
  std::vector<std::string> members;
  std::vector<std::string> sheets;
  bool hasParts = false;  // true for "= parts": the cells are looks of cars, such as "Car=suv;Paint=…", with ids of several sheets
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
    Rule rule;
    rule.members = Split(line.text.substr(0, equals), ' ');
    const std::string target = line.text.substr(equals + 3);
    if (target == "parts") rule.hasParts = true;
    else rule.sheets = Split(target, ' ');
    for (auto& sheet : rule.sheets)
      if (!sheets.contains(sheet)) return ReportError(file, line.number, "unknown sheet: " + sheet);
    rules.push_back(rule);
  }

  using Report = std::function<void(const std::string& problem)>;

  void CheckColumn(const Sheet& sheet, size_t index, const Rule& rule) const {
    CheckCells(sheet, index, [&](int line, const std::string& rawCell) {
      const Report report = [&](const std::string& problem) { ReportError(sheet.file, line, problem); };
      const std::string cell = Unescape(rawCell);
      if (rule.hasParts) return CheckParts(cell, report);
      for (auto& id : ItemsOf(sheet.columns[index], cell)) CheckId(id, rule.sheets, report);
    });
  }

  // cell: "Car=suv;Paint=…", with semicolons or line feeds between the parts
  void CheckParts(std::string cell, const Report& report) const {
    std::ranges::replace(cell, '\n', ';');
    for (auto& part : Split(cell, ';')) {
      if (part.empty()) continue;
      const size_t equals = part.find('=');
      std::string sheet = "cars." + part.substr(0, equals);
      std::ranges::transform(sheet, sheet.begin(), ::tolower);
      if (equals == part.npos || !sheets.contains(sheet)) report("\"" + part + "\" is not a car part");
      else CheckId(part.substr(equals + 1), {sheet}, report);
    }
  }

  // Reports a problem if none of the sheets has a row with that id. A sheet without a file counts as if it had the row.
  void CheckId(const std::string& id, const std::vector<std::string>& sheetNames, const Report& report) const {
    const bool isEmpty = id.find_first_not_of(' ') == id.npos;
    if (isEmpty || idsWithoutRow.contains(id)) return;
    std::string names;
    for (auto& name : sheetNames) {
      const Sheet& sheet = *sheets.at(name);
      if (!sheet.hasFile || HasRow(sheet, id)) return;
      names += (names.empty() ? "" : " or ") + name;
    }
    report("no row \"" + id + "\" in " + names);
  }

  // The id can contain "*" for any text.
  static bool HasRow(const Sheet& sheet, const std::string& id) {
    return std::ranges::any_of(sheet.rows, [&](auto& row) { return fnmatch(id.c_str(), row.cells[0].c_str(), 0) == 0; });
  }

  std::map<std::string, const Sheet*> sheets;  // by name: "cars.wing"
  std::vector<Rule> rules;
  std::set<std::string> idsWithoutRow;
};

}  // namespace

void CheckIds(const std::vector<Document>& documents, const std::filesystem::path& folder) {
  const IdChecker checker(documents, folder / "ids.txt");
  for (auto& document : documents)
    for (auto& sheet : document.sheets) checker.CheckSheet(sheet);
}
