#include "toolkit/widgets/ProgressBar.h"
#include "core/QuonLog.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(ProgressBar);

void ProgressBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(progressFill);
  OPTIONAL(progressLabel);
  OPTIONAL(progressFillImage);
  OPTIONAL(flash);
  FIELD(animationsCurves);
  FIELD(minNormalizedValue);
  FIELD(fillSpriteWhenFull);
  FIELD(bounce);
}

bool ProgressBar::CheckSetUp() const {
  if (!setupDone)
    QuonLog::LogError("Calling this method requires the Progress bar to be setup, please call Setup method first",
        QuonLog::Importance::EditorOnly);
  return setupDone;
}

// Remembers the look set by the template, before ShowValue changes it. An inactive bar can be set up and filled before AtCreation.
void ProgressBar::RememberLook() {
  if (setupDone) return;
  if (progressLabel) labelColor = progressLabel->GetColor();
  if (progressFillImage) defaultFillSprite = progressFillImage->Sprite();
}

void ProgressBar::Setup(float maxValue, float minValue, bool isInt, const std::string& suffix) {
  RememberLook();
  KillAnimateValue();
  maxValueSuffix = suffix;
  min = minValue;
  max = maxValue;
  labelIsInt = isInt;
  setupDone = true;
}

// ---- value

void ProgressBar::SetProgress(float value) {
  if (!CheckSetUp()) return;
  currentValue = value <= 0 ? 0 : std::max(value, minNormalizedValue);
  ShowValue();
  UpdateLabel();
  UpdateFill();
}

void ProgressBar::ShowValue() {
  progressFill->SetValue(GetFillValueNormalized());
  progressFill->object->SetActive(GetFillValue() > 0);
  if (!progressLabel) return;
  // A label on the fill is dark, with an outline in the fill's colour.
  const bool isOnFill = progressFillImage && IsLabelOnFill();
  progressLabel->SetColor(isOnFill ? colors::Ink : labelColor);
  progressLabel->SetOutline(isOnFill ? progressFillImage->GetColor() : colors::Ink, 3);
}

// Returns true if the label lies on the fill, where white digits would be illegible.
bool ProgressBar::IsLabelOnFill() const {
  constexpr float minFillBelowLabel = .55f;  // a label in the middle of the bar is mostly on the fill from this value on
  const RectTransform& label = progressLabel->rect;
  return GetFillValueNormalized() > minFillBelowLabel && progressFill->rect.Covers(label.ToScreen()(label.Rect().Center()));
}

void ProgressBar::UpdateFill() {
  if (!progressFillImage || fillSpriteWhenFull.empty() || defaultFillSprite.empty()) return;
  progressFillImage->SetSprite(currentValue >= max ? fillSpriteWhenFull : defaultFillSprite);
}

// Shows "current/maximum". Both numbers have decimals only if the current one needs them.
void ProgressBar::UpdateLabel(float current, float maximum) {
  const bool isWholeNumber = labelIsInt || current == std::floor(current);
  auto format = [&](float value) {
    std::string number = StringHelpers::FormatValueCommas(value, isWholeNumber ? 0 : 2);
    if (!isWholeNumber && number.back() == '0') number.pop_back();
    return number;
  };
  SetLabel(format(current) + "/" + format(maximum) + maxValueSuffix);
}

// ---- animation

void ProgressBar::AnimateToValue(float finalValue, Callback<> onComplete, float overrideAnimDuration) {
  if (!CheckSetUp()) return;
  KillAnimateValue();
  const float change = finalValue - currentValue;
  const float maxDuration = animationsCurves.animations.at(0).duration;
  // An increase by three units or more takes the full time; an increase by one, or a decrease, takes a third of it.
  const float usualDuration = Clamp(change * maxDuration / 3, maxDuration / 3, maxDuration);
  const float duration = overrideAnimDuration > UsualDuration ? overrideAnimDuration : usualDuration;
  onAnimated = std::move(onComplete);
  animateToValueTween = Tween::Value<float>(
      this, [this] { return currentValue; }, [this](float value) { SetProgress(value); }, finalValue, duration)
                            ->SetEase(Ease::Linear)
                            ->OnComplete(To<&ProgressBar::AtAnimated>(this));
  if (bounce) Bounce(int(Clamp(change, 1.f, 3.f)));  // one bounce for each unit gained, at least one and at most three
}
void ProgressBar::AtAnimated() {
  const Callback<> callback = std::exchange(onAnimated, {});
  callback();
}

void ProgressBar::UpdateLabelAfterDalay(float current, float maximum) {
  if (!animateToValueTween) return;
  onAnimated = To(this, [this, current, maximum, callback = onAnimated] {
    UpdateLabel(current, maximum);
    callback();
  });
}

void ProgressBar::BounceIncrement(int incrementValue, bool withFlash) {
  if (!CheckSetUp()) return;
  Bounce(1);
  SetProgress(currentValue + float(incrementValue));
  if (withFlash) Flash();
  Data_Audio::sounds().UIGameCompleteStarCountUp()->Play();
}

void ProgressBar::Bounce(int bounceCount) {
  if (bounceTween) {
    bounceTween->Kill();
    rect.SetLocalScale(1);  // the interrupted bounce has left the bar enlarged
  }
  const KovraCurve& timing = animationsCurves.animations.at(1);
  bounceTween = Tween::Scale(&rect, 1.1f, timing.duration)->SetEase(timing.curve)->SetLoops(bounceCount)->From();
}

void ProgressBar::Flash() {
  if (!flash) return;
  CompleteAndKill(flashTween);  // completes a running flash, which would otherwise stay visible
  flashTween = Tween::Fade(flash, 1, animationsCurves.animations.at(1).duration)->From();
}
