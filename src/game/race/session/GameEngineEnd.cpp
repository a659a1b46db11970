// Crash and race extender, victory, defeat, and the end of a race.
#include "core/Layers.h"
#include "core/QuonLog.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/window/Window.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/EndRaceSequences.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceAnalytics.h"
#include "game/race/setpieces/AtFinishCondition.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/services/AdsManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/Fader.h"

using engine::Distance, engine::Normalized, engine::Ref, engine::Vector3, KovraEngine::EndRaceSequences,
    KovraEngine::ScriptedSequence;
using State = ENGINESTATE;

static constexpr float extenderPromptDelay = 1;  // s; players first see the wreck

// The race extender moves the car back to where it was some seconds before the wreck.
static constexpr float extenderRewind = 2.5f;      // s
static constexpr float maxExtraRewind = 7.5f;      // s, if there is no good place; RewindAllCars may add another 5 s
static constexpr float extenderInvincibility = 4;  // s

// ---- the player's car is wrecked

void GameEngine::PlayerDied() {
  if (_engineState != State::wonLevel && _engineState != State::lostLevel) SetEngineState(State::playerDied);
}

void GameEngine::SetCrashDeathSequence() {
  if (!playerCrashSequence) return;
  constexpr float minCameraDistance = 15;  // m
  const Vector3 cameraPosition =
      PlayerCar()->GetCrashVantagePosition(/*xDirection=*/1, /*yDirection=*/1, /*zDirection=*/1, minCameraDistance);
  playerCrashSequence->cameraDeviationPositionA = cameraPosition - CarPosition();
  playerCrashSequence->customLookTarget = PlayerCar()->Handling()->carRB->object->Transform();
  RemoveCurrentScriptedSequence();
  SetScriptedSequence(playerCrashSequence);
}

// In endless races for distance, players can continue only once.
bool GameEngine::ShouldShowExtender() const { return !IsDailyDistanceMode() || Storage::User().ProgressData().extendersUsed < 1; }

// Offers the race extender, once for each crash. Players in training get it without being asked. If it isn't allowed, the race is
// lost.
void GameEngine::ShowExtenderPopup() {
  if (!ShouldShowExtender()) return RaceExtenderReject();
  if (_stateTimer <= extenderPromptDelay) return;
  const bool isTraining = Storage::User().TutorialData().IsTutorialInProgress(Tutorial::Training);
  if (isTraining) return RaceExtenderAccept(1);  // the training always continues after a crash
  if (raceState.hasShownExtenderPrompt) return;
  raceState.hasShownExtenderPrompt = true;
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::raceExtenderShown});
}

// Records the furthest distance that the player has reached. Players who continue from further back therefore lose none of it.
static void RecordDistance() {
  auto& maxDistance = GameEngine::lastPlayerPosition;
  maxDistance = std::max(maxDistance.value, int64_t(GameEngine::PlayerCar()->TrackProgressVal()));
}

void GameEngine::RaceExtenderAccept(float health) {
  QuonLog::Log("RaceExtenderAccept()");
  raceState.hasShownExtenderPrompt = false;
  RecordDistance();
  Car player = PlayerCar();
  player->Respawn({.enableCameraSequence = true});
  // If the best place in this range isn't a good one, RewindAllCars searches for a better one up to 5 s further back.
  RewindTime(player->FindIdealRewindSeconds(extenderRewind, maxExtraRewind));
  player->Realign();
  player->ResetHealth(health);
  player->SetInvincible(extenderInvincibility);
  SetEngineState(State::running);
  ++Storage::User().ProgressData().extendersUsed;
}
void GameEngine::RaceExtenderReject() {
  raceState.hasShownExtenderPrompt = false;
  raceState.didPlayerCrashAndLose = true;
  SetEngineState(State::lostLevel);
}

void GameEngine::QuitRace() {
  LevelGoalCheck::QuitRace();
  if (PlayerCar()) PlayerCar()->QuitRace();
}
bool GameEngine::DidQuitRace() const { return LevelGoalCheck::DidQuitRace(); }

// ---- won

void GameEngine::EnterWon() {
  if (_carManager) {
    _carManager->SwitchGhostsToAi();
    _carManager->UpdateRacePositions({.finished = true});
  }

  constexpr float handover = 2;  // time in s in which the AI gradually takes the wheel
  Car player = PlayerCar();
  RecordDistance();
  player->SetInvincible(true);
  player->SwitchToAiControlled();
  if (player->Navigator()) player->Navigator()->easeInDuration = handover;

  Data_Audio::sounds().UIGameCompleteFinish()->Play();
  LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
  if (_carManager) _carManager->CalculateAILaptimes();  // the final ranking has given crashed rivals a time; this removes it
  RaceAnalytics::LogWin();

  SetLoops(&GameEngine::FinishLoop, &GameEngine::MainGameplayLoopLate, &GameEngine::MainGameplayLoopFixed);
  if (_currentLevel) _currentLevel->StopLevelTimeline();
  if (finishMeshParent) finishMeshParent->SetActive(false);
  if (DoVictorySequenceOnLevelWin) StartRoutine(IsTakedownMode() ? TakedownVictorySequence() : VictorySequence());
}

// Removes traffic behind the finish: the player's car no longer steers round it, and a crash would spoil the cinematic. Each
// traffic car disappears once the camera has turned away from it.
engine::Routine GameEngine::ClearTrafficBehindFinish() {
  // In m. Covers the distance that the cars drive during the cinematic, also round the longest bend.
  constexpr float clearedLength = 600, clearedRadius = 150;
  const ENGINESTATE state = _engineState;
  while (_engineState == state && PlayerCar() && Traffic()) {
    // Beyond the finish, the road leads on in the direction of +z.
    Traffic()->ClearPath(
        CarPosition(), CarPosition() + engine::Vector3Forward * clearedLength, clearedRadius, {.onlyInvisible = true});
    co_await engine::NextFrame();
  }
}

// Hides wrecks near the winner, which would otherwise be visible in the cinematic. The preceding white flash covers their removal.
static void ClearWrecksAround(Vector3 position) {
  constexpr float clearRadius = 40;  // m
  for (const Ref<engine::Collider>& collider : engine::Physics::OverlapSphere(position, clearRadius, LayerMasks::EngineCivilian)) {
    const auto car = collider->object->Get<KovraEngine::CivilianCar>(engine::Scope::Ancestors);
    if (car && car->IsCrashed()) car->object->SetActive(false);
  }
}

static bool HasYetToPassFinish(const Ref<CarCamera>& camera) {
  constexpr float distanceBehindLine = 1;  // m; the arch must be out of the picture
  return camera &&
      engine::PositionOf(*camera->Camera()).z < GameEngine::Instance()->Level()->GetFinishLine()->Position().z + distanceBehindLine;
}

// Moves the camera of this shot further in the direction in which the car drives, by the distance that the shot defines for this in
// gameplayCameraDistanceOverride.
static void MoveCameraAhead(ScriptedSequence& shot, const KovraEngine::DriftCar& car) {
  if (!car.Navigator()) return;
  const Vector3 path = car.Navigator()->TargetPosition() - engine::PositionOf(car);
  const Vector3 shift = Normalized(path) * shot.gameplayCameraDistanceOverride;
  shot.cameraDeviationPositionA += shift;
  shot.cameraDeviationPositionB += shift;
}

// Points the shot at the wreck. Returns false if there is none near the player's car.
static bool LookAtWreck(ScriptedSequence& shot, const Ref<engine::Transform>& wreck) {
  constexpr float maxDistance = 200;  // m; a wreck further away has fallen off the road, or is an earlier wreck far behind
  shot.customLookTarget = wreck;
  return wreck && Distance(wreck->Position(), GameEngine::CarPosition()) <= maxDistance;
}

engine::Routine GameEngine::VictorySequence() {
  // The player first sees the car drive through the arch, before the cinematic shows it from outside.
  if (KovraEngine::AtFinishCondition::IsPlayerAtFinish()) {
    constexpr float maxWait = .5f;  // s
    float waited = 0;
    while (waited < maxWait && HasYetToPassFinish(_currentCamera)) {
      co_await engine::NextFrame();
      waited += engine::Clock::delta;
    }
  }
  if (_currentCamera) _currentCamera->SetCameraNearClipEndSequence();
  const Ref<ScriptedSequence> outro = SelectEndRaceSequence(&EndRaceSequences::outroSequence);
  if (UI::Fader::IsInstantiated()) UI::Fader::Instance()->FlashWhite(/*strength=*/.1f, /*durationOut=*/.5f);
  if (!outro) co_return;

  if (UI::Fader::IsInstantiated()) co_await UI::Fader::Instance()->WaitForFadeInToComplete();
  SetScriptedSequence(outro, {.forceReset = true});
  ClearWrecksAround(CarPosition());
  StartRoutine(ClearTrafficBehindFinish());
}

// The first shot shows the last wreck, the second the player's car.
engine::Routine GameEngine::TakedownVictorySequence() {
  if (_currentCamera) _currentCamera->SetCameraNearClipEndSequence();
  Ref<ScriptedSequence> outro = SelectEndRaceSequence(&EndRaceSequences::outroSequenceTakedownA);
  const Ref<ScriptedSequence> laterShot = SelectEndRaceSequence(&EndRaceSequences::outroSequenceTakedownB);
  if (laterShot) MoveCameraAhead(*laterShot, *PlayerCar());
  if (!outro) co_return;

  const Ref<engine::Transform> wreck = takedownSequences ? takedownSequences->LastWreck() : nullptr;
  // A shot beside its target needs a wreck. Without a wreck, skips to the next shot.
  const bool needsWreck = outro->cameraPlacement == ScriptedSequence::CameraPlacement::BesideTarget;
  if (needsWreck && !LookAtWreck(*outro, wreck)) outro = outro->followOnSequence;
  if (UI::Fader::IsInstantiated()) co_await UI::Fader::Instance()->WaitForFadeInToComplete();
  SetScriptedSequence(outro, {.forceReset = true});
}

// ---- lost

// Returns false if the race restarts instead.
bool GameEngine::EnterLost() {
  if (_carManager) _carManager->SwitchGhostsToAi();
  Car player = PlayerCar();
  RecordDistance();
  const bool isFirstTrainingRace = Storage::User().TutorialData().GetTutorialProgress(Tutorial::Training) == 0;
  if (isFirstTrainingRace && !DidQuitRace()) {
    Reset();  // the first training race can't be lost
    return false;
  }

  // The normal end of an endless race isn't a defeat.
  const bool isRegularEnd = currentRace->IsModeEndless() && LevelGoalCheck::FailReason() == ENUM_FailReason::outOftime;
  const auto sound = isRegularEnd ? Data_Audio::sounds().UIGameTimerOut() : Data_Audio::sounds().UIGameCompleteDefeat();
  if (!player->DidCrash) sound->Play();
  LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Failed);
  RaceAnalytics::LogLoss();

  SetLoops(&GameEngine::FinishLoop, &GameEngine::MainGameplayLoopLate, &GameEngine::MainGameplayLoopFixed);
  if (_currentLevel) _currentLevel->StopLevelTimeline();
  if (!player->DidCrash) PlayFailSequence();
  return true;
}

// Returns the car that is furthest along the road, which leads towards +z; null if there is none.
static Ref<KovraEngine::DriftCar> FurthestCar(const std::vector<Ref<KovraEngine::DriftCar>>& cars) {
  Ref<KovraEngine::DriftCar> furthest;
  for (const Ref<KovraEngine::DriftCar>& car : cars)
    if (car && (!furthest || engine::PositionOf(*car).z > engine::PositionOf(*furthest).z)) furthest = car;
  return furthest;
}

void GameEngine::PlayFailSequence() {
  Ref<ScriptedSequence> sequence = SelectEndRaceSequence(&EndRaceSequences::failSequenceGeneral);
  PlayerCar()->SetInvincible(true);
  if (PlayerCar()->Navigator()) PlayerCar()->Navigator()->SetHasControl(true);

  // After a narrow defeat, the camera shows the rival, too.
  constexpr float maxDistanceOfCloseRace = 50;  // m
  const bool hasRanking = !IsTakedownMode() && !IsDailyDistanceMode();
  const Car leadingRival = _carManager && hasRanking ? FurthestCar(_carManager->GetRivalCarsNonAlloc()) : nullptr;
  if (leadingRival && Distance(leadingRival->object->Transform()->Position(), CarPosition()) < maxDistanceOfCloseRace) {
    sequence = SelectEndRaceSequence(&EndRaceSequences::failSequenceCloseRace);
    if (sequence) sequence->customLookTarget = leadingRival->object->Transform();
  }
  if (sequence) SetScriptedSequence(sequence, {.forceReset = true});
  if (!IsTakedownMode()) StartRoutine(ClearTrafficBehindFinish());
}

// Returns the track piece's sequence if the piece overrides it, else the scene's.
Ref<ScriptedSequence> GameEngine::SelectEndRaceSequence(KovraEngine::SequenceSetup EndRaceSequences::*kind) const {
  if (!_currentLevel || !PlayerCar()) return nullptr;
  const auto& track = _currentLevel->trackManager;
  const Ref<KovraEngine::TrackPiece> piece = track ? track->GetTrackPieceUnderObject(PlayerCar()->object) : nullptr;
  if (piece) {
    KovraEngine::SequenceSetup& ofPiece = piece->endRaceSequences.*kind;
    if (ofPiece.Override()) return ofPiece.Sequence();  // no track piece overrides the sequence yet
  }
  KovraEngine::SequenceSetup& ofScene = (*endRaceSequences).*kind;
  return ofScene.Select();
}

// ---- end

void GameEngine::EndRace() {
  AdsManager::PauseAdBuffering(false);
  engine::Window::KeepAwake(false);
  KovraAudio::AudioManager::PlayMainMusic();
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::exit});
}
