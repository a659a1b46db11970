#include "ui/workshop/PartsBar.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/SubCategory.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "ui/workshop/GarageCarViewCustomize.h"
#include "ui/workshop/GarageCustomizePartSelector.h"

using namespace engine;

REGISTER(PartsBar);

void PartsBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(typeText);
  FIELD(txtSubheading);
  FIELD(partsScroller);
  FIELD(subCategoriesScroller);
}

void PartsBar::AtCreation() {
  selector = object->Get<GarageCustomizePartSelector>(Scope::Ancestors, Inactive::Include);
  partsScroller->onItemSelectedCallback = To<&PartsBar::OnPartSelected>(this);
  subCategoriesScroller->onItemSelectedCallback = To<&PartsBar::OnSubCategorySelected>(this);
}

void PartsBar::AtDisable() {
  typeText->AnimateDisappear();
  txtSubheading->AnimateDisappear();
}

Shared<UserCarData> PartsBar::Car() const { return selector ? selector->Data() : nullptr; }

Ref<KovraEngine::Vehicles::Vehicle> PartsBar::Vehicle() const {
  return object->Get<GarageCarViewCustomize>(Scope::Ancestors, Inactive::Include)->Vehicle();
}

// ---- contents

// The sheets have two special groups: parts of the group "Any" appear in each group, and the group "All" lists all parts.
static Row<DCopy> GroupOf(Row<DPart> part) {  // null for "Any"
  return part->subCategory == Row<DCopy>(Data_Cars::SubCategory().SubCat_Any()) ? nullptr : part->subCategory;
}

std::vector<Row<DPart>> PartsBar::Filter(const std::vector<Row<DPart>>& parts, Row<DCopy> subCategory, const UserCarData& car) {
  const Row<DCopy> all = Data_Cars::SubCategory().SubCat_All();
  std::vector<Row<DPart>> filtered;
  for (Row<DPart> part : parts) {
    const Row<DCopy> group = GroupOf(part);
    const bool isInSubCategory = subCategory == all || !group || group == subCategory;
    const bool canBeUnlocked = part->levelUnlocked >= 0;
    if (isInSubCategory && (canBeUnlocked || car.IsPartOwned(part))) filtered.push_back(part);
  }

  // The sort order: the empty part, then owned parts, then the others; each by the level that unlocks them.
  const auto rank = [&](Row<DPart> part) {
    return std::tuple(!IsEmptyPart(part), !car.IsPartOwned(part), part->levelUnlocked, part->index);
  };
  std::ranges::stable_sort(filtered, {}, rank);
  return filtered;
}

void PartsBar::SetPartsCategory(DPart::ePartType type) {
  partCategory = type;
  isInGroup = false;
  unfilteredParts = DPart::GetPartsForCar(Car()->DCar(), type);

  subCategories.clear();
  for (Row<DPart> part : unfilteredParts) {
    const Row<DCopy> group = GroupOf(part);
    if (group && std::ranges::none_of(subCategories, [&](auto& known) { return known->Copy == group; }))
      subCategories.push_back(MakeShared<SubCategoryData>(SubCategoryData{group, Filter(unfilteredParts, group, *Car())}));
  }

  typeText->Label()->SetText(DPart::GetNameOfPartType(type));
  typeText->Animate({.force = true});
  // A list with a single group would be useless.
  if (subCategories.size() < 2) return ShowParts(subCategories.empty() ? nullptr : subCategories[0]->Copy);

  const Row<DCopy> all = Data_Cars::SubCategory().SubCat_All();
  subCategories.insert(
      subCategories.begin(), MakeShared<SubCategoryData>(SubCategoryData{all, Filter(unfilteredParts, all, *Car())}));
  ShowList(ListKind::SubCategories);  // activated first, since items created in a hidden list aren't laid out yet
  subCategoriesScroller->SetData(subCategories);
  ShowSubCategories();
}

void PartsBar::ShowSubCategories() {
  txtSubheading->AnimateDisappear();
  subCategoriesScroller->DeselectAll();
  subCategoriesScroller->ForceRefreshData();  // parts marked as new may have been seen meanwhile
  ShowList(ListKind::SubCategories);
}

void PartsBar::ShowParts(Row<DCopy> subCategory) {
  ShowList(ListKind::Parts);
  filteredParts = Filter(unfilteredParts, subCategory, *Car());
  ShowSelected();
}

void PartsBar::ShowSelected() {
  const Ref<KovraEngine::Vehicles::VehicleVisuals> visuals = Vehicle()->Visuals();
  const Row<DPart> currentPart = visuals->GetPart(partCategory);
  selectedPart = currentPart ? currentPart : DPart::GetNonePart(partCategory);
  if (!partsScroller->object->IsSwitchedOn()) return;

  partsScroller->SetData(filteredParts);
  const auto found = std::ranges::find_if(filteredParts, [&](Row<DPart> part) { return visuals->IsPartEquipped(part); });
  if (found == filteredParts.end()) return;
  partsScroller->SetSelected(ScrollerData(*found), /*sendCallback=*/false);
  partsScroller->InstantFocusOnItem(int(found - filteredParts.begin()));
}

void PartsBar::ShowList(ListKind kind) {
  partsScroller->object->SetActive(kind == ListKind::Parts);
  subCategoriesScroller->object->SetActive(kind == ListKind::SubCategories);
}

// ---- selection

void PartsBar::OnSubCategorySelected(ScrollerData entry) {
  const auto group = entry.As<Shared<SubCategoryData>>();
  if (!group) return;
  isInGroup = true;
  ShowParts(group->Copy);
  txtSubheading->Label()->SetText(group->Copy->copy());
  txtSubheading->Animate({.force = true});
  Data_Audio::sounds().UIGarageFilterClick()->Play();
}

bool PartsBar::GoBack() {
  if (!isInGroup) return false;
  isInGroup = false;
  ShowSubCategories();
  return true;
}

void PartsBar::OnPartSelected(ScrollerData entry) {
  const Row<DPart> part = entry.As<Row<DPart>>();
  if (!part) return;
  selectedPart = part;
  selector->OnPartSelected(part);
  partsScroller->ForceRefreshData();
}
