#include "ui/events/EventsBackground.h"
#include "boot/Assets.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(EventsBackground);

void EventsBackground::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(backgroundTop);
  FIELD(backgroundBot);
  FIELD(communityOverlayForeground);
  FIELD(communityOverlayBackground);
}

void EventsBackground::HideAll() {
  for (auto& layer : {backgroundTop, backgroundBot}) layer->object->SetActive(false);
  HideCommunityOverlays();
}

void EventsBackground::RefreshBackground(Ref<Texture> newBg) {
  if (!newBg) return LogError("EventsBackground::RefreshBackground texture missing");
  Tween::KillAll(backgroundTop);
  backgroundTop->SetTexture(newBg);
  backgroundTop->SetAlpha(0);
  backgroundTop->object->SetActive(true);
  Tween::Fade(backgroundTop, 1, .4f)->SetUnscaled()->OnComplete(To<&EventsBackground::ResetBG>(this));
}
void EventsBackground::ResetBG() {
  backgroundBot->SetTexture(backgroundTop->GetTexture());
  backgroundBot->object->SetActive(true);
  backgroundTop->SetAlpha(0);
}

void EventsBackground::HideCommunityOverlays() {
  Kill(tweenDelay);
  for (auto& overlay : {communityOverlayForeground, communityOverlayBackground}) overlay->object->SetActive(false);
}
void EventsBackground::RefreshCommunityOverlays() {
  HideCommunityOverlays();
  communityOverlayForeground->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, "Community_OverlayForeground"));
  communityOverlayForeground->object->SetActive(true);
  tweenDelay = Tween::Delay(1, To(this, [this] {
    communityOverlayBackground->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, "Community_OverlayBackground"));
    communityOverlayBackground->SetAlpha(0);
    communityOverlayBackground->object->SetActive(true);
    Tween::Fade(communityOverlayBackground, 1, 1)->SetUnscaled();
  }))->SetUnscaled();
}
