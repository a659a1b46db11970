#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DPart.h"
#include "toolkit/lists/BaseScrollerItem.h"

// The button of a group of parts, in the list of groups. Shows samples, and how many of the parts the player owns.
class SubCategoryButton : public BaseScrollerItem {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  void ShowSamples(const std::vector<Row<DPart>>& parts);

  std::vector<engine::Ref<engine::Image>> samples;
  engine::Ref<engine::TextLabel> label;
  engine::Ref<engine::TextLabel> txtPartCount;
  engine::Ref<engine::Image> categoryIcon;
  engine::Ref<engine::SceneObject> newIndicator;
};

// The button of a part, a paint or a decal to try on. If the player doesn't own it, the button shows the upgrade level that unlocks
// it.
class PartButton : public BaseScrollerItem {
 public:
  bool OnSelected(bool selected) override;
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  void ShowPicture(Row<DPart> part);
  void ShowName(Row<DPart> part);
  void ShowState(Row<DPart> part);  // whether it is owned, new and selected

  // ---- pictures, of which only those for the present part are visible
  engine::Ref<engine::Image> paintPanel;  // a sample of a paint or a decal
  engine::Ref<engine::Image> brandIcon;
  engine::Ref<engine::Image> rimPicture;
  engine::Ref<engine::Image> removeIcon;

  // ---- name and state
  engine::Ref<engine::TextLabel> partName;
  engine::Ref<engine::TextLabel> unlockStageLabel;
  engine::Ref<engine::SceneObject> lockIcon;
  engine::Ref<engine::SceneObject> newIndicator;
  engine::Ref<engine::SceneObject> highlight;
};
