#pragma once
#include "engine/core/Routine.h"
#include "toolkit/framework/AnimationDefinition.h"

namespace engine {
class Animator;
class TextLabel;
}  // namespace engine
class FloatingText;

// The motions that menus and the HUD share, and safe ways to stop them. They follow game time unless they say otherwise. A
// routine is for the caller to start.
class AnimationHelper {
  using Rect = engine::Ref<engine::RectTransform>;
  using Label = engine::Ref<engine::TextLabel>;
  using TweenRef = engine::Ref<engine::Tween>;
  using SequenceRef = engine::Ref<engine::Sequence>;

 public:
  static constexpr float REVEAL_TEXT_SPEED = 50;  // characters a second
  static constexpr const char *panelAnimTweenId = "panelAnimTweenId", *tweenScaleId = "scale_tween";

  static float mainCanvasWidth();  // pixels; 0 without a screen manager

  // ---- to stop
  static bool SafeKill(TweenRef tween);                             // false: it wasn't running
  template <class T> static bool SafeKill(engine::Ref<T>* tween) {  // and forgets it
    return SafeKill(TweenRef(std::exchange(*tween, nullptr)));
  }
  static void SafeComplete(TweenRef tween);

  // ---- panels: several one after another, by their index
  static SequenceRef AnimateInPanel(Rect panel, int panelIndex, int verticalDistance, engine::Callback<> callback = {});
  static void AnimateOutPanel(Rect panel, int panelIndex, int verticalDistance, engine::Callback<> callback = {});
  static TweenRef AnimateScale(Rect rect, float scale, float speed);  // to and fro for ever; one that it has already goes on
  static void RotateReveal(Rect rect, const AnimationDefinition& timing, float delay = 0, engine::Callback<> onComplete = {});

  // ---- texts and numbers
  static TweenRef RevealText(Label label, engine::Callback<> endCallback = {}, float delay = 0);  // as if typed; real time
  static SequenceRef AnimateNumber(Label label, int startAmount, int newAmount, bool scaleUp, float duration,
      engine::Callback<> completeCallback = {}, const std::string& appendString = "", float delay = 0);  // real time
  static SequenceRef AnimateNumber(SequenceRef sequence, Label label, int startAmount, int newAmount, bool scaleUp, float duration,
      engine::Callback<> completeCallback = {}, const std::string& appendString = "", float delay = 0);
  static void AnimateDistance(Label label, float startAmount, float newAmount);  // m
  static engine::Ref<FloatingText> AnimateFloatingText(
      const std::string& id, const std::string& text, engine::Vector2 position, Rect parent);

  // ---- attention
  static engine::Routine ScaleAndFlash(Rect rect, engine::Ref<engine::Graphic> glow, int flashCount, float flashDuration,
      float flashScale, float originalScale, float delay);
  static void Flash(engine::Ref<engine::Graphic> glow, float flashDuration);
  // rises and fades; then it is off, and back in its place
  static void AnimateGain(Label label, engine::Callback<> onComplete = {});
  static void AnimateGain(Rect rect, engine::Callback<> onComplete = {});

  // Takes the children out of their group's hands, where they stand, so that they can move.
  static void DisableLayoutWorkAround(Rect layout);
  // A state of the animator, to its end; without the time scale by real time.
  static engine::Routine Play(
      engine::Ref<engine::Animator> animation, std::string clipName, bool useTimeScale, engine::Callback<> onComplete = {});
};
