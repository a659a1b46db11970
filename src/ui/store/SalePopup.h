#pragma once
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
  void ShowSeason(engine::Ref<engine::Texture> picture);                          // null keeps the default picture
  engine::Ref<BaseScrollerItem> Show(const engine::Shared<StoreItemData>& item);  // null if it isn't sold here
  void FitPanel(bool isPortrait);
  int shown = 0;
  engine::Ref<engine::RectTransform> panel;
  engine::Ref<DynamicHeadline> title;
  engine::Ref<engine::TextLabel> subtitle;
  engine::Ref<engine::SceneObject> salesHolder;
  engine::Ref<Store::StoreCaseScrollItem> storeCaseToClone;
  engine::Ref<Store::StoreCardScrollItem> storeCardToClone;
  engine::Ref<Store::StoreCashScrollItem> storeCashToClone;
  engine::Ref<engine::RawImage> background;
  std::vector<engine::Subscription> presses;
  const UserStoreData::BundleInfo look = Storage::User().StoreData().SeasonalBundle();
};

}  // namespace UI::Popups
