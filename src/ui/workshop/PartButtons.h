#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "toolkit/lists/BaseScrollerItem.h"
#include "ui/workshop/DecalSample.h"
#include "ui/workshop/PartsBar.h"

// A group of parts: pictures of some parts from its whole range, and how many of its parts the player owns.
class SubCategoryButton : public BaseScrollerItem {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  std::vector<engine::Ref<engine::Image>> samples;
  engine::Ref<engine::TextLabel> label;
  engine::Ref<engine::TextLabel> txtPartCount;
  engine::Ref<engine::Image> categoryIcon;
  engine::Ref<engine::SceneObject> newIndicator;
};

// A part, a paint or a decal to try on. If the player doesn't own it, the button shows the upgrade level that unlocks it.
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
  void ShowState(Row<DPart> part);
  // ---- pictures, of which those for the kind of part are visible
  engine::Ref<engine::Image> paintPanel;
  engine::Ref<engine::Image> brandIcon;
  engine::Ref<engine::Image> rimPicture;
  engine::Ref<engine::Image> removeIcon;
  engine::Ref<DecalSample> decal;

  engine::Ref<engine::TextLabel> partName;
  engine::Ref<engine::TextLabel> unlockStageLabel;
  engine::Ref<engine::SceneObject> lockIcon;
  engine::Ref<engine::SceneObject> newIndicator;
  engine::Ref<engine::SceneObject> highlight;
};
