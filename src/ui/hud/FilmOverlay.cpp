#include "ui/hud/FilmOverlay.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;
using enum ENGINESTATE;

namespace UI {

REGISTER(BlackBarsReveal);
REGISTER(RaceTitleBanner);
REGISTER(FilmOverlay);

// ---- bars

void BlackBarsReveal::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(topBar);
  FIELD(bottomBar);
}

void BlackBarsReveal::AtCreation() {
  closedTopY = topBar->AnchoredPosition().y;
  closedBottomY = bottomBar->AnchoredPosition().y;
}

void BlackBarsReveal::SetOpenFraction(float fraction) {
  topBar->SetAnchoredPosition({topBar->AnchoredPosition().x, closedTopY + topBar->Size().y * fraction});
  bottomBar->SetAnchoredPosition({bottomBar->AnchoredPosition().x, closedBottomY - bottomBar->Size().y * fraction});
}

void BlackBarsReveal::Activate(float openFraction) {
  Tween::KillAll(this);
  isClosed = true;
  object->SetActive(true);
  SetOpenFraction(openFraction);
}

void BlackBarsReveal::CloseInstantly() { Activate(/*openFraction=*/0); }

void BlackBarsReveal::Close(float duration) {
  Activate(/*openFraction=*/1);
  Data_Audio::sounds().UIGameShutterClose()->Play();
  Tween::Value(this, /*from=*/1, /*to=*/0, duration, [this](float fraction) { SetOpenFraction(fraction); })
      ->SetUnscaled()
      ->SetEase(Ease::InQuad)
      ->OnComplete(To(this, [] { Data_Audio::sounds().UIGameShutterCloseEnd()->Play(); }));
}

void BlackBarsReveal::StartReveal(float duration) {
  if (!isClosed) return;
  isClosed = false;
  Tween::KillAll(this);  // the bars may still be closing
  Tween::Value(this, /*from=*/0, /*to=*/1, duration, [this](float fraction) { SetOpenFraction(fraction); })
      ->SetUnscaled()
      ->OnComplete(To(this, [this] { object->SetActive(false); }));
}

// ---- the title

// All training races share one title, so they show their own name and description. A mission race that was started without its
// mission has unfilled placeholders in its description, so its objective is shown instead.
RaceTitle TitleOf(Row<DRace> race) {
  if (!race) return {};
  if (race->IsTrainingRace()) return {race->NameSplit(), race->DescriptionSplit()};
  const std::string description = race->GetRaceDescription();
  const bool hasPlaceholders = description.find('{') != description.npos;
  return {race->GetRaceTitle(), hasPlaceholders ? DRace::GetRaceObjectiveText(race) : description};
}

void RaceTitleBanner::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(canvasGroup);
  FIELD(titleText);
  FIELD(subText);
}

void RaceTitleBanner::ShowBanner(float duration) {
  const Row<DRace> race = Storage::User().ProgressData().currentRace;
  const RaceTitle title = TitleOf(race);
  if (title.name.empty()) return;
  titleText->SetText(title.name);
  subText->SetText(title.description);
  const bool isFirstMissionRace = race == Row<DRace>(Data_Missions::MissionRaces().Tutorial_FirstMissionRace());
  subText->SetEnabled(!isFirstMissionRace);  // the dialogue before that race has just told its objective
  FadeInAndOut(duration > 0 ? duration : defaultDuration);
}

// The banner appears in game time, like the scene behind it. The time for reading is in real time, so that slow motion doesn't
// extend it.
void RaceTitleBanner::FadeInAndOut(float duration) {
  constexpr float fadeDuration = .15f;  // s
  const Callback<> fadeOut(this, [this, duration] {
    Tween::Fade(canvasGroup, 0, fadeDuration)->SetDelay(duration)->SetUnscaled()->OnComplete(To<&RaceTitleBanner::Hide>(this));
  });
  Tween::KillAll(canvasGroup);  // an earlier banner may still be fading
  canvasGroup->SetAlpha(0);
  object->SetActive(true);
  Tween::Fade(canvasGroup, 1, fadeDuration)->OnComplete(fadeOut);
}

void RaceTitleBanner::Hide() {
  Tween::KillAll(canvasGroup);
  object->SetActive(false);
}

// ---- the overlay

void FilmOverlay::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(bars);
  FIELD(title);
}

void FilmOverlay::AtCreation() {
  GameEvents::EngineStateChanged.Add<&FilmOverlay::OnStateChanged>(this);
  GameEvents::EngineHUDEventTriggered.Add<&FilmOverlay::OnHudEvent>(this);
  KovraEngine::CinematicCutscene::CinematicOverlayRequest.Add<&FilmOverlay::OnOverlayRequest>(this);
  bars->object->SetActive(false);
  title->object->SetActive(false);
}

void FilmOverlay::OnStateChanged(const EngineStateEvent& event) {
  constexpr float closeDuration = .35f;  // s
  constexpr float revealDuration = .5f;  // s
  const auto player = GameEngine::PlayerCar();
  const bool isWrecked = player && player->DidCrash;
  switch (event.newState) {
    case cinematic:
    case rollingStart: bars->CloseInstantly(); break;
    case wonLevel: bars->Close(closeDuration); break;
    case lostLevel:
      if (isWrecked) bars->StartReveal(revealDuration);  // the wreck has been watched, and no outro follows
      else bars->Close(closeDuration);
      break;
    case suspended: break;                              // the results screen opens next
    default: bars->StartReveal(revealDuration); break;  // running, and the other states of a race without a cut-scene
  }
}

void FilmOverlay::OnHudEvent(const EngineHUDEvent& event) {
  if (event.eventType == HUD_EVENT_TYPE::displaySuper) title->ShowBanner(event.eventParam);
}

void FilmOverlay::OnOverlayRequest(KovraEngine::cinematicOverlayRequestType type) {
  using enum KovraEngine::cinematicOverlayRequestType;
  constexpr float titleDuration = 3;                                  // s
  if (type == elSegundoIntroTitle) title->ShowBanner(titleDuration);  // requested by all intros, not only by that of El Segundo
  if (type == tapToDrop) title->Hide();  // a player who taps early gets here while the title is still shown
}

}  // namespace UI
