#pragma once
#include "ui/events/EventPanel.h"

// The panel of a series that ends with a car: the car, the number of races, and the cases on the way.
class SpecialEventPanel : public EventPanel {
 public:
  void RefreshProgressBar();
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowEvent() override;

 private:
  void SetupBonus(Row<DCar> car);  // what all upgrades of the car add to the whole garage
  void SweepLensFlare();
  engine::Ref<engine::TextLabel> theCarLabel;
  engine::Ref<engine::TextLabel> masterAllLabel;
  engine::Ref<engine::TextLabel> bonusText;
  engine::Ref<engine::TextLabel> globalBonusMaxLabelTop;
  engine::Ref<engine::RectTransform> lensFlare;
};
