#include "game/data/sheets/common/GoldPacks.h"

Row<DGoldPack> DGoldPack::GetGoldPackByIAPID(Row<DIAP> diap) {
  for (Row<DGoldPack> pack : Data_Common::GoldPacks())
    if (pack->iap == diap) return pack;
  return nullptr;
}
