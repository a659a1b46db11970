#pragma once
#include "game/profile/UserCarData.h"
#include "toolkit/lists/InfiniteScrollers.h"
#include "toolkit/widgets/DynamicHeadline.h"

class GarageCustomizePartSelector;

// A group of parts: "Gloss", "Stripes", or all.
struct SubCategoryData {
  Row<DCopy> Copy;
  std::vector<Row<DPart>> Parts;
};

// The list of what fits a car in one place. Where there are several groups, these come first.
class PartsBar : public engine::Component {
 public:
  void SetPartsCategory(DPart::ePartType type);
  bool GoBack();  // from a group to the groups; false: they aren't above this list
  DPart::ePartType PartCategory() const { return partCategory; }
  Row<DPart> SelectedPart() const { return selectedPart; }  // what the car wears there
  void ShowSelected();                                      // again, after the car was given something else
  // What chance may choose from: the group that was opened, else all of that kind.
  const std::vector<Row<DPart>>& PartsForChance() const { return backWillOpenSubcategories ? filteredParts : unfilteredParts; }
  const std::vector<Row<DPart>>& FilteredParts() const { return filteredParts; }
  engine::Ref<InfiniteSmoothScroller> ActiveScroller() const {
    return partsScroller->object->IsActive() ? partsScroller : subCategoriesScroller;
  }
  engine::Ref<BaseScrollerItem> TUTORIAL_GetActiveScrollerItem(int index) const { return ActiveScroller()->GetItem(index); }

  engine::Shared<UserCarData> Car() const;
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const;

  // Those of a group, in the order in which they are shown: none first, then what is owned, then what comes next.
  static std::vector<Row<DPart>> Filter(const std::vector<Row<DPart>>& parts, Row<DCopy> subCategory, const UserCarData& car);
  static bool StandsForNothing(Row<DPart> part) { return part->id == "none" || part->id == "noned"; }

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowSubCategories();
  void ShowParts(Row<DCopy> subCategory);
  void ShowList(bool ofParts);
  void OnSubCategorySelected(ScrollerData entry);
  void OnPartSelected(ScrollerData entry);

  engine::Ref<DynamicHeadline> typeText, txtSubheading;
  engine::Ref<InfiniteSmoothScroller> partsScroller, subCategoriesScroller;
  engine::Ref<GarageCustomizePartSelector> selector;
  DPart::ePartType partCategory = DPart::ePartType::None;
  std::vector<Row<DPart>> unfilteredParts, filteredParts;
  std::vector<engine::Shared<SubCategoryData>> subCategories;
  Row<DPart> selectedPart;
  bool backWillOpenSubcategories = false;
};
