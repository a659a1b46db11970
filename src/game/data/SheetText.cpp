#include "game/data/SheetText.h"
#include <charconv>
#include <map>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace {

using GridRow = std::map<int, std::string>;  // by column
constexpr int columnsInService = 104;        // A to CZ

struct Reference {
  int row, column;  // from 0
};

Reference ReadReference(std::string_view cell) {  // "B12"
  int column = 0, row = 0;
  size_t letters = 0;
  for (; letters < cell.size() && letters < 3 && cell[letters] >= 'A' && cell[letters] <= 'Z'; ++letters)
    column = column * 26 + cell[letters] - 'A' + 1;
  std::string_view digits = cell.substr(letters);
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), row);
  if (column < 1 || column > columnsInService || row < 1 || error != std::errc() || end != digits.data() + digits.size())
    throw std::invalid_argument("\"" + std::string(cell) + "\" is no cell");
  return {row - 1, column - 1};
}

std::map<int, GridRow> ReadGrid(std::string_view text) {  // a sparse map, since cells can claim to be in any row
  size_t first = text.find('{'), last = text.rfind('}');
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

bool IsKept(const GridRow& row) {
  bool isEmpty = std::all_of(row.begin(), row.end(), [](auto& cell) { return cell.second.empty(); });
  return row.begin()->first == 0 && !isEmpty && !row.begin()->second.starts_with("//");
}

}  // namespace

std::vector<std::vector<std::string>> ReadSheetText(std::string_view text, size_t columns) {
  std::map<int, GridRow> grid = ReadGrid(text);
  std::erase_if(grid, [](auto& row) { return !IsKept(row.second); });
  if (grid.empty()) throw std::invalid_argument("no header row");

  std::vector<int> kept;
  for (auto& [column, label] : grid.begin()->second)
    if (!label.starts_with("//")) kept.push_back(column);
  if (kept.size() < columns)
    throw std::invalid_argument(std::to_string(kept.size()) + " columns instead of " + std::to_string(columns));
  kept.resize(columns);

  std::vector<std::vector<std::string>> rows;
  for (auto row = std::next(grid.begin()); row != grid.end(); ++row) {
    auto& cells = rows.emplace_back();
    for (int column : kept) {
      auto cell = row->second.find(column);
      cells.push_back(cell == row->second.end() ? "" : cell->second);
    }
  }
  return rows;
}
