#pragma once
#include "engine/core/Pointers.h"

bool IsPlayedWithKeys();  // as engine::Input says

// A text that tells what fingers do may have a twin for whoever plays with keys and mouse: a row with "_Keys" behind its id.
template <class Sheet, class Base> engine::Row<Base> ForKeys(const Sheet& sheet, engine::Row<Base> row) {
  if (!row || !IsPlayedWithKeys()) return row;
  const auto twin = sheet.Item(row->id + "_Keys");
  return twin ? engine::Row<Base>(twin) : row;
}
