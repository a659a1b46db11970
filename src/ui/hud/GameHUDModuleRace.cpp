#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/HUDLessons.h"
#include "ui/hud/HUDPrompt.h"
#include "ui/hud/InstaRespawnButton.h"
#include "ui/hud/gauges/HUDBoostBar.h"
#include "ui/hud/gauges/HUDLensDirt.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;

namespace UI {

// ---- visibility

void GameHUDModule::SetVisible(bool visible, Transition) {
  object->SetActive(visible);
  // OnRaceEnded disables the canvas, and a restarted race uses the same HUD. While the object is inactive, this has no effect.
  if (const Ref<Canvas> canvas = object->Get<Canvas>()) canvas->SetEnabled(true);
}

void GameHUDModule::FadeTo(float alpha, float delay, Callback<> onComplete) {
  constexpr float duration = .2f;  // s
  Kill(mFadeTween);
  mFadeTween = Tween::Fade(CanvasGroup(), alpha, duration)->SetDelay(delay)->SetUnscaled()->OnComplete(std::move(onComplete));
}

void GameHUDModule::FadeInFromClear(float delay, Callback<> onComplete) {
  CanvasGroup()->SetAlpha(0);
  FadeIn(delay, std::move(onComplete));
}

// ---- race states

void GameHUDModule::OnEngineStateChanged(const EngineStateEvent& event) {
  switch (event.newState) {
    case ENGINESTATE::running:
      if (event.oldState == ENGINESTATE::paused) OnPauseEnded();
      break;
    case ENGINESTATE::paused:
      // Puts the pause button back: the hint about driving trouble may have lifted it above the popups.
      m_PauseButton->object->SetParent(m_LeftGroup->object);
      break;
    case ENGINESTATE::closed: OnGameEngineShutdown(); break;
    case ENGINESTATE::reload:
      m_FloatingInfoManager->RemoveAll();  // the cars of these panels no longer exist
      CanvasGroup()->SetAlpha(0);          // the HUD stays invisible until the intro is over
      mLessons->RestartRace();
      break;
    case ENGINESTATE::starting:
      CreateLensDirt();
      // A lesson that is about to open mustn't be interrupted by a pause.
      mPauseGuard = GameEngine::Instance()->RegisterPauseGuard([this] { return !mLessons->IsLessonPending(); });
      break;
    case ENGINESTATE::outOfBounds:
      m_PromptWarning->Hide(Transition::Instant);
      m_InstaRespawnButton->HideImmediately();
      break;
    default: break;
  }
}

void GameHUDModule::OnPauseEnded() {
  mLessons->OnClosingPauseMenuAfterTroubleDriving();
  InitializeMinimapPosition();  // the player may have inverted the layout in the settings
}

void GameHUDModule::OnGameEngineShutdown() {
  DestroyLensDirt();
  StopRoutines();
}

void GameHUDModule::OnRaceIntroComplete() {
  m_LeftGroup->object->SetActive(true);
  m_ScreenContainer->object->SetActive(true);
  CreateAllCarFloatingInfo();
  SetupRankList();  // repeated here, since resetting a race replaces its cars
  FadeInFromClear();
}

// ---- panels above the cars

void GameHUDModule::CreateAllCarFloatingInfo() {
  m_FloatingInfoManager->RemoveAll();
  if (!GameEngine::IsInstantiated()) return;
  for (const Car& car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) CreateCarFloatingInfoIfRequired(car);
}

void GameHUDModule::CreateCarFloatingInfoIfRequired(Car car) {
  // mCurrentRace isn't used here, since the first cars appear before Initialize sets it.
  if (car) m_FloatingInfoManager->Add(Storage::User().ProgressData().currentRace, car);
}

// ---- dirt on the lens of the camera

void GameHUDModule::CreateLensDirt() {
  if (mLensDirt || !UserSettingsData::Quality()->lensDirt) return;
  const Ref<HUDLensDirt> lensDirtTemplate = Resources::Load<HUDLensDirt>("LensDirt/LensDirt");
  if (!lensDirtTemplate) return;
  mLensDirt = lensDirtTemplate->object->Copy(object)->Get<HUDLensDirt>();
  mLensDirt->object->SetAsFirstSibling();
}

void GameHUDModule::DestroyLensDirt() {
  if (const Ref<HUDLensDirt> lensDirt = std::exchange(mLensDirt, nullptr)) lensDirt->object->Destroy();
}

// ---- the respawn button

void GameHUDModule::OnInstaRespawnPressed() {
  const Car player = GameEngine::PlayerCar();
  if (!player) return LogError("GameHUDModule::OnInstaRespawnPressed::CarManager/PlayerCar is null");
  // A car that is out of bounds is already being respawned.
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::running) player->Respawn({.enableCameraSequence = true});
}

// ---- not called by the game yet

void GameHUDModule::FadeInBoostBar() {
  m_BoostBar->object->SetActive(true);
  if (const auto group = m_BoostBar->object->Get<engine::CanvasGroup>()) group->SetAlpha(1);
}

void GameHUDModule::OnHideInstaRespawnButton(Transition transition) {
  if (transition == Transition::Instant) m_InstaRespawnButton->HideImmediately();
  else m_InstaRespawnButton->FadeOut();
}

void GameHUDModule::OnSensitivityChanged(float amount) { UserSettingsData::SetControlSensitivty(amount); }

void GameHUDModule::MovePopupsToBack() {
  if (const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault()) popups->ForcePopupsToBack();
}

}  // namespace UI
