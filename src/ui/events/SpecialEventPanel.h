#pragma once
#include "ui/events/EventPanel.h"

// A car to be won: how many races are left on the way to it, and the cases in between.
class SpecialEventPanel : public EventPanel {
 public:
  void RefreshProgressBar();
  void Declare(engine::Declaration& d) override;

 protected:
  void Fill() override;

 private:
  void SetupBonus(Row<DCar> car);
  engine::Ref<engine::TextLabel> theCarLabel, masterAllLabel, bonusText, globalBonusMaxLabelTop;
  engine::Ref<engine::RectTransform> lensFlare;
};
