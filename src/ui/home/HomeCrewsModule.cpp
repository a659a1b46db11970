/*
 * Runs the crews tab and ties its background texture to the tab's life: OnOpen loads it, and both
 * OnClose and AtDestruction release it.
 */
#include "ui/home/HomeCrewsModule.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(HomeCrewsModule);

void HomeCrewsModule::Declare(Declaration& d) {
  HomeScreenModule::Declare(d);
  FIELD(headline);
  FIELD(Background);
  FIELD(gradient);
}

void HomeCrewsModule::OnOpen() {
  UI::Header::SetInfoPanelVisible(true);
  // A texture that is still set is kept instead of being loaded again.
  if (!Background->GetTexture()) Background->SetTexture(Assets::LoadTexture({"Crews/"}, "CrewsBackground"));
  HomeScreenModule::OnOpen();
  headline->Animate({.delay = .3f});
}

void HomeCrewsModule::OnClose() {
  HomeScreenModule::OnClose();
  ReleaseBackground();
}

void HomeCrewsModule::AtDestruction() {
  HomeScreenModule::AtDestruction();
  ReleaseBackground();
}

void HomeCrewsModule::ReleaseBackground() {
  if (Background) Assets::UnloadResourcesTexture(Background);
}

void HomeCrewsModule::OnScreenSlidingStarts(bool slideIn) {
  // The cover clears over 0.5 s on the way in, but returns within 0.1 s on the way out.
  if (slideIn) Tween::Fade(gradient, 0, .5f)->SetEase(Ease::Linear);
  else Tween::Fade(gradient, 1, .1f)->SetEase(Ease::Linear);
}
