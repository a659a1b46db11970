/*
 * Builds the list of complete looks and fits a chosen one to the car. RefreshData rebuilds all
 * slots from the car's data and hands them to the scroller, whose items draw them in InitData.
 * Choosing a look comes back through the scroller's callback, while buying and deleting go from an
 * item's own buttons to the workshop's interface.
 */
#include "ui/workshop/GarageCustomizePresetSelector.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/FavouritePreset.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCustomizePresetSelector);
REGISTER(PresetScrollItem);

void GarageCustomizePresetSelector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Scroller);
}

void GarageCustomizePresetSelector::AtCreation() {
  m_Scroller->onItemSelectedCallback = To<&GarageCustomizePresetSelector::OnPresetSelected>(this);
}

void GarageCustomizePresetSelector::RefreshData() {
  mPresets.clear();
  // Without a car the list is empty. SelectCurrentLook can still be called then, because its
  // search has no slot to test and so never reaches Data().
  if (Data()) AddSlots(*Data());
  m_Scroller->SetData(mPresets);
  SelectCurrentLook();
}

void GarageCustomizePresetSelector::AddSlots(const UserCarData& car) {
  const auto add = [this](PresetData slot) {
    // Taken before the slot is added, so the original look is 1. Empty slots are counted too, so a
    // saved look with PresetIndex 0 has the number 2.
    slot.Number = int(mPresets.size()) + 1;
    mPresets.push_back(MakeShared<PresetData>(std::move(slot)));
  };
  const std::string originalLook = car.DCar()->GetPresetSerializedDescriptor(car.InitialPreset());
  add({.Look = KovraEngine::Vehicles::VehicleDescriptor(originalLook)});
  for (int i = 0; i < car.GetAllowedFavouriteSlots(); ++i) {
    const Shared<FavouritePreset> favourite = car.GetFavourite(i);
    if (favourite) add({.Look = favourite->CustomiseData(), .Favourite = favourite, .PresetIndex = i});
    else add({});
  }
  if (car.IsFavouriteSlotPurchasable()) add({.PurchaseCost = car.GetNextFavouriteSlotCost()});
}

void GarageCustomizePresetSelector::SelectCurrentLook() {
  // The first match wins: if a saved look equals the original one, the original is selected.
  const auto current = std::ranges::find_if(
      mPresets, [&](auto& preset) { return preset->Look && preset->Look->LooksLike(Data()->CarCustomiseData()); });
  if (current == mPresets.end()) return;
  // The car already has this look. With the callback, OnPresetSelected would play its sound and
  // fit the look again.
  m_Scroller->SetSelected(ScrollerData(*current), SelectionCallback::Skip);
  m_Scroller->InstantFocusOnItem(int(current - mPresets.begin()));
}

void GarageCustomizePresetSelector::ScrollToLastItem() {
  // Searches from the end. With looks in slots 0 to 2 of 5, rend() - last is 3, so the scroller
  // goes to index 2.
  const auto last = std::find_if(mPresets.rbegin(), mPresets.rend(), [](auto& preset) { return bool(preset->Look); });
  m_Scroller->InstantFocusOnItem(int(mPresets.rend() - last) - 1);
}

void GarageCustomizePresetSelector::OnPresetSelected(ScrollerData entry) {
  const auto preset = entry.As<Shared<PresetData>>();
  if (!preset || !preset->Look || !Data()) return;
  Data_Audio::sounds().UIGaragePartsItemClick()->Play();
  Data()->SetVisualsChanged(*preset->Look, Vehicle());
}

// ---- a slot

void PresetScrollItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(lockedContainer);
  FIELD(unlockedContainer);
  FIELD(free);
  FIELD(itemNumberBG);
  FIELD(highlight);
  FIELD(thumbnailImage);
  FIELD(txtItemNumber);
  FIELD(txtSlotGoldPrice);
  FIELD(btnDelete);
}

void PresetScrollItem::AtCreation() {
  btnDelete->onClick.Add<&PresetScrollItem::OnDeleteClicked>(this);
  Button()->onClick.Add<&PresetScrollItem::OnClicked>(this);
}

static GarageCarViewCustomize& WorkshopOf(const PresetScrollItem& item) {
  return *item.object->Get<GarageCarViewCustomize>(Scope::Ancestors);
}

void PresetScrollItem::OnClicked() {
  if (Data<Shared<PresetData>>()->PurchaseCost) WorkshopOf(*this).ShowFavoriteSlotPurchasePopup();
}

void PresetScrollItem::OnDeleteClicked() {
  const std::optional<int> index = Data<Shared<PresetData>>()->PresetIndex;
  if (index) WorkshopOf(*this).DeletePreset(*index);
}

void PresetScrollItem::InitData() {
  const auto preset = Data<Shared<PresetData>>();
  const bool isForSale = preset->PurchaseCost.has_value();
  // Each element is switched in both directions, since a reused item may still show the state of
  // another kind of slot.
  lockedContainer->SetActive(isForSale);
  unlockedContainer->SetActive(!isForSale);
  if (isForSale) txtSlotGoldPrice->SetText(StringHelpers::FormatValueCommas(*preset->PurchaseCost));

  const bool hasLook = preset->Look.has_value();
  free->SetActive(!hasLook);
  thumbnailImage->object->SetActive(hasLook);
  itemNumberBG->SetActive(hasLook);
  btnDelete->object->SetActive(bool(preset->Favourite));
  if (hasLook) ShowLook(*preset);
}

void PresetScrollItem::ShowLook(const PresetData& preset) {
  txtItemNumber->SetText(StringHelpers::TwoDigits(preset.Number));
  // A saved look has its own thumbnail. For the original look, CarThumbs gets the descriptor
  // instead.
  if (preset.Favourite) thumbnailImage->SetTexture(preset.Favourite->GetThumbnail());
  else CarThumbs::Show(thumbnailImage, preset.Look->CarData(), &*preset.Look);
}

void PresetScrollItem::UnloadData() { thumbnailImage->SetTexture(nullptr); }

// Refuses the selection of a slot without a look.
bool PresetScrollItem::OnSelected(bool selected) {
  const auto preset = Data<Shared<PresetData>>();
  const bool hasLook = preset && preset->Look;
  // Even a selected item stays without highlight if it has no look or no data yet.
  highlight->SetActive(selected && hasLook);
  return hasLook;
}
