#pragma once
#include "ui/events/EventPanel.h"

// The panel of a series with a car as its last prize. Shows the car, the number of races, and the cases on the way.
class SpecialEventPanel : public EventPanel {
 public:
  void RefreshProgressBar();  // to be called when the player has completed or skipped a race
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowEvent() override;

 private:
  void SweepLensFlare();
  engine::Ref<engine::RectTransform> lensFlare;
  engine::Ref<engine::TextLabel> theCarLabel;     // the car's name
  engine::Ref<engine::TextLabel> masterAllLabel;  // "Master all 24 races", for example

  // ---- the bonus that the upgrades of this car give to all cars of the player
  void SetupBonus(Row<DCar> car);
  engine::Ref<engine::TextLabel> bonusText;               // the category of the bonus, such as power
  engine::Ref<engine::TextLabel> globalBonusMaxLabelTop;  // the highest amount of the bonus, such as "7.5%"
};
