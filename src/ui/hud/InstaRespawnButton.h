#pragma once
#include "engine/animation/Sequence.h"
#include "toolkit/framework/ComponentCachedRectTransform.h"

namespace UI {

// The button that puts a stuck car back on the road. This class only fades and animates it; the HUD module handles the press.
class InstaRespawnButton : public ComponentCachedRectTransform {
 public:
  engine::Ref<engine::Tween> FadeIn();
  engine::Ref<engine::Tween> FadeOut();
  void HideImmediately();
  engine::Ref<engine::Sequence> StartAnimation();  // loops until the button is hidden
  void StopAnimation();

  void AtDestruction() override { StopAnimation(); }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float animationDuration = .4f;       // s in which the arrows turn once
  static constexpr float animationPauseDuration = .4f;  // s between two turns
  void SetUsable(bool to);                              // also ends a running fade
  void SwitchOff();
  engine::Ref<engine::RectTransform> arrows;
  engine::Ref<engine::SceneObject> key;  // names the key that presses the button; for keyboard players
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Curve scaleCurve;  // scale of the button while the arrows turn once
  engine::Ref<engine::Sequence> sequence;
};

}  // namespace UI
