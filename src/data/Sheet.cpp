/*
 * Builds a sheet's rows from its compiled text and finds them by id. Init cuts one cell per label,
 * each closed by cellEnd, and lets Read fill a new row; a sheet with rows is left alone.
 */
#include "data/Sheet.h"

void SheetBase::Init() {
  if (!slots.empty()) return;
  std::vector<std::string_view> cells(labels.size());
  for (std::string_view rest = compiled; !rest.empty();) {
    for (auto& cell : cells) {
      size_t end = rest.find(cellEnd);
      cell = rest.substr(0, end);
      rest.remove_prefix(end + 1);
    }
    DData& row = Add();
    Read(row, Cells::Source::Program, cells);
    // Listed before its own Init runs, so that Init can already find it.
    slots.push_back(&row);
    row.Init();
  }
}

void SheetBase::Read(DData& row, Cells::Source source, std::span<const std::string_view> cells) {
  Cells reader(source, cells);
  try {
    Read(row, reader);
  } catch (const std::invalid_argument& e) {
    throw std::invalid_argument(std::string(name) + ", row \"" + std::string(cells[0]) + "\", column \"" +
                                std::string(labels[reader.Column()]) + "\": " + e.what());
  }
}

DData* SheetBase::Find(std::string_view id) const {
  for (DData* row : slots) if (row->id == id) return row;
  return nullptr;
}
