#include "ui/store/SalePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Store.h"
#include "toolkit/assets/AssetBundles.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StorePress.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace UI::Store;

namespace UI::Popups {

REGISTER(SalePopup);

static constexpr const char* backgroundName = "SpecialEvent_Background";

void SalePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(panel);
  FIELD(title);
  FIELD(subtitle);
  FIELD(salesHolder);
  FIELD(storeCaseToClone);
  FIELD(storeCardToClone);
  FIELD(storeCashToClone);
  FIELD(background);
  CALL(ClosePopup);
}

Ref<SalePopup> SalePopup::ShowSalePopup(const Items& storeItemsForSale, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<SalePopup>(UIPopupType::SalePopup);
  if (!popup) return CouldNotCreatePopup(closed);
  popup->Initialize(storeItemsForSale, std::move(closed));
  return popup;
}

void SalePopup::Initialize(const Items& items, ClosedCallback closed) {
  OnInitialise(std::move(closed));
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, backgroundName));
  if (!look.bundle.empty())
    AssetBundleManager::LoadAssetAsync<Texture>(To<&SalePopup::ShowSeason>(this), backgroundName, look.bundle, look.url, look.hash);
  title->Animate(0);
  subtitle->SetText(UICopy::Store_SpecialOffer()->copy());
  for (auto& item : items)
    if (shown < maxDisplayedItems && Show(item)) ++shown;
  for (Ref<SceneObject> original : {storeCaseToClone->object, storeCardToClone->object, storeCashToClone->object})
    original->SetActive(false);
  FitPanel(IsPortrait());
  ResponsiveOrientationTrigger::OnChanged.Add<&SalePopup::FitPanel>(this);
}

// The template's width is that for the maximum number of items.
void SalePopup::FitPanel(bool) {
  constexpr float minWidth = 768;  // units; the title has to fit beside the button
  const float width = panel->Width() * float(shown) / maxDisplayedItems;
  panel->SetSize(0, std::max(width, minWidth));
}

void SalePopup::ShowSeason(Ref<Texture> picture) {
  if (!picture || IsDestroyed()) return;
  Assets::UnloadResourcesTexture(background);
  background->SetTexture(picture);
}

Ref<BaseScrollerItem> SalePopup::Show(const Shared<StoreItemData>& item) {
  const auto add = [this](Ref<StoreScrollItem> original, const ScrollerData& data) {
    const auto entry = original->object->Copy(salesHolder)->Get<StoreScrollItem>();
    entry->SetData(data);
    presses.push_back(entry->Button()->onClick.Add([entry] {
      if (!StorePress::IsTooSoon()) StorePress::Open(entry);
    }));
    return entry;
  };
  if (const auto aCase = std::dynamic_pointer_cast<StoreCaseItemData>(item))
    return add(storeCaseToClone, Shared<StoreCaseItemData>(aCase));
  if (const auto card = std::dynamic_pointer_cast<StoreCardItemData>(item))
    return add(storeCardToClone, Shared<StoreCardItemData>(card));
  if (const auto cash = std::dynamic_pointer_cast<StoreCashItemData>(item))
    return add(storeCashToClone, Shared<StoreCashItemData>(cash));
  return nullptr;
}

void SalePopup::AtDestruction() {
  Assets::UnloadResourcesTexture(background);
  AssetBundleManager::UnloadBundle(look.bundle, true);
  UIPopupBase::AtDestruction();
}

}  // namespace UI::Popups
