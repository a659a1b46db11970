/*
 * Finds the gold pack whose product is the given one by scanning the sheet.
 */
#include "game/data/sheets/common/GoldPacks.h"

Row<DGoldPack> DGoldPack::GetGoldPackByIAPID(Row<DIAP> product) {
  for (Row<DGoldPack> pack : Data_Common::GoldPacks())
    if (pack->iap == product) return pack;
  return nullptr;
}
