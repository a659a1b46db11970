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
  for (size_t i = 0; i < bars.size(); ++i) {
    bars[i] = barTemplate->object->Copy(barTemplate->object->Parent())->Get<StatBar>();
    bars[i]->upgradeType = eUpgradeInfoType(i);
    bars[i]->object->SetActive(true);
  }
  barTemplate->object->SetActive(false);
  return bars;
}

void StatBar::Init(Shared<UserCarData> userCarData, int upgradeLevel, Transition transition) {
  if (!userCarData) return;
  mUserCarData = userCarData;
  mUpgradeLevel = upgradeLevel;
  mUpgradeData = userCarData->UpgradeData();
  carType = userCarData->DCar()->carType;
  Refresh(transition);
}

void StatBar::Init(Row<DCar> carData, int upgradeLevel, Transition transition) {
  mUserCarData = nullptr;
  mUpgradeLevel = upgradeLevel;
  mUpgradeData = DCar::TryGetCarUpgradeData(carData->id);
  carType = carData->carType;
  Refresh(transition);
}

// Returns the stat at the given level. For the player's own cars, it includes the bonus of hero cars.
float StatBar::ValueAt(int level) const {
  return mUserCarData ? mUpgradeData->GetUpgradeWithGlobalBonus(upgradeType, carType, level)
                      : mUpgradeData->GetUpgradeStat(upgradeType, level);
}

void StatBar::Refresh(Transition transition) {
  if (!mUpgradeData) return;
  labelName->SetText(UICopy::Garage_Categories()->Item(int(upgradeType)));
  const bool isLastLevel = mUpgradeData->IsMaxLevel(mUpgradeLevel);
  const float valueWithoutBonus = mUpgradeData->GetUpgradeStat(upgradeType, mUpgradeLevel);
  const float value = ValueAt(mUpgradeLevel);
  // At the last level, the bar of the next level gets the length of the bar of the current value, which hides it.
  const float nextValue = isLastLevel ? valueWithoutBonus : ValueAt(mUpgradeLevel + 1);
  const float maxValue = ValueAt(mUpgradeData->maxUpgradeLevel);
  const auto toFraction = [maxValue](float amount) { return maxValue > 0 ? amount / maxValue : 0; };

  // maxValue is a fraction itself, of the scale that all cars share. The bars within the background are fractions of maxValue.
  SetFill(barBg, maxValue, transition);
  SetFill(barValue, toFraction(valueWithoutBonus), transition);
  SetFill(barValueDisabled, toFraction(valueWithoutBonus), transition);
  if (barFlash) SetFill(barFlash, toFraction(valueWithoutBonus), transition);
  if (barMaxLevel) barMaxLevel->object->SetActive(isLastLevel);
  SetFill(barValueNextLevel, toFraction(nextValue), transition);
  barValueNextLevel->object->SetActive(isGainVisible);
  const bool hasBonus = mUserCarData && value > valueWithoutBonus;
  barHeroBonus->object->SetActive(hasBonus);
  if (hasBonus) SetFill(barHeroBonus, toFraction(value), transition);
  if (labelStatIncrease) ShowGain();
}

// Shows what the next level adds, as a fraction of everything that upgrades can add.
void StatBar::ShowGain() {
  const float totalGain = ValueAt(mUpgradeData->maxUpgradeLevel) - ValueAt(0);
  float gain = 0;
  if (mUserCarData && !mUpgradeData->IsMaxLevel(mUpgradeLevel) && totalGain > 0)
    gain = (ValueAt(mUpgradeLevel + 1) - ValueAt(mUpgradeLevel)) / totalGain;
  const double percent = double(std::lround(gain * 1000)) / 10;  // rounded to one decimal
  labelStatIncrease->object->SetActive(percent > 0);
  labelStatIncrease->SetText("+" + StringHelpers::FormatValueCommas(percent, 1) + "%");
}

// Sets the anchors, so that the bar keeps its proportion when the device is rotated.
void StatBar::SetFill(Ref<RectTransform> bar, float fraction, Transition transition) {
  Tween::KillAll(bar);
  const auto setAnchor = [bar](float to) { bar->SetAnchorMax({to, bar->AnchorMax().y}); };
  constexpr float minVisible = .01f;                                           // the sheet may set a length of 0 for smallestBar
  const float smallestBar = Data_Upgrades::Settings().Globals()->statsBarMin;  // length of the bar for a value of 0
  const float to = std::max(Lerp(smallestBar, 1.f, Clamp01(fraction)), minVisible);
  if (transition == Transition::Instant) return setAnchor(to);
  Tween::Value(bar, bar->AnchorMax().x, to, .4f, setAnchor)->SetUnscaled();
}

void StatBar::ToggleEnabled(bool isEnabled) {
  if (mEnabledState == isEnabled) return;
  mEnabledState = isEnabled;
  barValue->object->SetActive(isEnabled);
  barValueDisabled->object->SetActive(!isEnabled);
  labelName->SetMultiplier({1, 1, 1, isEnabled ? 1 : .3f});
}

void StatBar::SetGainVisible(bool visible) {
  isGainVisible = visible;
  barValueNextLevel->object->SetActive(visible);
}

void StatBar::Flash(float duration) {
  if (!barFlash) return;
  const Ref<CanvasGroup> flashGroup = barFlash->object->Get<CanvasGroup>();
  Tween::KillAll(flashGroup);
  flashGroup->SetAlpha(1);
  Tween::Fade(flashGroup, 0, duration)->SetUnscaled();
}

void StatBar::Fade(float destAlpha, float duration) {
  const Ref<CanvasGroup> group = object->Get<CanvasGroup>();
  if (!group) return;
  Tween::KillAll(group);
  if (duration > 0) Tween::Fade(group, destAlpha, duration)->SetUnscaled();
  else group->SetAlpha(destAlpha);
}

int StatBar::MaxLevel() const { return mUpgradeData ? mUpgradeData->maxUpgradeLevel : 0; }
