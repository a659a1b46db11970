#pragma once
#include <vector>
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/store/StoreScrollItem.h"

class DynamicHeadline;

namespace UI::Store {
class StoreCardScrollItem;
class StoreCaseScrollItem;
class StoreCashScrollItem;
}  // namespace UI::Store

namespace UI::Popups {

// Announces up to three reduced items, and sells them.
class SalePopup : public UIPopupBase {
 public:
  using Items = std::vector<engine::Shared<StoreItemData>>;
  static engine::Ref<SalePopup> ShowSalePopup(const Items& storeItemsForSale, ClosedCallback closed);
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr int maxDisplayedItems = 3;
  void Initialize(const Items& items, ClosedCallback closed);
  void ShowSeasonalBackground(engine::Ref<engine::Texture> texture);                 // null keeps the default
  engine::Ref<BaseScrollerItem> AddItem(const engine::Shared<StoreItemData>& item);  // null unless it is a case, cards or cash
  void FitPanel(bool isPortrait);
  int itemCount = 0;
  engine::Ref<engine::RectTransform> panel;
  engine::Ref<DynamicHeadline> title;
  engine::Ref<engine::TextLabel> subtitle;
  engine::Ref<engine::SceneObject> salesHolder;

  // ---- copied for each item, then hidden
  engine::Ref<Store::StoreCaseScrollItem> storeCaseToClone;
  engine::Ref<Store::StoreCardScrollItem> storeCardToClone;
  engine::Ref<Store::StoreCashScrollItem> storeCashToClone;

  engine::Ref<engine::RawImage> background;
  std::vector<engine::Subscription> pressSubscriptions;
  // The download with the season's background picture. This is a copy, since the store may already use another download when the
  // popup unloads the picture.
  const UserStoreData::BundleInfo seasonalBundle = Storage::User().StoreData().SeasonalBundle();
};

}  // namespace UI::Popups
