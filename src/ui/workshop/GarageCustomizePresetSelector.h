#pragma once
#include <optional>
#include <vector>
#include "toolkit/lists/InfiniteScrollers.h"
#include "ui/workshop/GarageCustomizeUIGroup.h"

class FavouritePreset;
class KovraButton;

// A slot for a complete look of the car. What is set depends on the kind of slot:
//   the car's original look          Look
//   a look that the player saved     PresetIndex, Favourite, Look
//   an empty slot                    PresetIndex
//   a slot for sale                  PurchaseCost
struct PresetData {
  std::optional<int> PresetIndex;  // index among the player's own slots
  std::optional<KovraEngine::Vehicles::VehicleDescriptor> Look;
  engine::Shared<FavouritePreset> Favourite;
  std::optional<int> PurchaseCost;  // gold
};

// Complete looks of the car: the original one, those that the player has saved, empty slots, and one slot for sale.
class GarageCustomizePresetSelector : public GarageCustomizeUIGroup {
 public:
  void RefreshData();
  void ScrollToLastItem();  // scrolls to the last look, beside which a slot that was just bought is visible
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnUnbinding(engine::Shared<UserCarData> car) override { car->UnloadFavouriteThumbnails(); }
  void OnActivated() override { RefreshData(); }

 private:
  void AddSlots(const UserCarData& car);
  void SelectCurrentLook();
  void OnPresetSelected(ScrollerData entry);
  engine::Ref<InfiniteSmoothScroller> m_Scroller;
  std::vector<engine::Shared<PresetData>> mPresets;
};

// A slot in the list: it shows a look, is empty, or is for sale.
class PresetScrollItem : public BaseScrollerItem {
 public:
  bool OnSelected(bool selected) override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  void OnClicked();
  void OnDeleteClicked();
  engine::Ref<engine::SceneObject> lockedContainer;    // for a slot for sale
  engine::Ref<engine::SceneObject> unlockedContainer;  // for all other slots
  engine::Ref<engine::SceneObject> free;               // for a slot without a look
  engine::Ref<engine::SceneObject> itemNumberBG;
  engine::Ref<engine::SceneObject> highlight;
  engine::Ref<engine::RawImage> thumbnailImage;
  engine::Ref<engine::TextLabel> txtItemNumber;
  engine::Ref<engine::TextLabel> txtSlotGoldPrice;
  engine::Ref<KovraButton> btnDelete;
};
