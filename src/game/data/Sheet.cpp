#include "game/data/Sheet.h"
#include "engine/core/Log.h"
#include "game/data/CellEnd.h"
#include "game/data/Cells.h"
#include "game/data/SheetText.h"

SheetBase::SheetBase(std::string_view name, std::span<const std::string_view> labels, std::string_view rows)
    : name(name), labels(labels), compiledRows(rows) {}
SheetBase::~SheetBase() = default;

void SheetBase::Init() {
  if (!slots.empty()) return;
  std::string_view rest = compiledRows;
  while (!rest.empty()) TakeCompiledRow(rest);
}

void SheetBase::TakeCompiledRow(std::string_view& rest) {
  std::vector<std::string_view> cells;
  for (size_t i = 0; i < labels.size(); ++i) {
    const size_t end = rest.find(cellEnd);
    cells.push_back(rest.substr(0, end));
    rest.remove_prefix(end + 1);
  }
  Add();
  ReadRow(*slots.back(), {Cells::Source::Program, cells});
  slots.back()->Init();
}

// Splits a worksheet into cells. Also parses them all into a row that is thrown away: if one is invalid, this throws before Reload
// has changed anything.
std::vector<std::vector<std::string>> SheetBase::ReadTexts(std::string_view sheetText) const {
  std::vector<std::vector<std::string>> texts;
  try {
    texts = ReadSheetText(sheetText, labels.size());
  } catch (const std::invalid_argument& e) {
    throw std::invalid_argument(std::string(name) + ": " + e.what());
  }
  const std::unique_ptr<DData> scratchRow(Make());
  for (auto& row : texts) {
    const std::vector<std::string_view> cells(row.begin(), row.end());
    ReadRow(*scratchRow, {Cells::Source::Spreadsheet, cells});
  }
  return texts;
}

void SheetBase::Reload(std::string_view sheetText, engine::Callback<> onCallLoaded) {
  const auto texts = ReadTexts(sheetText);
  std::vector<std::vector<std::string_view>> rows;
  for (auto& cells : texts) rows.emplace_back(cells.begin(), cells.end());

  if (int(rows.size()) != Length())
    engine::LogWarning("Tabulor: Row mismatch, loaded data contains " + std::to_string(rows.size()) +
        " rows wheras the compiled code expects " + std::to_string(Length()) + " rows");
  slots.resize(std::min(rows.size(), slots.size()));
  while (slots.size() < rows.size()) Add();
  for (size_t i = 0; i < rows.size(); ++i) {
    ReadRow(*slots[i], {Cells::Source::Spreadsheet, rows[i]});
    slots[i]->Init();
  }
  onCallLoaded();
}

void SheetBase::ReadRow(DData& row, Cells cells) const {
  try {
    Read(row, cells);
  } catch (const std::invalid_argument& e) {
    throw std::invalid_argument(std::string(name) + ", row \"" + std::string(cells.First()) + "\", column \"" +
        std::string(labels[cells.Column()]) + "\": " + e.what());
  }
}

void SheetBase::Add() {
  if (slots.size() == allRows.size()) allRows.emplace_back(Make());  // otherwise, a reload has dropped the row of this slot
  slots.push_back(allRows[slots.size()].get());
}

DData* SheetBase::Compiled(int slot) const { return allRows.at(size_t(slot)).get(); }

DData* SheetBase::Find(std::string_view id) const {
  for (DData* row : slots)
    if (row->id == id) return row;
  return nullptr;
}
