#include "ui/home/HeaderBars.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "game/data/player/DUserLevel.h"
#include "game/profile/UserData.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(HeaderCurrencyBar);
REGISTER(PowerBar);
REGISTER(PowerSpinner);

// ---- effects of a coin that reaches a bar

static Ref<Tween> Bounce(RectTransform& rect) {
  rect.SetLocalScale(1.15f);
  return Tween::Scale(&rect, 1, .2f)->SetUnscaled();
}

static void Flash(Ref<Graphic> glow) {
  if (!glow) return;
  Tween::KillAll(glow);
  glow->object->SetActive(true);
  glow->SetAlpha(.7f);
  Tween::Fade(glow, 0, .05f)->SetUnscaled()->OnComplete(To(glow.Get(), [glow] { glow->object->SetActive(false); }));
}

static void HideGlow(Ref<Graphic> glow) {
  if (!glow) return;
  glow->SetAlpha(0);
  glow->object->SetActive(false);
}

// ---- cash and gold

void HeaderCurrencyBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(plusButton);
  FIELD(amountLabel);
  FIELD(currencyIcon);
  OPTIONAL(glow);
}

void HeaderCurrencyBar::AtCreation() { HideGlow(glow); }

void HeaderCurrencyBar::ShowAmount(int value) {
  shownAmount = value;
  amountLabel->SetText(StringHelpers::FormatValueCommas(value));
}

void HeaderCurrencyBar::UpdateImmediately(int newValue) {
  Kill(countTween);
  amount = newValue;
  ShowAmount(newValue);
}

void HeaderCurrencyBar::UpdateAnimated(int newValue) {
  if (newValue == amount) return;
  Kill(countTween);
  amount = newValue;
  countTween = Tween::Value<int>(
      this, [this] { return shownAmount; }, [this](int value) { ShowAmount(value); }, newValue, /*duration=*/1);
}

void HeaderCurrencyBar::IncrementValueBounce(int incrementValue) {
  UpdateImmediately(amount + incrementValue);
  Kill(bounceTween);
  Flash(glow);
  bounceTween = Bounce(rect);
}

// ---- level

void PowerBar::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(LevelLabel);
  FIELD(pointsLabel);
  FIELD(fill);
  OPTIONAL(glow);
}

void PowerBar::AtCreation() {
  fillMaxWidth = fill->Size();
  HideGlow(glow);
}

Vector2 PowerBar::FillSize() const {
  const float progress = nextLevelPoints > 0 ? Clamp01(float(currentPoints) / float(nextLevelPoints)) : 0;
  return {progress * fillMaxWidth.x, fillMaxWidth.y};
}

// Returns at most the points for a full bar, since the player may already have enough for a level that hasn't been celebrated.
int PowerBar::PointsWithinLevel() const {
  return std::clamp(Storage::User().LevelPoints() - levelStartPoints, 0, std::max(nextLevelPoints, 0));
}

void PowerBar::ShowPoints() {
  pointsLabel->SetText(StringHelpers::FormatValueCommas(currentPoints) + "/" + StringHelpers::FormatValueCommas(nextLevelPoints));
}

// Returns the level that the bar should show. The level in the profile only rises when the level-up is celebrated. Instant updates
// happen just before the celebration, so they already show the new level.
static Row<DUserLevel> LevelToShow(Transition transition) {
  const UserData& user = Storage::User();
  const Row<DUserLevel> level = DUserLevel::GetLevelData(user.UserLevel());
  const bool hasNewLevel = user.LevelPoints() >= level->totalToNextLevel && !DUserLevel::IsMaxLevel(level->level);
  return transition == Transition::Instant && hasNewLevel ? DUserLevel::GetLevelDataFromPoints(user.LevelPoints()) : level;
}

void PowerBar::UpdatePower(Transition transition) {
  const Row<DUserLevel> level = LevelToShow(transition);
  nextLevelPoints = level->DeltaToNextLevel();
  levelStartPoints = level->TotalToReachLevel();
  currentPoints = PointsWithinLevel();
  if (LevelLabel) LevelLabel->SetText(StringHelpers::TwoDigits(level->level));
  ShowPoints();

  const Vector2 size = FillSize();
  Tween::KillAll(fill);
  fill->object->SetActive(size.x > 0);
  if (transition == Transition::Animated) GrowTo(size);
  else fill->SetSize(size);
}

void PowerBar::GrowTo(Vector2 size) {
  if (size.x < fill->Width()) fill->SetSize({0, size.y});  // a new level begins
  const float growth = size.x - fill->Width();
  if (growth <= 0) return;
  constexpr float fullBarDuration = 4;  // s
  const auto getSize = [fill = fill] { return fill->Size(); };
  const auto setSize = [fill = fill](Vector2 to) { fill->SetSize(to); };
  Tween::Value<Vector2>(fill, getSize, setSize, size, growth / fillMaxWidth.x * fullBarDuration);
}

void PowerBar::IncrementPower(int incrementValue) {
  // Several showers of coins can fly at the same time. The first to end shows all points, so later coins mustn't add any.
  currentPoints = std::min(currentPoints + incrementValue, PointsWithinLevel());
  ShowPoints();
  Tween::KillAll(fill);
  Tween::KillAll(&rect);
  fill->object->SetActive(true);
  fill->SetSize(FillSize());
  Bounce(rect);
  Flash(glow);
}

void PowerBar::SetLevelLabel(int level) {
  if (LevelLabel) LevelLabel->SetText(std::to_string(level));
}

void PowerBar::RaiseOnTop() {
  constexpr int orderAboveScreens = 2;
  SceneObjectExtensions::GetOrAddComponent<Canvas>(object)->DrawSeparately(orderAboveScreens);
}

void PowerBar::BringBackToNomalLayer() {
  if (Ref<Canvas> canvas = object->Get<Canvas>()) canvas->Destroy();
}

// ---- the badge of the player's level, which spins from time to time

void PowerSpinner::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(powerImage);
  FIELD(garagePowerLevelLabel);
  FIELD(garagePowerLabelRotationCurve);
}

void PowerSpinner::Activate(bool active) {
  Kill(loopTween);
  Kill(rotateTween);
  SetSpin(0);
  if (active) loopTween = Tween::Delay(spinningPeriod, To<&PowerSpinner::Spin>(this))->SetLoops(-1)->SetUnscaled();
}

void PowerSpinner::Spin() {
  Kill(rotateTween);
  spinProgress = 0;
  const auto setProgress = [this](float to) {
    spinProgress = to;
    SetSpin(to);
  };
  const auto getProgress = [this] { return spinProgress; };
  rotateTween = Tween::Value<float>(this, getProgress, setProgress, /*to=*/1, spinDuration);
  rotateTween->SetEase(Ease::Linear)->SetUnscaled()->OnKill(To(this, [this] { SetSpin(0); }));
}

void PowerSpinner::SetSpin(float progress) {
  if (!powerImage || !garagePowerLevelLabel) return;  // already destroyed
  powerImage->SetLocalEulerAngles({0, progress * 360, 0});
  const bool isSpinning = progress > 0 && progress < 1;
  garagePowerLevelLabel->rect.SetLocalEulerAngles({0, isSpinning ? garagePowerLabelRotationCurve.Evaluate(progress) : 0, 0});
}

}  // namespace UI
