/*
 * Draws one stat of a car as a set of overlapping bars. Init stores the car, the level and the
 * upgrade data, and Refresh then computes values with ValueAt and turns them into anchors with
 * SetFill. barBg is measured on the scale of all cars, but the bars within it are measured against
 * this car's own maximum. Bars made by MakeAll get their upgradeType there, so Init has to come
 * after it.
 */
#include "ui/garage/StatBar.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(StatBar);

void StatBar::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(labelName);
  OPTIONAL(labelStatIncrease);
  FIELD(barBg);
  FIELD(barValueNextLevel);
  FIELD(barHeroBonus);
  FIELD(barValue);
  FIELD(barValueDisabled);
  OPTIONAL(barFlash);
  OPTIONAL(barMaxLevel);
}

StatBar::All StatBar::MakeAll(Ref<StatBar> barTemplate) {
  All bars;
  // The index in the array is the value of the eUpgradeInfoType, so a bar can be looked up by its
  // type. Copies are activated explicitly, since the template may be hidden already.
  for (size_t i = 0; i < bars.size(); ++i) {
    bars[i] = barTemplate->object->Copy(barTemplate->object->Parent())->Get<StatBar>();
    bars[i]->upgradeType = eUpgradeInfoType(i);
    bars[i]->object->SetActive(true);
  }
  barTemplate->object->SetActive(false);
  return bars;
}

void StatBar::Init(Shared<UserCarData> userCarData, int upgradeLevel, Transition transition) {
  // Without a car, the bar keeps what it showed before.
  if (!userCarData) return;
  mUserCarData = userCarData;
  mUpgradeLevel = upgradeLevel;
  mUpgradeData = userCarData->UpgradeData();
  Refresh(transition);
}

void StatBar::Init(Row<DCar> carData, int upgradeLevel, Transition transition) {
  // Clearing this makes ValueAt leave out the bonus and ShowGain hide its label, even if the bar
  // showed one of the player's cars before.
  mUserCarData = nullptr;
  mUpgradeLevel = upgradeLevel;
  mUpgradeData = DCar::TryGetCarUpgradeData(carData->id);
  Refresh(transition);
}

void StatBar::Refresh(Transition transition) {
  if (!mUpgradeData) return;
  labelName->SetText(UICopy::Garage_Categories()->Item(int(upgradeType)));
  ShowBars(transition);
  if (labelStatIncrease) ShowGain();
}

// Returns the stat at the given level. For the player's own cars, it includes the bonus of hero cars.
float StatBar::ValueAt(int level) const {
  return mUserCarData ? mUpgradeData->GetUpgradeWithGlobalBonus(upgradeType, mUserCarData->DCar()->carType, level)
                      : mUpgradeData->GetUpgradeStat(upgradeType, level);
}

void StatBar::ShowBars(Transition transition) {
  const float maxValue = ValueAt(mUpgradeData->maxUpgradeLevel);
  SetFill(barBg, maxValue, transition);                                 // a fraction already, of the scale that all cars share
  const auto setFillOfMax = [&](Ref<RectTransform> bar, float value) {  // for the bars within barBg
    // For example, with a maximum of 0.8, a value of 0.6 fills 0.75 of barBg. If statsBarMin is 0,
    // that is 0.6 of the common scale again. A maximum of 0 gives empty bars instead of a division
    // by zero.
    SetFill(bar, maxValue > 0 ? value / maxValue : 0, transition);
  };

  const float valueWithoutBonus = mUpgradeData->GetUpgradeStat(upgradeType, mUpgradeLevel);
  for (const Ref<RectTransform>& bar : {barValue, barValueDisabled, barFlash})
    if (bar) setFillOfMax(bar, valueWithoutBonus);

  const float value = ValueAt(mUpgradeLevel);
  // For a car that the player doesn't own, both values are the same, so the bonus bar is hidden.
  const bool hasBonus = value > valueWithoutBonus;
  barHeroBonus->object->SetActive(hasBonus);
  if (hasBonus) setFillOfMax(barHeroBonus, value);

  // At the last level, NextLevel returns the present level, so this bar ends at the current value
  // and shows no gain.
  setFillOfMax(barValueNextLevel, ValueAt(NextLevel()));
  if (barMaxLevel) barMaxLevel->object->SetActive(mUpgradeData->IsMaxLevel(mUpgradeLevel));
}

int StatBar::NextLevel() const { return std::min(mUpgradeLevel + 1, mUpgradeData->maxUpgradeLevel); }

// Shows what the next level adds, as a fraction of everything that upgrades can add.
void StatBar::ShowGain() {
  const float totalGain = ValueAt(mUpgradeData->maxUpgradeLevel) - ValueAt(0);
  const bool canGain = mUserCarData && totalGain > 0;
  // For example, if the stat is 0.4 at level 0, 0.8 at the last level, and rises from 0.5 to 0.512
  // with the next one, the gain is 0.012 / 0.4, shown as "+3.0%". Gains below 0.05% round to 0,
  // which hides the label.
  const float gain = canGain ? (ValueAt(NextLevel()) - ValueAt(mUpgradeLevel)) / totalGain : 0;
  const double percent = double(std::lround(gain * 1000)) / 10;  // rounded to one decimal
  labelStatIncrease->object->SetActive(percent > 0);
  labelStatIncrease->SetText("+" + StringHelpers::FormatValueCommas(percent, 1) + "%");
}

// Sets the anchors, so that the bar keeps its proportion when the device is rotated.
void StatBar::SetFill(Ref<RectTransform> bar, float fraction, Transition transition) {
  // An animation that is still running would go on moving the anchor away from the new length.
  Tween::KillAll(bar);
  const auto setAnchor = [bar](float to) { bar->SetAnchorMax({to, bar->AnchorMax().y}); };
  const float lengthOfZero = Data_Upgrades::Settings().Globals()->statsBarMin;
  constexpr float minLength = .01f;  // keeps a bar visible whose length is 0
  // The fraction is mapped to the range from lengthOfZero to 1: with a lengthOfZero of 0.1, a
  // fraction of 0.5 gives 0.55. Clamping keeps the bar within its parent.
  const float length = std::max(Lerp(lengthOfZero, 1.f, Clamp01(fraction)), minLength);
  if (transition == Transition::Instant) return setAnchor(length);
  constexpr float duration = .4f;  // s
  Tween::Value(bar, bar->AnchorMax().x, length, duration, setAnchor)->SetUnscaled();
}

void StatBar::ToggleEnabled(bool isEnabled) {
  barValue->object->SetActive(isEnabled);
  barValueDisabled->object->SetActive(!isEnabled);
  labelName->SetMultiplier({1, 1, 1, isEnabled ? 1 : .3f});
}

void StatBar::SetGainVisible(bool visible) { barValueNextLevel->object->SetActive(visible); }

void StatBar::Flash(float duration) {
  if (!barFlash) return;
  const Ref<CanvasGroup> flashGroup = barFlash->object->Get<CanvasGroup>();
  // A flash that is still fading is replaced, so that each call starts at full opacity.
  Tween::KillAll(flashGroup);
  flashGroup->SetAlpha(1);
  Tween::Fade(flashGroup, 0, duration)->SetUnscaled();
}

// ---- not called by the game yet

void StatBar::Fade(float destAlpha, float duration) {
  const Ref<CanvasGroup> group = object->Get<CanvasGroup>();
  if (!group) return;
  Tween::KillAll(group);
  // A duration of 0 sets the alpha at once, which SetAlpha relies on.
  if (duration > 0) Tween::Fade(group, destAlpha, duration)->SetUnscaled();
  else group->SetAlpha(destAlpha);
}

int StatBar::MaxLevel() const { return mUpgradeData ? mUpgradeData->maxUpgradeLevel : 0; }
