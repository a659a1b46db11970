#pragma once
#include "ui/garage/GarageGridList.h"

// Heads the cars from which one is chosen for a race: what is to be done there, who says so, and which cars may come. It makes
// room as the player scrolls; a strip of it stays, with an arrow that brings it back.
class GarageGridObjective : public GarageGridSection {
 public:
  void ToggleExpend();
  bool Collapsed() const { return collapsed; }
  void UpdateDimensionsAndLayout(float newStart) override;
  void OnViewScrolled() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<GarageGridSectionModel>) override {
    SetObjective();
    SetRestriction();
  }

 private:
  void SetObjective();
  void SetRestriction();
  engine::Ref<CarTypePanel> AddPanel();
  float ArrowAngle() const;  // degrees
  engine::Ref<engine::RawImage> characterImage;
  engine::Ref<engine::TextLabel> objectiveDescription, requiresHeader;
  engine::Ref<engine::RectTransform> arrow, strip;
  engine::Ref<CarTypePanel> restrictionItem;  // the template of the others
  bool collapsed = false;
};
