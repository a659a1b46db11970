#pragma once
#include "ui/events/EventPanel.h"

// The panel of a series, whose last prize is a car: the car, the number of races, and the cases on the way.
class SpecialEventPanel : public EventPanel {
 public:
  void RefreshProgressBar();  // to be called when the player has completed or skipped a race
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowEvent() override;

 private:
  void SetupBonus(Row<DCar> car);  // what all upgrades of the car add to the whole garage
  void SweepLensFlare();
  engine::Ref<engine::TextLabel> theCarLabel;             // the car's name
  engine::Ref<engine::TextLabel> masterAllLabel;          // "Master all 24 races", for example
  engine::Ref<engine::TextLabel> bonusText;               // the category of the bonus
  engine::Ref<engine::TextLabel> globalBonusMaxLabelTop;  // the amount of the bonus, such as "7.5%"
  engine::Ref<engine::RectTransform> lensFlare;
};
