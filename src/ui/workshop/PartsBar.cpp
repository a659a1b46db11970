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

// Returns the group in which the part is listed; null for parts of the group "Any", which appear in every group.
static Row<DCopy> GroupOf(Row<DPart> part) {
  return part->subCategory == Row<DCopy>(Data_Cars::SubCategory().SubCat_Any()) ? nullptr : part->subCategory;
}

std::vector<Row<DPart>> PartsBar::Filter(const std::vector<Row<DPart>>& parts, Row<DCopy> shownGroup, const UserCarData& car) {
  const Row<DCopy> all = Data_Cars::SubCategory().SubCat_All();  // this group lists all parts
  std::vector<Row<DPart>> filtered;
  for (Row<DPart> part : parts) {
    const Row<DCopy> group = GroupOf(part);
    const bool isInShownGroup = shownGroup == all || !group || group == shownGroup;
    const bool canBeUnlocked = part->levelUnlocked >= 0;
    if (isInShownGroup && (canBeUnlocked || car.IsPartOwned(part))) filtered.push_back(part);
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
  if (subCategories.size() < 2) {  // a list with a single group would be useless
    const Row<DCopy> onlyGroup = subCategories.empty() ? nullptr : subCategories[0]->Copy;  // null: no part has a group
    return ShowParts(onlyGroup);
  }

  const Row<DCopy> all = Data_Cars::SubCategory().SubCat_All();
  subCategories.insert(
      subCategories.begin(), MakeShared<SubCategoryData>(SubCategoryData{all, Filter(unfilteredParts, all, *Car())}));
  ShowList(ListKind::SubCategories);  // before SetData, since items created in a hidden list wouldn't be laid out
  subCategoriesScroller->SetData(subCategories);
  ShowSubCategories();
}

void PartsBar::ShowSubCategories() {
  txtSubheading->AnimateDisappear();
  subCategoriesScroller->DeselectAll();
  subCategoriesScroller->ForceRefreshData();  // parts marked as new may have been seen meanwhile
  ShowList(ListKind::SubCategories);
}

void PartsBar::ShowParts(Row<DCopy> group) {
  ShowList(ListKind::Parts);
  filteredParts = Filter(unfilteredParts, group, *Car());
  RefreshSelection();
}

void PartsBar::RefreshSelection() {
  const Ref<KovraEngine::Vehicles::VehicleVisuals> visuals = Vehicle()->Visuals();
  const Row<DPart> currentPart = visuals->GetPart(partCategory);
  selectedPart = currentPart ? currentPart : DPart::GetNonePart(partCategory);
  if (!partsScroller->object->IsSwitchedOn()) return;

  partsScroller->SetData(filteredParts);
  const auto found = std::ranges::find_if(filteredParts, [&](Row<DPart> part) { return visuals->IsPartEquipped(part); });
  if (found == filteredParts.end()) return;
  partsScroller->SetSelected(ScrollerData(*found), SelectionCallback::Skip);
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
