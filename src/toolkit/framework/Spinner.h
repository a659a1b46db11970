#pragma once
#include "core/MonoSingleton.h"
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

class DCopy;

namespace UI {

// A rotating sign with a text, shown while the game waits, mostly for the server. It appears two seconds after the request, so that
// short waits show nothing. From the request on, screens ignore the back key.
class Spinner : public MonoSingleton<Spinner> {
 public:
  static constexpr float DelayBeforeVisible = 2;  // s

  static void Show(const DCopy* copy = nullptr);           // null for "Connecting"
  static void ShowInstantly(const DCopy* copy = nullptr);  // fades in without the delay
  static void Hide();
  // Shows another text while a server call is retried. Null hides the spinner, to make room for a question.
  static void Interrupt(const DCopy* copy);
  static void EndInterruption();  // shows "Connecting" again if the game still waits, else hides the spinner
  static bool IsVisible();        // true while the game waits: from the request until the spinner has faded out
  static bool IsTransitioning();  // true while the spinner fades, and during the delay before it appears

  void AtDisable() override { _isTransitioning = false; }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override { engine::Kill(_tween); }

 private:
  void Request(float delay, const DCopy* copy);
  void FadeIn(float delay, const DCopy* copy);
  void FadeOut();
  void AtFadeEnd();
  bool _isTransitioning = false;
  bool isRequested = false;
  engine::Ref<engine::TextLabel> messageLabel;
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Ref<engine::Tween> _tween;
};

}  // namespace UI
