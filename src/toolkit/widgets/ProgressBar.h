#pragma once
#include <string>
#include "engine/core/Routine.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/AnimationDefinition.h"

// Shows an amount out of a maximum: cards, league points, a mission's steps. It counts up to a new value with a few bounces,
// flashes, and looks different when it is full.
class ProgressBar : public engine::RectPart {
 public:
  // Has to be called first. labelIsInt: the label shows whole numbers; maxValueSuffix: text after the maximum.
  virtual void Setup(float maxValue, float minValue = 0, bool labelIsInt = true, const std::string& maxValueSuffix = "");
  virtual void SetProgress(float value);

  // overrideAnimDuration: s. UsualDuration: depends on how much the value changes.
  static constexpr float UsualDuration = -1;
  void AnimateToValue(float finalValue, float overrideAnimDuration = UsualDuration) {
    AnimateToValue(finalValue, {}, overrideAnimDuration);
  }
  void AnimateToValue(float finalValue, engine::Callback<> onComplete, float overrideAnimDuration = UsualDuration);
  void BounceIncrement(int incrementValue, bool withFlash);  // adds to the value at once, with a bounce and a sound
  engine::Routine WaitForAnimateToComplete() { co_await animateToValueTween; }
  void KillAnimateValue() {
    engine::Kill(animateToValueTween);
    animateToValueTween = nullptr;
    onAnimated = {};  // breaks a reference cycle: the callback may reference this bar
  }

  float GetValue() const { return currentValue; }  // may exceed the maximum
  float GetFillValue() const { return engine::Clamp(currentValue, min, max); }
  float GetFillValueNormalized() const { return engine::InverseLerp(min, max, currentValue); }
  engine::Ref<engine::Image> BarFillImage() const { return progressFillImage; }

  void SetLabel(const std::string& text) {
    if (progressLabel) progressLabel->SetText(text);
  }
  void UpdateLabel() { UpdateLabel(currentValue, max); }
  void UpdateLabel(float current, float maximum);
  // Updates the label when the running animation ends; does nothing without one.
  void UpdateLabelAfterDalay(float current, float maximum);
  void UpdateFill();  // chooses the sprite of the fill: a full bar can have a different one
  void Bounce(int bounceCount);
  void Flash();

  void AtCreation() override { RememberLook(); }
  void AtEnable() override { ShowValue(); }
  void AtDestruction() override { KillAnimateValue(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetFillSprite(const std::string& sprite) {
    if (progressFillImage) progressFillImage->SetSprite(sprite);
  }
  void SetLabelVisible(bool visible) {
    if (progressLabel) progressLabel->object->SetActive(visible);
  }

 private:
  void RememberLook();
  bool CheckSetUp() const;  // returns false and logs an error if Setup wasn't called
  void ShowValue();         // updates the length of the fill, and the label's colours, which depend on it
  bool IsLabelOnFill() const;
  void AtAnimated();
  engine::Ref<engine::FillBar> progressFill;     // the coloured part, which grows with the value
  engine::Ref<engine::TextLabel> progressLabel;  // "3/10"
  engine::Ref<engine::Image> progressFillImage;  // picture of progressFill
  engine::Ref<engine::CanvasGroup> flash;        // lies over the bar
  // The first entry is the timing of the value, the second that of bounces and flashes.
  AnimationDefinitionMulticurves animationsCurves = AnimationDefinitionMulticurves::Get("progressBar");
  // Despite its name, not normalised: smaller positive values are raised to this minimum, so that they are visible.
  float minNormalizedValue = 0;
  engine::SpriteName fillSpriteWhenFull;
  bool bounce = true;  // AnimateToValue also bounces

  float min = 0;
  float max = 1;
  float currentValue = 0;
  std::string maxValueSuffix;
  std::string defaultFillSprite;
  engine::Color labelColor = engine::colors::White;  // colour of the label while there is no fill behind it
  bool labelIsInt = true;
  bool setupDone = false;
  engine::Callback<> onAnimated;
  engine::Ref<engine::Tween> animateToValueTween;
  engine::Ref<engine::Tween> bounceTween;
  engine::Ref<engine::Tween> flashTween;
};
