/*
 * Plays an endless pulse on one ring at a time; Start replaces the previous sequence, and Stop
 * ends it and hides the ring.
 */
#include "ui/hud/ThumbPulse.h"

using namespace engine;

namespace UI {

void ThumbPulse::Start(Ref<Graphic> newRing) {
  Kill(sequence);
  ring = newRing;
  ring->object->SetActive(true);
  ring->SetAlpha(0);
  ring->rect.SetLocalScale(1);

  constexpr float fadeInDuration = .2f;    // s
  constexpr float fadeOutDuration = 1.2f;  // s
  constexpr float finalScale = 1.8f;
  sequence = Sequence::Create();
  // The growth spans the whole cycle of 0.2 + 1.2 = 1.4 s, while the ring fades in until 0.2 s and
  // then out.
  sequence->Insert(0, Tween::Scale(&ring->rect, finalScale, fadeInDuration + fadeOutDuration));
  sequence->Insert(0, Tween::Fade(ring, 1, fadeInDuration));
  sequence->Insert(fadeInDuration, Tween::Fade(ring, 0, fadeOutDuration));
  sequence->SetLoops(-1)->SetUnscaled();
}

void ThumbPulse::Stop() {
  Kill(sequence);
  if (ring) Hide(ring);
}

void ThumbPulse::Hide(Ref<Graphic> ring) {
  ring->SetAlpha(0);
  ring->object->SetActive(false);
}

}  // namespace UI
