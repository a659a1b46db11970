#pragma once
#include "engine/animation/Tween.h"
#include "toolkit/framework/UIExtension.h"

namespace UI {

// Puts a car that is stuck back on the road. This part only comes, goes, and turns its arrows; the HUD module answers the press.
class InstaRespawnButton : public ComponentCachedRectTransform {
 public:
  engine::Ref<engine::Tween> FadeIn();
  engine::Ref<engine::Tween> FadeOut();
  void HideImmediately();
  engine::Ref<engine::Sequence> StartAnimation();  // until it goes
  void StopAnimation();

  void AtDestruction() override { StopAnimation(); }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float animationDuration = .4f, animationPauseDuration = .4f;  // s: one turn, and until the next
  void SetUsable(bool to);
  void SwitchOff();
  engine::Ref<engine::RectTransform> arrows;
  engine::Ref<engine::SceneObject> key;  // that presses it, for whoever plays with keys
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Curve scaleCurve;  // of the button, over one turn
  engine::Ref<engine::Sequence> sequence;
};

}  // namespace UI
