/*
 * Builds a popup from copies of three templates, one for each kind of item, and sizes the panel to
 * the number of copies. Initialize shows a default background at once and replaces it when the
 * season's picture arrives. A press on a copy goes through StoreItemActions, which opens the popup
 * that makes the sale. AtDestruction releases both the picture and the season's bundle.
 */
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
#include "ui/store/StoreItemActions.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace UI::Store;

namespace UI::Popups {

REGISTER(SalePopup);

static constexpr const char* backgroundName = "SpecialEvent_Background";  // the season's bundle uses this name, too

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

// Returns null if the popup can't be created. The closed callback isn't called then.
Ref<SalePopup> SalePopup::ShowSalePopup(const Items& storeItemsForSale, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<SalePopup>(UIPopupType::SalePopup);
  if (!popup) return nullptr;
  popup->Initialize(storeItemsForSale, std::move(closed));
  return popup;
}

void SalePopup::Initialize(const Items& items, ClosedCallback closed) {
  OnInitialise(std::move(closed));
  // Shown until the season's picture has been downloaded.
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, backgroundName));
  // Without a bundle for the season, the default background stays.
  if (!seasonalBundle.bundle.empty())
    AssetBundleManager::LoadAssetAsync<Texture>(backgroundName,
        {.name = seasonalBundle.bundle, .address = seasonalBundle.url, .hash = seasonalBundle.hash},
        To<&SalePopup::ShowSeasonalBackground>(this));
  title->Animate();
  subtitle->SetText(UICopy::Store_SpecialOffer()->copy());
  for (auto& item : items) {
    // Counts the entries that were added, not the items that were looked at. Of four items whose
    // second is of an unknown kind, the other three are shown.
    if (itemCount == maxDisplayedItems) break;
    const Ref<BaseScrollerItem> entry = AddItem(item);
    if (entry) ++itemCount;
  }
  for (Ref<SceneObject> itemTemplate : {storeCaseToClone->object, storeCardToClone->object, storeCashToClone->object})
    itemTemplate->SetActive(false);
  // Needs the final itemCount, so it comes after the loop.
  FitPanel(IsPortrait());
  ResponsiveOrientationTrigger::OnChanged.Add<&SalePopup::FitPanel>(this);
}

// Adapts the panel's width to the number of items. The template's width suits the maximum number. A rotation restores that width,
// so it has to be adapted again.
void SalePopup::FitPanel(bool /*isPortrait*/) {
  constexpr float minWidth = 768;  // units; the title has to fit beside the button
  // With a template width of 1500, three items keep 1500, two get 1000, and one would get 500 but
  // is raised to 768.
  const float width = panel->Width() * float(itemCount) / maxDisplayedItems;
  panel->SetWidth(std::max(width, minWidth));
}

void SalePopup::ShowSeasonalBackground(Ref<Texture> texture) {
  // The download may end after the popup has closed.
  if (!texture || IsDestroyed()) return;
  // The default picture has to be released while the background still refers to it. After
  // SetTexture, nothing here would lead to it any more.
  Assets::UnloadResourcesTexture(background);
  background->SetTexture(texture);
}

// The kind of the item decides on the template. The entries are added to salesHolder in the order
// of the list.
Ref<BaseScrollerItem> SalePopup::AddItem(const Shared<StoreItemData>& item) {
  const auto addCopy = [this](Ref<StoreScrollItem> itemTemplate, const ScrollerData& data) {
    const auto entry = itemTemplate->object->Copy(salesHolder)->Get<StoreScrollItem>();
    entry->SetData(data);
    pressSubscriptions.push_back(entry->Button()->onClick.Add([entry] {
      // TryAcceptPress comes first, since it also starts the waiting time. A second tap within
      // 1.74 s is dropped, even if it hits another entry, because all items share that time.
      if (StoreItemActions::TryAcceptPress()) StoreItemActions::OpenPurchasePopup(entry);
    }));
    return entry;
  };
  // The entries look for a Shared of exactly their own type, so std::shared_ptr is converted.
  if (const auto aCase = std::dynamic_pointer_cast<StoreCaseItemData>(item))
    return addCopy(storeCaseToClone, Shared<StoreCaseItemData>(aCase));
  if (const auto card = std::dynamic_pointer_cast<StoreCardItemData>(item))
    return addCopy(storeCardToClone, Shared<StoreCardItemData>(card));
  if (const auto cash = std::dynamic_pointer_cast<StoreCashItemData>(item))
    return addCopy(storeCashToClone, Shared<StoreCashItemData>(cash));
  return nullptr;
}

void SalePopup::AtDestruction() {
  Assets::UnloadResourcesTexture(background);
  AssetBundleManager::UnloadBundle(seasonalBundle.bundle, /*destroyInstances=*/true);
  UIPopupBase::AtDestruction();
}

}  // namespace UI::Popups
