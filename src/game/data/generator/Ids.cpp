// Checks that ids which sheets contain as text exist in the sheets to which they refer: see src/game/data/sheets/ids.txt.
#include <fnmatch.h>
#include <algorithm>
#include <set>
#include <sstream>
#include "game/data/generator/Source.h"

namespace {

// Columns with these members contain ids of rows of these sheets. "parts" stands for looks: "Car=suv;Paint=…".
struct Rule {
  std::vector<std::string> members, sheets;
};

class IdChecker {
 public:
  IdChecker(const std::vector<Document>& documents, const std::filesystem::path& file) {
    for (auto& document : documents)
      for (auto& sheet : document.sheets) sheets[sheet.folder + "." + sheet.field] = &sheet;
    for (auto& [number, text] : ReadLines(file)) {
      size_t equals = text.find(" = ");
      if (equals == text.npos) exceptions.insert(text);
      else rules.push_back({Split(text.substr(0, equals), ' '), Split(text.substr(equals + 3), ' ')});
      for (auto& sheet : equals == text.npos ? std::vector<std::string>() : rules.back().sheets)
        if (sheet != "parts" && !sheets.count(sheet)) ReportError(file, number, "unknown sheet: " + sheet);
    }
  }

  void Check(const Sheet& sheet) const {
    for (size_t i = 0; i < sheet.columns.size(); ++i) {
      const Column& column = sheet.columns[i];
      if (column.refersTo || column.isEnum || column.type == "int") continue;
      for (auto& rule : rules) {
        if (std::count(rule.members.begin(), rule.members.end(), column.member)) CheckColumn(sheet, i, rule);
      }
    }
  }

 private:
  void CheckColumn(const Sheet& sheet, size_t column, const Rule& rule) const {
    for (auto& row : sheet.rows) {
      std::string cell = Unescape(row.cells[column]);
      if (rule.sheets[0] == "parts") CheckParts(sheet, row, cell);
      else
        for (auto& id : sheet.columns[column].isList ? Split(cell, ',') : std::vector{cell}) Check(sheet, row, id, rule.sheets);
    }
  }

  void CheckParts(const Sheet& sheet, const SheetRow& row, std::string cell) const {
    std::replace(cell.begin(), cell.end(), '\n', ';');
    for (auto& part : Split(cell, ';')) {
      if (part.empty()) continue;
      std::string type = part.substr(0, part.find('='));
      std::transform(type.begin(), type.end(), type.begin(), ::tolower);
      if (part.find('=') == part.npos || !sheets.count("cars." + type))
        ReportError(sheet.file, row.line, "\"" + part + "\" is not a car part");
      else Check(sheet, row, part.substr(part.find('=') + 1), {"cars." + type});
    }
  }

  void Check(const Sheet& sheet, const SheetRow& row, const std::string& id, const std::vector<std::string>& sheetNames) const {
    if (id.find_first_not_of(' ') == id.npos || exceptions.count(id)) return;
    std::string names;
    for (auto& name : sheetNames) {
      const Sheet& other = *sheets.at(name);
      if (!other.hasFile || std::any_of(other.rows.begin(), other.rows.end(), [&](auto& r) {
            return fnmatch(id.c_str(), r.cells[0].c_str(), 0) == 0;
          }))
        return;
      names += (names.empty() ? "" : " nor ") + name;
    }
    ReportError(sheet.file, row.line, "no row \"" + id + "\" in " + names);
  }

  std::map<std::string, const Sheet*> sheets;
  std::vector<Rule> rules;
  std::set<std::string> exceptions;
};

}  // namespace

void CheckIds(const std::vector<Document>& documents, const std::filesystem::path& folder) {
  IdChecker checker(documents, folder / "ids.txt");
  for (auto& document : documents)
    for (auto& sheet : document.sheets) checker.Check(sheet);
}
