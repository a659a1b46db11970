#include "ui/events/EventsBackground.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(EventsBackground);

void EventsBackground::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(backgroundTop);
  FIELD(backgroundBot);
  FIELD(night);
}

void EventsBackground::HideAll() {
  for (auto& layer : {backgroundTop, backgroundBot}) layer->object->SetActive(false);
  Tween::KillAll(backgroundTop);
  Tween::KillAll(night);
  night->SetAlpha(0);
}

// Takes half of the time, so that the picture is dark before the panel's own shadow has gone.
void EventsBackground::Darken(float panelFadeDuration) {
  constexpr float darkness = .85f;
  Tween::KillAll(night);
  Tween::Fade(night, darkness, panelFadeDuration / 2);
}
void EventsBackground::Brighten(float panelFadeDuration) {
  Tween::KillAll(night);
  Tween::Fade(night, 0, panelFadeDuration / 2)->SetDelay(panelFadeDuration / 2);
}

void EventsBackground::RefreshBackground(Ref<Texture> newBg) {
  if (!newBg) return LogError("EventsBackground::RefreshBackground texture missing");
  Tween::KillAll(backgroundTop);
  backgroundTop->SetTexture(newBg);
  backgroundTop->SetAlpha(0);
  backgroundTop->object->SetActive(true);
  Tween::Fade(backgroundTop, 1, .4f)->SetUnscaled()->OnComplete(To<&EventsBackground::ResetBG>(this));
}
void EventsBackground::ResetBG() {  // the new picture takes the place of the previous one
  backgroundBot->SetTexture(backgroundTop->GetTexture());
  backgroundBot->object->SetActive(true);
  backgroundTop->SetAlpha(0);
}
