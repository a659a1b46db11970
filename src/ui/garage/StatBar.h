#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

class DUpgradeData;
class UserCarData;

// One of the things that upgrades make better: how far this car can go, where it is, and what hero cars add. All cars share the
// scale, so that two bars can be compared.
class StatBar : public engine::RectPart {
 public:
  static constexpr int CurrentLevel = -1;                // that of the player's car
  using All = std::array<engine::Ref<StatBar>, 5>;       // by eUpgradeInfoType
  static All MakeAll(engine::Ref<StatBar> barTemplate);  // beside the template, which hides

  void Init(engine::Shared<UserCarData> userCarData, eUpgradeInfoType type, int upgradeLevel, bool animate);
  void Init(Row<DCar> carData, eUpgradeInfoType type, int upgradeLevel, bool animate);  // nobody's: without what heroes add
  void ToggleEnabled(bool isEnabled);
  void SetGainVisible(bool visible);  // what the next level adds
  void Flash(float duration);         // s
  void SetAlpha(float alpha) { Fade(alpha, 0); }
  void Fade(float destAlpha, float duration);  // where the bar has a group
  float Height() const { return rect.Height(); }
  int MaxLevel() const;
  void Declare(engine::Declaration& d) override;

 private:
  void Refresh(bool animate);
  void Fill(engine::Ref<engine::RectTransform> bar, float share, bool animate);
  engine::Ref<engine::TextLabel> labelName, labelStatIncrease;
  engine::Ref<engine::RectTransform> barBg, barValueNextLevel, barHeroBonus, barValue, barValueDisabled, barFlash, barMaxLevel;

  engine::Shared<UserCarData> mUserCarData;  // none: nobody's car
  Row<DUpgradeData> mUpgradeData;
  eCarType carType = eCarType::None;
  eUpgradeInfoType upgradeType = eUpgradeInfoType::Power;
  int mUpgradeLevel = 0;
  bool mEnabledState = true;
};
