#pragma once
#include <vector>
#include "game/profile/UserCarData.h"
#include "toolkit/lists/InfiniteScrollers.h"
#include "toolkit/widgets/DynamicHeadline.h"

class GarageCustomizePartSelector;

// A group of parts ("sub category" in names): "Gloss", "Stripes", or all.
struct SubCategoryData {
  Row<DCopy> Copy;
  std::vector<Row<DPart>> Parts;
};

// The list of parts for one place on the car. If there are several groups of parts, a list of these comes first.
class PartsBar : public engine::Component {
 public:
  void SetPartsCategory(DPart::ePartType type);  // shows the parts for this place on the car, or the list of their groups
  bool GoBack();  // goes back from a group to the list of groups; returns false if there is no such list
  DPart::ePartType PartCategory() const { return partCategory; }
  Row<DPart> SelectedPart() const { return selectedPart; }  // the part that the car has in this place
  void RefreshSelection();                                  // has to be called after other code has changed the car's parts
  // The parts for a random choice: those of the open group, or all for this place if no group is open.
  const std::vector<Row<DPart>>& PartsForRandomChoice() const { return isInGroup ? filteredParts : unfilteredParts; }
  engine::Shared<UserCarData> Car() const;
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const;

  // Returns the parts of a group in their display order: the empty part first, then owned ones, then those unlocked next.
  // shownGroup: null if no part has a group.
  static std::vector<Row<DPart>> Filter(const std::vector<Row<DPart>>& parts, Row<DCopy> shownGroup, const UserCarData& car);
  // True for the list's first entry, which removes the part from the car
  static bool IsEmptyPart(Row<DPart> part) { return part == DPart::GetNonePart(part->partType); }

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
  void ShowSubCategories();
  void ShowParts(Row<DCopy> group);
  enum class ListKind { SubCategories, Parts };
  void ShowList(ListKind kind);
  void OnSubCategorySelected(ScrollerData entry);
  void OnPartSelected(ScrollerData entry);

  engine::Ref<DynamicHeadline> typeText;
  engine::Ref<DynamicHeadline> txtSubheading;
  engine::Ref<InfiniteSmoothScroller> partsScroller;
  engine::Ref<InfiniteSmoothScroller> subCategoriesScroller;
  engine::Ref<GarageCustomizePartSelector> selector;
  DPart::ePartType partCategory = DPart::ePartType::None;
  std::vector<Row<DPart>> unfilteredParts;  // all parts for this place
  std::vector<Row<DPart>> filteredParts;    // parts of the open group
  std::vector<engine::Shared<SubCategoryData>> subCategories;
  Row<DPart> selectedPart;
  bool isInGroup = false;  // the player has opened a group, from which "back" leads to the list of groups
};
