#pragma once
#include "core/MonoSingleton.h"
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

class DCopy;

namespace UI {

// Shown while the game waits, mostly for the server. A short wait shows nothing: it appears two seconds after it was asked
// for. From the request on, screens ignore the back key.
class Spinner : public MonoSingleton<Spinner> {
 public:
  static constexpr float DelayBeforeVisible = 2;  // s

  static void Show(bool isInstant, const DCopy* copy);  // none: "Connecting"; instant: fades in without the delay
  static void Hide();
  // A call that is repeated uses it in between: without a text it makes room for a question.
  static void Interrupt(const DCopy* copy);
  static void EndInterruption();  // it is again as the game has asked for last
  static bool IsVisible();
  static bool IsTransitioning();

  void AtDisable() override { _isTransitioning = false; }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override { engine::Kill(_tween); }

 private:
  void FadeIn(bool isInstant, const DCopy* copy);
  void FadeOut();
  void AtFadeEnd();
  bool _isTransitioning = false, isWanted = false;
  engine::Ref<engine::TextLabel> messageLabel;
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Ref<engine::Tween> _tween;
};

}  // namespace UI
