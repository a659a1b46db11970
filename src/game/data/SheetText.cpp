#include "game/data/SheetText.h"
#include <charconv>
#include <map>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace {

using GridRow = std::map<int, std::string>;  // by column
constexpr int maxColumns = 104;              // A to CZ

struct CellReference {
  int row, column;  // from 0
};

CellReference ReadReference(std::string_view cell) {  // "B12"
  constexpr size_t maxLetters = 3;  // one more than valid columns have, so that longer names are recognised as errors
  int column = 0, row = 0;
  size_t letterCount = 0;
  for (char c : cell.substr(0, maxLetters)) {
    if (c < 'A' || c > 'Z') break;
    column = column * 26 + c - 'A' + 1;
    ++letterCount;
  }
  std::string_view digits = cell.substr(letterCount);
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), row);
  if (column < 1 || column > maxColumns || row < 1 || error != std::errc() || end != digits.data() + digits.size())
    throw std::invalid_argument("\"" + std::string(cell) + "\" isn't a valid cell name");
  return {row - 1, column - 1};
}

// Reads cells from JSON such as {"feed": {"entry": [{"title": {"$t": "B12"}, "content": {"$t": "5"}}]}}. Returns them by row, in a
// map: otherwise, a single cell in row 2,000,000,000 would fill the memory.
std::map<int, GridRow> ReadGrid(std::string_view text) {
  size_t first = text.find('{'), last = text.rfind('}');
  // Leaves out the script call around the JSON.
  if (first != text.npos && last != text.npos && last > first) text = text.substr(first, last + 1 - first);
  std::map<int, GridRow> grid;
  try {
    nlohmann::json sheet = nlohmann::json::parse(text);
    for (auto& entry : sheet.at("feed").at("entry")) {
      auto [row, column] = ReadReference(entry.at("title").at("$t").get_ref<const std::string&>());
      grid[row][column] = entry.at("content").at("$t").get<std::string>();
    }
  } catch (const nlohmann::json::exception& e) {
    throw std::invalid_argument(e.what());
  }
  return grid;
}

bool IsDataRow(const GridRow& row) {
  bool isEmpty = std::all_of(row.begin(), row.end(), [](auto& cell) { return cell.second.empty(); });
  const auto& [firstColumn, firstCell] = *row.begin();
  return firstColumn == 0 && !isEmpty && !firstCell.starts_with("//");
}

}  // namespace

std::vector<std::vector<std::string>> ReadSheetText(std::string_view text, size_t columns) {
  std::map<int, GridRow> grid = ReadGrid(text);
  std::erase_if(grid, [](auto& row) { return !IsDataRow(row.second); });
  if (grid.empty()) throw std::invalid_argument("no header row");

  std::vector<int> dataColumns;
  for (auto& [column, label] : grid.begin()->second)
    if (!label.starts_with("//")) dataColumns.push_back(column);
  if (dataColumns.size() < columns)
    throw std::invalid_argument(std::to_string(dataColumns.size()) + " columns instead of " + std::to_string(columns));
  dataColumns.resize(columns);  // ignores columns that this version of the game doesn't know

  std::vector<std::vector<std::string>> rows;
  for (auto row = std::next(grid.begin()); row != grid.end(); ++row) {
    auto& cells = rows.emplace_back();
    for (int column : dataColumns) {
      auto cell = row->second.find(column);
      cells.push_back(cell == row->second.end() ? "" : cell->second);
    }
  }
  return rows;
}
