#include "ui/hud/ThumbPulse.h"

using namespace engine;

namespace UI {

void ThumbPulse::Start(Ref<Graphic> ring) {
  Kill(sequence);
  ring->object->SetActive(true);
  ring->SetAlpha(0);
  ring->rect.SetLocalScale(1);
  sequence = Sequence::Create();
  sequence->Insert(0, Tween::Scale(&ring->rect, 1.8f, 1.4f));
  sequence->Insert(0, Tween::Fade(ring, 1, .2f));
  sequence->Insert(.2f, Tween::Fade(ring, 0, 1.2f));
  sequence->SetLoops(-1)->SetUnscaled();
}

void ThumbPulse::Stop(Ref<Graphic> ring) {
  Kill(sequence);
  Hide(ring);
}
void ThumbPulse::Hide(Ref<Graphic> ring) {
  ring->SetAlpha(0);
  ring->object->SetActive(false);
}

}  // namespace UI
