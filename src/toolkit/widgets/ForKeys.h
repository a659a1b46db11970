#pragma once
#include "game/data/Sheet.h"

bool IsPlayedWithKeys();  // as engine::Input says

// A text that tells what fingers do may have a twin for who plays with keys and mouse: a row with "_Keys" behind its id.
template <class R, class Base> Row<Base> ForKeys(const Sheet<R>& sheet, Row<Base> row) {
  const Row<R> twin = row && IsPlayedWithKeys() ? sheet.Item(row->id + "_Keys") : nullptr;
  return twin ? Row<Base>(twin) : row;
}
