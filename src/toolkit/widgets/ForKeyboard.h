#pragma once
#include "engine/core/Pointers.h"

bool UsesKeyboard();  // as detected by engine::Input

// Returns the text for players with keyboard and mouse if there is one, else the row itself. Texts that describe touch gestures may
// have such a variant, in a row with "_Keys" after their ID.
template <class Sheet, class Base> engine::Row<Base> ForKeyboard(const Sheet& sheet, engine::Row<Base> row) {
  if (!row || !UsesKeyboard()) return row;
  const auto keysRow = sheet.Item(row->id + "_Keys");
  return keysRow ? engine::Row<Base>(keysRow) : row;
}
