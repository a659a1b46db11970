#include "ui/store/AttentionGlow.h"
#include "engine/animation/Tween.h"

using namespace engine;

namespace UI::Store {

static void Flash(Ref<Image> image, float fadeInDuration, float fadeOutDuration) {
  image->SetAlpha(0);
  image->object->SetActive(true);
  Tween::Fade(image, 1, fadeInDuration)->SetUnscaled();
  Tween::Fade(image, 0, fadeOutDuration)->SetDelay(.1f)->SetEase(Ease::OutExpo)->SetUnscaled();
}

void AttentionGlow::Play() const {
  if (!highlight || !highlightOver || !glow || !outerGlow) return;
  for (auto& image : {highlight, highlightOver, glow, outerGlow}) Tween::KillAll(image);
  Tween::CompleteAndKillAll(&outerGlow->rect);
  highlight->SetColor(color);
  highlightOver->SetColor(color);
  Flash(highlight, .01f, 1);
  Flash(highlightOver, .1f, .3f);
  Flash(glow, .01f, 1);
  if (particles) {
    particles->SetActive(false);
    Tween::Delay(particlesDelay,
        {particles.Get(),
            [burst = particles] {
              if (burst) burst->SetActive(true);
            }})
        ->SetUnscaled();
  }

  constexpr float growth = 120;  // units
  RectTransform& glowRect = outerGlow->rect;
  const Vector2 size = glowRect.SizeDelta();
  outerGlow->SetAlpha(1);
  outerGlow->object->SetActive(true);
  Tween::Size(&glowRect, size + Vector2(growth), growTime)
      ->SetDelay(growDelay)
      ->SetEase(Ease::OutExpo)
      ->SetUnscaled()
      ->OnComplete(To(outerGlow.Get(), [rect = Ref(&glowRect), size] {
        if (rect) rect->SetSizeDelta(size);
      }));
  Tween::Fade(outerGlow, 0, fadeTime)->SetDelay(fadeDelay)->SetEase(Ease::OutQuint)->SetUnscaled();
}

}  // namespace UI::Store
