#pragma once
#include <vector>
#include "game/profile/UserCarData.h"
#include "toolkit/lists/InfiniteScrollers.h"
#include "toolkit/widgets/DynamicHeadline.h"

class GarageCustomizePartSelector;

// A group of parts ("sub category" in names): "Gloss", "Stripes", or all.
struct SubCategoryData {
  Row<DCopy> Copy;  // the name of the group
  std::vector<Row<DPart>> Parts;
};

// The list of parts of one type. If there are several groups of parts, a list of these comes first.
class PartsBar : public engine::Component {
 public:
  // ---- which parts are listed
  void SetPartsCategory(DPart::ePartType type);  // shows the parts of this type, or the list of their groups
  bool GoBack();  // goes back from a group to the list of groups; returns false if there is no such list
  DPart::ePartType PartCategory() const { return partCategory; }
  // The parts for a random choice: those of the open group, or all of this type if no group is open.
  const std::vector<Row<DPart>>& PartsForRandomChoice() const { return isInGroup ? filteredParts : unfilteredParts; }
  // True for the list's first entry, which removes the part from the car.
  static bool IsEmptyPart(Row<DPart> part) { return part == DPart::GetNonePart(part->partType); }

  // ---- the car
  engine::Shared<UserCarData> Car() const;  // null until a list has been opened
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const;
  Row<DPart> SelectedPart() const { return selectedPart; }  // the part of this type that the car has
  void RefreshSelection();                                  // has to be called after other code has changed the car's parts

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  const std::vector<Row<DPart>>& FilteredParts() const { return filteredParts; }
  engine::Ref<InfiniteSmoothScroller> ActiveScroller() const {
    return partsScroller->object->IsActive() ? partsScroller : subCategoriesScroller;
  }
  engine::Ref<BaseScrollerItem> TUTORIAL_GetActiveScrollerItem(int index) const { return ActiveScroller()->GetItem(index); }

 private:
  std::vector<Row<DPart>> PartsInGroup(Row<DCopy> group) const;
  void ShowList(engine::Ref<InfiniteSmoothScroller> list);  // hides the other list
  void ShowSubCategories();
  void ShowParts(Row<DCopy> group);
  void OnSubCategorySelected(ScrollerData entry);
  void OnPartSelected(ScrollerData entry);

  engine::Ref<DynamicHeadline> typeText;
  engine::Ref<DynamicHeadline> txtSubheading;  // name of the open group
  engine::Ref<InfiniteSmoothScroller> partsScroller;
  engine::Ref<InfiniteSmoothScroller> subCategoriesScroller;
  engine::Ref<GarageCustomizePartSelector> selector;

  DPart::ePartType partCategory = DPart::ePartType::None;
  std::vector<Row<DPart>> unfilteredParts;  // all parts of this type
  std::vector<Row<DPart>> filteredParts;    // the parts that the list shows
  Row<DPart> selectedPart;
  bool isInGroup = false;  // the player has opened a group, from which "back" leads to the list of groups
};
