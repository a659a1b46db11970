#include "server/Tables.h"
#include <algorithm>
#include <charconv>
#include <mutex>
#include <stdexcept>

namespace server {

static std::vector<std::string> Split(std::string_view text, char at) {
  std::vector<std::string> parts;
  for (size_t end; (end = text.find(at)) != text.npos; text.remove_prefix(end + 1)) parts.emplace_back(text.substr(0, end));
  parts.emplace_back(text);
  return parts;
}

// The first line has "type member" or "label=member" for each column; "=member<tab>cell" stands for all rows.
Table::Table(std::string_view text) {
  for (auto& line : Split(text, '\n')) {
    if (line.empty() || line.starts_with("//")) continue;
    auto cells = Split(line, '\t');
    if (members.empty()) {
      for (auto& label : cells) members.push_back(label.substr(label.find_last_of("= +") + 1));
    } else if (line[0] == '=') {
      const std::string member = cells.at(0).substr(1);
      constants[member] = cells.at(1);
      std::erase(members, member);
    } else {
      rows.push_back(std::move(cells));
    }
  }
}

const Table& Table::Of(std::string_view sheet) {
  static std::mutex mutex;                             // of several servers in one program
  static std::map<std::string, Table, std::less<>> tables;
  std::lock_guard lock(mutex);
  if (const auto known = tables.find(sheet); known != tables.end()) return known->second;
  const auto text = sheetTexts.find(sheet);
  if (text == sheetTexts.end()) throw std::logic_error("cmake/server.cmake doesn't name the sheet " + std::string(sheet));
  return tables.emplace(sheet, Table(text->second)).first->second;
}

Table::Row Table::Find(std::string_view id) const {
  const auto found = std::ranges::find_if(rows, [&](auto& cells) { return cells[0] == id; });
  return {this, found == rows.end() ? nullptr : &*found};
}

std::vector<Table::Row> Table::Rows() const {
  std::vector<Row> all;
  for (auto& cells : rows) all.push_back({this, &cells});
  return all;
}

const std::string& Table::Row::operator[](std::string_view member) const {
  static const std::string none;
  if (!cells) return none;
  const auto column = size_t(std::ranges::find(table->members, member) - table->members.begin());
  if (column < cells->size()) return (*cells)[column];
  const auto constant = table->constants.find(member);
  return constant == table->constants.end() ? none : constant->second;
}

double Table::Row::Number(std::string_view member) const {
  const std::string& cell = (*this)[member];
  double number = 0;
  std::from_chars(cell.data(), cell.data() + cell.size(), number);
  return number;
}

std::vector<std::string> Table::Row::List(std::string_view member) const {
  const std::string& cell = (*this)[member];
  return cell.empty() ? std::vector<std::string>() : Split(cell, ',');
}

}  // namespace server
