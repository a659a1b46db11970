#pragma once
#include "ui/garage/CarTypePanel.h"
#include "ui/garage/GarageGridList.h"

// The first section of the car list before a race: the race's objective, the character who gives it, and the cars allowed. It moves
// away as the player scrolls; a strip of it stays, with an arrow that brings it back.
class GarageGridObjective : public GarageGridSection {
 public:
  void ToggleExpend();  // expands the panel, or leaves only its strip; called by the template
  void UpdateDimensionsAndLayout(float newStart) override;
  void OnViewScrolled() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool Collapsed() const { return collapsed; }

 protected:
  void OnBinding(engine::Shared<GarageGridSectionModel>) override {
    SetObjective();
    SetRestriction();
  }

 private:
  // ---- contents
  void SetObjective();
  void SetRestriction();
  void ShowTypes(const std::vector<eCarType>& types);
  void ShowRarities(const std::vector<eRarity>& rarities);
  engine::Ref<CarTypePanel> AddPanel();

  // ---- position
  float ArrowAngle() const;      // degrees
  float CollapseLength() const;  // units to scroll until only the strip is left

  // ---- set by the template
  engine::Ref<engine::RawImage> characterImage;
  engine::Ref<engine::TextLabel> objectiveDescription;
  engine::Ref<engine::TextLabel> requiresHeader;
  engine::Ref<engine::RectTransform> arrow;
  engine::Ref<engine::RectTransform> strip;
  engine::Ref<CarTypePanel> restrictionItem;  // template for the panels

  bool collapsed = false;  // only the strip is visible
};
