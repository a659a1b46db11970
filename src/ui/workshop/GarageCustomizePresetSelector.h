#pragma once
#include <optional>
#include <vector>
#include "toolkit/lists/InfiniteScrollers.h"
#include "ui/workshop/GarageCustomizeUIGroup.h"

class FavouritePreset;
class KovraButton;

// A slot for a complete look of the car. There are four kinds of slots, which have these fields:
//   the car's original look          Look
//   a look that the player saved     Look, Favourite, PresetIndex
//   an empty slot                    none
//   a slot for sale                  PurchaseCost
struct PresetData {
  int Number = 0;  // shown on the slot, from 1
  std::optional<KovraEngine::Vehicles::VehicleDescriptor> Look;
  engine::Shared<FavouritePreset> Favourite;
  std::optional<int> PresetIndex;   // index among the saved looks
  std::optional<int> PurchaseCost;  // gold
};

// Complete looks of the car: the original one, those that the player has saved, empty slots, and one slot for sale.
class GarageCustomizePresetSelector : public GarageCustomizeUIGroup {
 public:
  void RefreshData();
  void ScrollToLastItem();  // scrolls to the last look, so that a slot that was just bought is visible beside it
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

// The button of a slot.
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
  void ShowLook(const PresetData& preset);

  // ---- a slot for sale
  engine::Ref<engine::SceneObject> lockedContainer;
  engine::Ref<engine::TextLabel> txtSlotGoldPrice;

  // ---- any other slot
  engine::Ref<engine::SceneObject> unlockedContainer;
  engine::Ref<engine::SceneObject> free;  // visible in an empty slot
  engine::Ref<engine::RawImage> thumbnailImage;
  engine::Ref<engine::SceneObject> itemNumberBG;
  engine::Ref<engine::TextLabel> txtItemNumber;
  engine::Ref<KovraButton> btnDelete;
  engine::Ref<engine::SceneObject> highlight;
};
