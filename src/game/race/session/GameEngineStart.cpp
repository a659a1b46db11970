// From the finished set-up to the running race: cinematic, intro, lighting and weather.
#include "core/Timers.h"
#include "engine/render/Quality.h"
#include "game/audio/AudioManager.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/effects/ColorGradeCamera.h"
#include "game/race/effects/LightManager.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceAnalytics.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/session/intros/OpponentRevealSelector.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "game/race/session/intros/TrackShowcaseRaceIntro.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::SceneObject, engine::Vector3, KovraEngine::DriftCar;
using State = ENGINESTATE;

// Returns true for a race that is driven again. Its intro is shortened or left out.
static bool IsRepeatedRace(const GameEngine& race) {
  const Ref<RaceLoader> loader = RaceLoader::InstanceOrDefault();
  return race.preppedAutoRestart || (loader && loader->IsRetry());
}

static void StartAudio() {
  if (!KovraAudio::AudioManager::initialized()) KovraAudio::AudioManager::Initialize();
  if (const GameEngine::Car player = GameEngine::PlayerCar(); player && player->vehicle)
    KovraAudio::AudioManager::StartRaceIntro(player->vehicle->CarData->engineSound);
  else engine::LogError("CarManager PlayerCar is null - Can't asign Engine Sound");  // this text is fixed, misspelt as it is
  KovraAudio::AudioManager::PlayGameMusic();
}

void GameEngine::StartRace() {
  if (!currentRace.Get()) return;

  engine::Quality().environmentShadows = UserSettingsData::Quality()->environmentShadows;
  if (const auto shadows = object->Get<KovraEngine::ShadowProjectionManager>())
    shadows->SetCoreObject(nullptr);  // the soft shadows are around the player's car again
  SetupEnvironmentAndColorGrading(GetColorGradeEnvironment());
  // For shaders that prevent flickering where two surfaces lie in the same plane. None reads this value yet.
  engine::ShaderGlobals().SetFloat("__ZUnfightGlobal", 1);

  LevelGoalCheck::SetGoalParams(currentRace);
  SetEngineState(State::starting);
  if (trafficManager) trafficManager->object->SetActive(true);
  Timers::GameTimeScaleBackToOriginal();
  if (_currentCamera) _currentCamera->object->SetActive(true);

  StartAudio();  // the sound starts before the intro, which may end at once
  if (_currentLevel && _currentLevel->cinematicIntro && !skipsIntro) PlayCinematic(*_currentLevel->cinematicIntro);
  else SetEngineState(State::raceIntro);  // calls StartRaceIntro
  RaceAnalytics::LogStart();
}

void GameEngine::PlayCinematic(KovraEngine::CinematicCutscene& cutscene) {
  cutscene.CinematicDone.Add<&GameEngine::FinishedCinematic>(this);
  SetEngineState(State::cinematic);
  HideGameplay(cutscene);
  cutscene.object->SetActive(true);
  cutscene.Play({.isRepeated = IsRepeatedRace(*this)});
}

// Hides the camera, the level and the cars during a cutscene, depending on its settings. When it ends, the cutscene itself shows
// the level and the cars again, and FinishedCinematic shows the camera.
void GameEngine::HideGameplay(const KovraEngine::CinematicCutscene& cutscene) {
  if (cutscene.hideMainCameraDuringPlayback && _currentCamera) _currentCamera->object->SetActive(false);
  if (!cutscene.disableLevelAndCarsWhileActive) return;
  if (_currentLevel->trackManager) _currentLevel->trackManager->object->SetActive(false);
  if (_carManager) _carManager->object->SetActive(false);
}

void GameEngine::FinishedCinematic(ENGINESTATE followonState) {
  // Without cinematicIntro, GlobalCarSpeed no longer depends on the cutscene.
  const Ref<KovraEngine::CinematicCutscene> cutscene = std::exchange(_currentLevel->cinematicIntro, nullptr);
  Timers::GameTimeScaleBackToOriginal();
  if (cutscene->hideMainCameraDuringPlayback && _currentCamera) _currentCamera->object->SetActive(true);
  cutscene->object->SetActive(false);  // the cutscene's camera has to be off when the next state shows its own
  SetEngineState(followonState);
  if (_currentLevel->destroyCinematicIntroOnComplete) cutscene->object->Destroy();
  if (_currentCamera) _currentCamera->ResetCameraNearClip();
}

// Returns the track's own intro, or else the intro that the race specifies. If the race specifies none, returns raceIntroFallbacks,
// which plays the default intro for the kind of race.
Ref<KovraEngine::RaceIntro> GameEngine::ChooseIntro() const {
  Ref<KovraEngine::RaceIntro> trackIntro = raceIntroFallbacks ? raceIntroFallbacks->PrepareTrackIntro() : nullptr;
  if (trackIntro) return trackIntro;
  if (currentRace->introType.empty()) return raceIntroFallbacks;
  return raceIntroSet ? raceIntroSet->Get(currentRace->introType) : nullptr;
}

// Queues up to three intros: the presentation of the track, the rivals, and the start itself.
void GameEngine::QueueIntros() {
  raceIntroSequence->Clear();
  const Ref<KovraEngine::RaceCinematics> cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  if (cinematics && cinematics->TrackShowcaseIntro() && !KovraEngine::TrackShowcaseRaceIntro::IsHidden())
    raceIntroSequence->Enqueue(cinematics->TrackShowcaseIntro());

  const bool isRepeated = IsRepeatedRace(*this);
  const bool showsOpponents =
      !isRepeated && _currentLevel && _currentLevel->object->Get<KovraEngine::Cinematics::OpponentReveal::OpponentRevealOverride>();
  const Ref<KovraEngine::RaceIntro> revealIntro = showsOpponents && raceIntroSet ? raceIntroSet->Get("reveal") : nullptr;
  const Ref<KovraEngine::RaceIntro> intro = ChooseIntro();
  if (revealIntro && revealIntro != intro) raceIntroSequence->Enqueue(revealIntro);

  if (const auto tachoIntro = intro.As<KovraEngine::TachoGameRaceIntro>())
    tachoIntro->SetPlayAnimation(!isRepeated && !revealIntro);  // the reveal has shown the cars already
  if (intro) raceIntroSequence->Enqueue(intro);
}

void GameEngine::StartRaceIntro() {
  RemoveCurrentScriptedSequence();
  if (skipsIntro) {
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::hudActivate});  // otherwise, the HUD appears after the intro
    return OnRaceIntroCompleted();
  }
  if (_currentLevel && _currentLevel->overrideIntroSequence) {  // not set by any level yet
    SetScriptedSequence(_currentLevel->overrideIntroSequence);
    return OnRaceIntroCompleted();
  }
  if (raceIntroSequence) {
    QueueIntros();
    if (raceIntroSequence->Count()) _activeRaceIntro = raceIntroSequence;
  }
  if (!_activeRaceIntro) return OnRaceIntroCompleted();

  Ref<KovraEngine::RaceIntro> intro = _activeRaceIntro;
  intro->object->SetActive(true);
  intro->Completed.Add<&GameEngine::OnRaceIntroCompleted>(this);
  intro->Reset();
  intro->Play();
}

void GameEngine::OnRaceIntroCompleted() {
  if (_activeRaceIntro) {
    _activeRaceIntro->Completed.Remove<&GameEngine::OnRaceIntroCompleted>(this);
    _activeRaceIntro = nullptr;
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::hudActivate});
  }
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::sequenceEnded, .eventMessage = "introDone"});
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::startCarAudio});
  SetEngineState(State::running);
  const bool wasShownBefore = std::exchange(raceState.hasShownMissionPrompt, true);
  if (!wasShownBefore && !currentRace->IsFirstTutorialRace()) {
    const float delay = currentRace->introType == "tacho" ? 2 : 1;  // s before the text appears
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::showMissionBrief, .eventParam = delay});
  }
  if (_currentCamera) _currentCamera->ResetCameraNearClip();
}

// ---- lighting and road surface

COLORGRADE_ENVIRONMENT GameEngine::GetColorGradeEnvironment() const {
  if (const auto environment = engine::EnumNames<COLORGRADE_ENVIRONMENT>::Find(currentRace->colorGradeOverride))
    return *environment;
  return _currentLevel ? _currentLevel->colorGradeEnvironment : COLORGRADE_ENVIRONMENT::None;
}
static void ApplyLighting(COLORGRADE_ENVIRONMENT environment) {
  ColorGradeManager::Instance()->ApplyScheme(environment, {.forceUpdate = true});
  const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->ActiveScheme();
  if (!scheme || !scheme->lightDirection)
    return engine::LogError("GameEngine::SetupEnvironmentAndColorGrading cgScheme.lightDirection is null");
  LightManager::Instance()->UpdateLight();
  LightManager::Instance()->SetLightRotation(scheme->lightDirection->Rotation());
}
void GameEngine::SetupEnvironmentAndColorGrading(COLORGRADE_ENVIRONMENT environment) {
  cgEnvironment = environment;
  if (ColorGradeManager::IsInstantiated()) ApplyLighting(environment);
  if (Ref<KovraEngine::TrackManager> track = _currentLevel ? _currentLevel->trackManager : nullptr) {
    track->ApplyColorGrading();
    const bool hasOwnSchemes = track->IsColorGradingLerping();  // pieces of road can have colour schemes of their own
    if (hasOwnSchemes && !track->ActiveTrackPieces().empty())
      track->ApplyTrackPieceGrading(track->ActiveTrackPieces().front(), /*progress=*/0);
  }
  SetupRain();
}

// Makes the road slippery in rain. The level also gets the rain that falls around the camera, so that its tunnels can hide it.
void GameEngine::SetupRain() {
  constexpr float wetFriction = .5f;
  surfaceFrictionMultiplier = IsWet() ? wetFriction : 1;
  if (!IsWet() || !_currentLevel) return;

  const Ref<ColorGradeCamera> gradeCamera = _currentCamera
      ? _currentCamera->object->Get<ColorGradeCamera>(engine::Scope::Descendants, engine::Inactive::Include)
      : nullptr;
  _currentLevel->airParticles = gradeCamera ? gradeCamera->WeatherParticles() : nullptr;
}
