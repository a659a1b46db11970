#pragma once
#include <string>
#include "engine/animation/Sequence.h"
#include "engine/core/Routine.h"
#include "toolkit/framework/AnimationDefinition.h"

namespace engine {
class Animator;
class TextLabel;
}  // namespace engine
class FloatingText;

// Animations shared by menus and the HUD. They run in game time unless noted otherwise. A returned routine has to be started by the
// caller.
class AnimationHelper {
  using Rect = engine::Ref<engine::RectTransform>;
  using Label = engine::Ref<engine::TextLabel>;
  using TweenRef = engine::Ref<engine::Tween>;
  using SequenceRef = engine::Ref<engine::Sequence>;

 public:
  // ---- panels
  struct PanelOptions {
    int panelIndex = 0;           // the higher it is, the later the animation begins: several panels move one after another
    int verticalDistance = 0;     // units above the panel's place at which it starts or ends; negative: below
    engine::Callback<> callback;  // called at the end of the animation
  };
  static SequenceRef AnimateInPanel(Rect panel, PanelOptions options);  // the panel slides to its place and fades in
  // Turns the rectangle into view, like a door that closes.
  static void RotateReveal(Rect rect, const AnimationDefinition& timing, float delay = 0, engine::Callback<> onComplete = {});
  // Disables the layout group and leaves its children where they are, so that they can be animated.
  static void DisableLayoutWorkAround(Rect layout);

  // ---- attention
  // Pulses for ever: the rectangle grows to this scale and shrinks again. speed: a factor. Returns the running tween if the
  // rectangle already pulses.
  static TweenRef AnimateScale(Rect rect, float scale, float speed = 1);
  static constexpr const char* tweenScaleId = "scale_tween";  // id of these tweens
  // Lets the text or rectangle rise and fade out, then switches it off and returns it to its place.
  static void AnimateGain(Label label, engine::Callback<> onComplete = {});
  static void AnimateGain(Rect rect, engine::Callback<> onComplete = {});
  // Shows a message that rises from this position in pixels and fades out. If a message with the same id is still visible, that one
  // rises again from there, with its old text.
  static engine::Ref<FloatingText> AnimateFloatingText(
      const std::string& id, const std::string& text, engine::Vector2 position, Rect parent);

  // ---- texts and numbers, in real time
  static constexpr float REVEAL_TEXT_SPEED = 50;                                                  // characters per second
  static TweenRef RevealText(Label label, engine::Callback<> endCallback = {}, float delay = 0);  // letter by letter
  struct NumberOptions {
    bool scaleUp = false;  // enlarges the label during the animation
    float duration = 1;    // s
    engine::Callback<> completeCallback;
    std::string appendString;  // follows the number
    float delay = 0;           // s before each step: growing and shrinking (with scaleUp), and counting

    // ---- not used by the game yet
    SequenceRef sequence;  // to which the animation is appended; null: a new one
  };
  static SequenceRef AnimateNumber(Label label, int startAmount, int newAmount, NumberOptions options);

  // ---- not called by the game yet
  static float mainCanvasWidth();                                   // pixels; 0 without a screen manager
  static bool SafeKill(TweenRef tween);                             // false if it wasn't running
  template <class T> static bool SafeKill(engine::Ref<T>* tween) {  // also sets the reference to null
    const TweenRef running = *tween;
    *tween = nullptr;
    return SafeKill(running);
  }
  static void SafeComplete(TweenRef tween);
  static void AnimateOutPanel(Rect panel, PanelOptions options);
  static constexpr const char* panelAnimTweenId = "panelAnimTweenId";            // id of the tweens of AnimateOutPanel
  static void AnimateDistance(Label label, float startAmount, float newAmount);  // m
  static void Flash(engine::Ref<engine::Graphic> glow, float flashDuration);     // shows the glow, which then fades out
  // With each flash, the rectangle jumps to flashScale and shrinks back to originalScale.
  static engine::Routine ScaleAndFlash(Rect rect, engine::Ref<engine::Graphic> glow, int flashCount, float flashDuration,
      float flashScale, float originalScale, float delay);
  // Plays a state of the animator. useTimeScale: false plays it in real time, waits for its end, and then calls onComplete; true
  // only starts it in game time, and never calls onComplete.
  static engine::Routine Play(
      engine::Ref<engine::Animator> animation, std::string clipName, bool useTimeScale, engine::Callback<> onComplete = {});
};
