#pragma once
#include "engine/core/Pointers.h"

bool IsPlayedWithKeys();  // as detected by engine::Input

// Returns the text for players with keyboard and mouse if there is one, else the row itself. Texts that describe touch gestures may
// have such a variant, in a row with "_Keys" after their ID.
template <class Sheet, class Base> engine::Row<Base> ForKeys(const Sheet& sheet, engine::Row<Base> row) {
  if (!row || !IsPlayedWithKeys()) return row;
  const auto twin = sheet.Item(row->id + "_Keys");
  return twin ? engine::Row<Base>(twin) : row;
}
