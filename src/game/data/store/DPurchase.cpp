/*
 * Searches the store's five sheets for an entry by product or by id, and loads the icons of
 * entries. Both searches share FindFirst and differ only in the test they pass to it. Icons are
 * files named after the entry's id.
 */
#include "game/data/store/DPurchase.h"
#include "game/data/sheets/common/Generic.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/data/sheets/common/StoreCases.h"
#include "game/data/sheets/common/Subscriptions.h"
#include "toolkit/assets/Assets.h"

engine::Ref<engine::Texture> DPurchase::GetIcon(const std::string& id) {
  return Assets::LoadTexture(ResourceDirectory::uiIAPIcons, id);
}

// Searches all entries of the store.
template <class Predicate> static Row<DPurchase> FindFirst(Predicate matches) {
  // The order matters if several entries match: the first one found wins, so gold packs come
  // before everything else and generic items last.
  const Rows<DPurchase> sheets[] = {
      Data_Common::GoldPacks().As<DPurchase>(),
      Data_Common::Subscriptions().As<DPurchase>(),
      Data_Common::StoreCases().As<DPurchase>(),
      Data_Common::OfferPacks().As<DPurchase>(),
      Data_Common::Generic().As<DPurchase>(),
  };
  for (const Rows<DPurchase>& sheet : sheets)
    for (Row<DPurchase> purchase : sheet)
      if (matches(*purchase)) return purchase;
  return nullptr;
}

Row<DPurchase> DPurchase::FindPurchaseForIAP(Row<DIAP> iap) {
  // Entries that cost cash or gold have a null product, so without this check a null iap would
  // match the first of them.
  return iap ? FindFirst([&](const DPurchase& purchase) { return purchase.iap == iap; }) : nullptr;
}

// ---- not called by the game yet

Row<DPurchase> DPurchase::FindPurchase(const std::string& purchaseID) {
  return purchaseID.empty() ? nullptr : FindFirst([&](const DPurchase& purchase) { return purchase.id == purchaseID; });
}
void DPurchase::GetIconAsync(engine::Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiIAPIcons, id, image);
}
