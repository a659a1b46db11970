#include "ui/store/AttentionGlow.h"
#include "engine/animation/Tween.h"

using namespace engine;

namespace UI::Store {

static void Flash(Ref<Image> image, float fadeInDuration, float fadeOutDuration) {
  image->SetAlpha(0);
  image->object->SetActive(true);
  Tween::Fade(image, 1, fadeInDuration)->SetUnscaled();
  constexpr float fadeOutDelay = .1f;  // s; at least as long as each fade-in, which has to end first
  Tween::Fade(image, 0, fadeOutDuration)->SetDelay(fadeOutDelay)->SetEase(Ease::OutExpo)->SetUnscaled();
}

static void PlayParticles(Ref<SceneObject> particles, float delay) {
  particles->SetActive(false);
  Tween::Delay(delay, To(particles.Get(), [particles] { particles->SetActive(true); }))->SetUnscaled();
}

void AttentionGlow::GrowOuterGlow() const {
  constexpr float growth = 120;  // units
  RectTransform& glowRect = outerGlow->rect;
  Tween::CompleteAndKillAll(&glowRect);  // an earlier glow returns to the original size
  const Vector2 size = glowRect.SizeDelta();
  const auto restoreSize = [rect = Ref(&glowRect), size] { rect->SetSizeDelta(size); };
  outerGlow->SetAlpha(1);
  outerGlow->object->SetActive(true);
  Tween::Size(&glowRect, size + Vector2(growth), growTime)
      ->SetDelay(growDelay)
      ->SetEase(Ease::OutExpo)
      ->SetUnscaled()
      ->OnComplete(To(outerGlow.Get(), restoreSize));
  Tween::Fade(outerGlow, 0, fadeTime)->SetDelay(fadeDelay)->SetEase(Ease::OutQuint)->SetUnscaled();
}

void AttentionGlow::Play() const {
  if (!highlight || !highlightOver || !glow || !outerGlow) return;
  for (auto& image : {highlight, highlightOver, glow, outerGlow}) Tween::KillAll(image);
  highlight->SetColor(color);
  highlightOver->SetColor(color);
  Flash(highlight, .01f, 1);
  Flash(highlightOver, .1f, .3f);
  Flash(glow, .01f, 1);
  if (particles) PlayParticles(particles, particlesDelay);
  GrowOuterGlow();
}

}  // namespace UI::Store
