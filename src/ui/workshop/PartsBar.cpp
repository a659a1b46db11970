/*
 * Lists the parts of one type for the car and reports the player's choice to the selector, which
 * changes the car. SetPartsCategory comes first, and needs a car: it loads the parts and opens
 * either the list of groups or the parts themselves. Opening a group leads through ShowParts to
 * RefreshSelection, which takes the fitted part from the car's visuals. One of the two scrollers
 * is visible at a time, and GoBack returns from the parts to the groups.
 */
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

// The selector is found in AtCreation; before that, there is no car either.
Shared<UserCarData> PartsBar::Car() const { return selector ? selector->Data() : nullptr; }

Ref<KovraEngine::Vehicles::Vehicle> PartsBar::Vehicle() const {
  return object->Get<GarageCarViewCustomize>(Scope::Ancestors, Inactive::Include)->Vehicle();
}

// ---- groups

static Row<DCopy> GroupOfAllParts() { return Data_Cars::SubCategory().SubCat_All(); }

// Returns the group in which the part is listed; null for parts that appear in every group.
static Row<DCopy> GroupOf(Row<DPart> part) {
  const Row<DCopy> everyGroup = Data_Cars::SubCategory().SubCat_Any();
  return part->subCategory == everyGroup ? nullptr : part->subCategory;
}

// Groups keep the order in which their first parts occur. Parts that belong to every group add
// none, so a type with only such parts has no groups.
static std::vector<Row<DCopy>> FindGroups(const std::vector<Row<DPart>>& parts) {
  std::vector<Row<DCopy>> groups;
  for (Row<DPart> part : parts) {
    const Row<DCopy> group = GroupOf(part);
    if (group && std::ranges::find(groups, group) == groups.end()) groups.push_back(group);
  }
  return groups;
}

// Returns the parts in their display order: the empty part first, then owned parts, then the others by the level that unlocks them.
std::vector<Row<DPart>> PartsBar::PartsInGroup(Row<DCopy> shownGroup) const {
  const UserCarData& car = *Car();
  std::vector<Row<DPart>> parts;
  for (Row<DPart> part : unfilteredParts) {
    const Row<DCopy> group = GroupOf(part);
    const bool isInShownGroup = shownGroup == GroupOfAllParts() || !group || group == shownGroup;
    // A part with a negative level is listed only if the player already owns it.
    const bool canBeUnlocked = part->levelUnlocked >= 0;
    if (isInShownGroup && (canBeUnlocked || car.IsPartOwned(part))) parts.push_back(part);
  }
  const auto rank = [&](Row<DPart> part) {
    // False sorts before true, hence the negations. An owned part of level 5 comes before one of
    // level 2 that isn't owned; within both sets, the level decides, then the index.
    return std::tuple(!IsEmptyPart(part), !car.IsPartOwned(part), part->levelUnlocked, part->index);
  };
  std::ranges::stable_sort(parts, {}, rank);
  return parts;
}

// ---- lists

void PartsBar::SetPartsCategory(DPart::ePartType type) {
  partCategory = type;
  unfilteredParts = DPart::GetPartsForCar(Car()->DCar(), type);
  isInGroup = false;
  typeText->Label()->SetText(DPart::GetNameOfPartType(type));
  typeText->Animate({.force = true});

  std::vector<Row<DCopy>> groups = FindGroups(unfilteredParts);
  // isInGroup stays false here, so GoBack returns false instead of opening a list of groups that
  // was never filled.
  if (groups.size() < 2) return ShowParts(GroupOfAllParts());  // there would be nothing to choose in a list of groups
  groups.insert(groups.begin(), GroupOfAllParts());
  std::vector<Shared<SubCategoryData>> entries;
  // These parts serve the button's samples and counts. ShowParts collects them anew when the group
  // is opened.
  for (Row<DCopy> group : groups) entries.push_back(MakeShared<SubCategoryData>(SubCategoryData{group, PartsInGroup(group)}));
  ShowSubCategories();  // before SetData, since items created in a hidden list wouldn't be laid out
  subCategoriesScroller->SetData(entries);
}

void PartsBar::ShowList(Ref<InfiniteSmoothScroller> list) {
  for (auto& scroller : {partsScroller, subCategoriesScroller}) scroller->object->SetActive(scroller == list);
}

void PartsBar::ShowSubCategories() {
  ShowList(subCategoriesScroller);
  txtSubheading->AnimateDisappear();
}

void PartsBar::ShowParts(Row<DCopy> group) {
  // Has to come first, because RefreshSelection fills the list only while it is switched on.
  ShowList(partsScroller);
  filteredParts = PartsInGroup(group);
  RefreshSelection();
}

bool PartsBar::GoBack() {
  if (!isInGroup) return false;
  isInGroup = false;
  ShowSubCategories();
  subCategoriesScroller->DeselectAll();
  subCategoriesScroller->ForceRefreshData();  // parts marked as new may have been seen meanwhile
  return true;
}

// ---- selection

void PartsBar::RefreshSelection() {
  const Ref<KovraEngine::Vehicles::VehicleVisuals> visuals = Vehicle()->Visuals();
  const Row<DPart> currentPart = visuals->GetPart(partCategory);
  // A car without a part of this type has the empty part selected, so that its button is
  // highlighted.
  selectedPart = currentPart ? currentPart : DPart::GetNonePart(partCategory);
  // While the groups are shown, only selectedPart is updated. The list of parts is filled when a
  // group is opened.
  if (!partsScroller->object->IsSwitchedOn()) return;

  partsScroller->SetData(filteredParts);
  const auto found = std::ranges::find_if(filteredParts, [&](Row<DPart> part) { return visuals->IsPartEquipped(part); });
  // The fitted part may belong to another group; then nothing in this list is selected.
  if (found == filteredParts.end()) return;
  // The part is already on the car. With the callback, OnPartSelected would fit it again and play
  // its sound.
  partsScroller->SetSelected(ScrollerData(*found), SelectionCallback::Skip);
  partsScroller->InstantFocusOnItem(int(found - filteredParts.begin()));
}

void PartsBar::OnSubCategorySelected(ScrollerData entry) {
  const auto group = entry.As<Shared<SubCategoryData>>();
  if (!group) return;
  // Also true for the group of all parts, since "back" has to lead from there to the groups as
  // well.
  isInGroup = true;
  ShowParts(group->Copy);
  txtSubheading->Label()->SetText(group->Copy->copy());
  txtSubheading->Animate({.force = true});
  Data_Audio::sounds().UIGarageFilterClick()->Play();
}

void PartsBar::OnPartSelected(ScrollerData entry) {
  const Row<DPart> part = entry.As<Row<DPart>>();
  if (!part) return;
  // Must precede the refresh below, in which the buttons read it to move the highlight from the
  // previous part to this one.
  selectedPart = part;
  selector->OnPartSelected(part);
  partsScroller->ForceRefreshData();
}
