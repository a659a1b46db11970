#pragma once
#include <array>
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"
#include "toolkit/framework/Transition.h"

class DUpgradeData;
class UserCarData;

// One of a car's properties that upgrades improve: its maximum, its current value, and the bonus of hero cars. All cars share the
// scale, so that two bars can be compared.
class StatBar : public engine::RectPart {
 public:
  using All = std::array<engine::Ref<StatBar>, size_t(eUpgradeInfoType::MAX)>;
  static All MakeAll(engine::Ref<StatBar> barTemplate);  // creates them beside the template, which is hidden

  // Show the value of a car, and can be called again for another car or level. The second function is for cars that the player
  // doesn't own, and leaves out the bonus of hero cars.
  void Init(engine::Shared<UserCarData> userCarData, int upgradeLevel, Transition transition);
  void Init(Row<DCar> carData, int upgradeLevel, Transition transition);
  void ToggleEnabled(bool isEnabled);  // sets whether the bar has its normal colours; false: greyed out
  void SetGainVisible(bool visible);   // sets whether the bar shows how much the next level adds
  void Flash(float duration);          // s
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetAlpha(float alpha) { Fade(alpha, 0); }
  void Fade(float destAlpha, float duration);  // no-op without a canvas group
  float Height() const { return rect.Height(); }
  int MaxLevel() const;

 private:
  void Refresh(Transition transition);
  void ShowBars(Transition transition);
  void ShowGain();
  float ValueAt(int level) const;
  int NextLevel() const;  // the present level if it is the last
  void SetFill(engine::Ref<engine::RectTransform> bar, float fraction, Transition transition);

  // ---- set by the template
  engine::Ref<engine::TextLabel> labelName;
  engine::Ref<engine::TextLabel> labelStatIncrease;  // what the next level adds, such as "+3.0%"; optional
  engine::Ref<engine::RectTransform> barBg;          // ends at the car's maximum, and contains the other bars
  // The bars within barBg, from back to front. A shorter one leaves the end of a longer one visible: the gain or the bonus.
  engine::Ref<engine::RectTransform> barMaxLevel;  // shown at the last level; optional
  engine::Ref<engine::RectTransform> barValueNextLevel;
  engine::Ref<engine::RectTransform> barHeroBonus;
  engine::Ref<engine::RectTransform> barValueDisabled;  // replaces barValue while the bar is greyed out
  engine::Ref<engine::RectTransform> barValue;
  engine::Ref<engine::RectTransform> barFlash;  // optional

  // ---- what the bar shows
  eUpgradeInfoType upgradeType = eUpgradeInfoType::Power;
  engine::Shared<UserCarData> mUserCarData;  // null if the player doesn't own the car
  Row<DUpgradeData> mUpgradeData;
  int mUpgradeLevel = 0;
};
