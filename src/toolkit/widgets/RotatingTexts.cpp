/*
 * Shows a group of texts in turn, one at a time. StartRotating resets them and starts an endless
 * timer; each tick runs Rotate, which fades out the current text and then hands over to ShowNext,
 * which lets the next one rise and fade in. Calling StartRotating again is possible at any moment,
 * since it kills the running tweens first.
 */
#include "toolkit/widgets/RotatingTexts.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(RaceModuleButtonText);

void RaceModuleButtonText::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(text);
}
void RaceModuleButtonText::SetText(const std::string& to) {
  text->SetText(to);
  LayOutAll(text->rect);
}

// ---- texts

void RotatingTextManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(rotationTime);
  FIELD(buttonTexts);
  FIELD(keyIndex);
}

void RotatingTextManager::KillTweens() {
  for (auto& tween : {rotatingTextTween, fadeTween, moveTween}) Kill(tween);
}

void RotatingTextManager::StartRotating() {
  KillTweens();
  currentTextIndex = 0;
  for (auto& text : buttonTexts) {
    text->object->SetActive(true);
    text->SetAlpha(text == buttonTexts[0] ? 1 : 0);
    text->ResetPos();  // the text's movement may have been interrupted
  }
  if (buttonTexts.size() < 2) return;
  // Ticks are rotationTime apart, transition included: .2125 s fading out and .25 s fading in
  // leave about 2.5 of 3 s at rest.
  rotatingTextTween =
      Tween::Delay(rotationTime, To<&RotatingTextManager::Rotate>(this))->SetLoops(-1)->SetUpdate(TweenUpdate::Step);
}

void RotatingTextManager::Rotate() {
  constexpr float fadeOutDuration = .85f * animationDuration;  // a little shorter than the appearance of the next text
  const Ref<RaceModuleButtonText> current = CurrentButtonText();
  current->SetAlpha(1);
  fadeTween = Tween::Fade(current->GetCanvasGroup(), 0, fadeOutDuration)->OnComplete(To<&RotatingTextManager::ShowNext>(this));
}

void RotatingTextManager::ShowNext() {
  constexpr float rise = 35;  // units
  currentTextIndex = (currentTextIndex + 1) % int(buttonTexts.size());
  const bool isNewRound = currentTextIndex == 0;
  // A single condition, so that a keyIndex of 0 gives one call per round, not two.
  if (isNewRound || currentTextIndex == keyIndex) OnKeyIndexReached();
  const Ref<RaceModuleButtonText> next = CurrentButtonText();
  next->ResetPos();
  next->SetAlpha(0);
  moveTween = Tween::AnchorMoveY(next->GetRectTransform(), -rise, animationDuration)->SetEase(Ease::OutQuart)->From();
  fadeTween = Tween::Fade(next->GetCanvasGroup(), 1, animationDuration);
}
