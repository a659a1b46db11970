#include "game/audio/PlayerCarAudio.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, Kovra::RoadSurfaceType, KovraEngine::ScriptedSequence;

namespace KovraAudio {

REGISTER(PlayerCarAudio);
REGISTER(OpponentCarAudio);

Ref<CarAudio> EnsureCarAudio(engine::SceneObject& car, bool isPlayer) {
  Ref<CarAudio> found = car.Get<CarAudio>();
  if (!found || isPlayer == bool(found.As<PlayerCarAudio>())) return found;
  found->Destroy();
  if (isPlayer) return car.Add<PlayerCarAudio>();
  return car.Add<OpponentCarAudio>();
}

void PlayerCarAudio::OnInitialized() {
  _slowMotion = SlowMotion::None;
  _isSlowMotionTakedown = false;
  _musicHeat = 0;
  UpdateSurface();
}

void PlayerCarAudio::OnUpdate() {
  UpdateBiome();
  UpdateMusicHeat();
  if (!_raceStarted) return UpdateIdleVolume();
  CheckWallGrinding();
  UpdateSurface();
  UpdateParams();
  CheckSlowMotion();
}

// Makes the music more intense in drifts and boosts, where the engine would drown it out.
void PlayerCarAudio::UpdateMusicHeat() {
  constexpr float lightDrift = .1f, fullDrift = .35f;  // values of DriftP
  constexpr float approachRate = 3;                    // share of the remaining change per second
  float targetHeat = 0;
  if (_raceStarted && _handling)
    targetHeat = _handling->IsBoosting() ? 1 : engine::Clamp01((_handling->DriftP() - lightDrift) / (fullDrift - lightDrift));
  _musicHeat += (targetHeat - _musicHeat) * engine::Clamp01(approachRate * engine::Clock::realDelta);
  AudioManager::SetRaceMusicParameter("Heat", _musicHeat);
}

void PlayerCarAudio::OnRaceIntroFinished() {
  AudioManager::StartRace();  // the player's car also controls the mix, see the class
  if (Ref<KovraEngine::AISteering> navigator = _car ? _car->Navigator() : nullptr)
    if (Ref<AISteeringNode> nearestNode = navigator->NearestNode(); nearestNode && nearestNode->isInTunnel)
      AudioManager::TransitionToTunnel();
  CarAudio::OnRaceIntroFinished();
}
void PlayerCarAudio::Crashing() {
  CarAudio::Crashing();
  AudioManager::TransitionToSnapshot(AudioManager::AudioSnapshot::Crash);
}
void PlayerCarAudio::Respawn() {
  CarAudio::Respawn();
  Data_Audio::sounds().UIGameCarRestart()->Play();
}

// Switches the ambience to the biome of the current track piece.
void PlayerCarAudio::UpdateBiome() {
  if (const Ref<KovraEngine::TrackPiece> piece = _car ? _car->CurrentTrackPiece() : nullptr)
    Data_Audio::ambient().AmbientCity()->Switch(std::string(engine::EnumNames<BIOME>::Of(piece->coreBiome)));
}

// Uses the surface below most wheels. If two surfaces have the same number of wheels, the one that reached this number first
// counts.
void PlayerCarAudio::UpdateSurface() {
  constexpr size_t surfaceTypes = size_t(RoadSurfaceType::Ice) + 1;
  std::array<int, surfaceTypes> wheels{};  // number of wheels on each type
  RoadSurfaceType surface = DefaultSurfaceType;
  int highestCount = 0;
  if (_handling)
    for (const KovraEngine::WheelData& wheel : _handling->WheelData()) {
      if (!wheel.HasContact || wheel.SurfaceType == RoadSurfaceType::None) continue;
      const int count = ++wheels.at(size_t(wheel.SurfaceType));
      if (count <= highestCount) continue;
      highestCount = count;
      surface = wheel.SurfaceType;
    }
  if (surface == _currentSurface) return;
  _currentSurface = surface;
  SwapSurface();
}

// ---- slow motion

static float LowestTimeScale(const ScriptedSequence& sequence) {
  float lowest = 1;
  if (sequence.timeCurve)
    for (const engine::Curve::Key& key : sequence.timeCurve->Keys()) lowest = std::min(lowest, key.value);
  return lowest;
}
static bool IsTakedownPlaying(const GameEngine& race) {
  const Ref<TakedownSequenceSelector> takedowns = race.TakedownSequences();
  return takedowns && takedowns->ActiveSequence() && takedowns->ActiveSequence()->IsPlaying();
}

// The states of a sequence: None -> SlowingDown -> Slowest -> Finished. Another sequence begins with None again.
void PlayerCarAudio::CheckSlowMotion() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  const Ref<ScriptedSequence> sequence = race->CurrentScriptedSequence();
  const bool hasEnded = !sequence || sequence != _currentSlowMotionSequence;  // ended or replaced by another sequence
  if (hasEnded) {
    if (IsSlowMotionAudible()) EndSlowMotion();
    _slowMotion = SlowMotion::None;
  }
  _currentSlowMotionSequence = sequence;
  if (!sequence) return;
  _slowMotionFadeOutDuration = sequence->slowMotionFadeOutDuration;  // stored, since the sequence may be destroyed before the end
  if (IsSlowMotionAudible()) {
    CheckSlowMotionEnd(*sequence);
  } else if (_slowMotion == SlowMotion::None && sequence->TimeScaleCurrent() < 1) {
    _slowMotion = SlowMotion::SlowingDown;
    _isSlowMotionTakedown = IsTakedownPlaying(*race);
    AudioManager::TransitionToSlowMotion(_isSlowMotionTakedown, sequence->slowMotionFadeInDuration);
  }
}

// Ends the sound of slow motion as soon as time speeds up again, not only at full speed.
void PlayerCarAudio::CheckSlowMotionEnd(const ScriptedSequence& sequence) {
  constexpr float tolerance = .02f, defaultRise = .1f;  // differences of the time scale, which is 1 at normal speed
  const float slowestLimit = LowestTimeScale(sequence) + tolerance;
  // The sequence can define the time scale at which the sound ends. By default, the sound ends once the time scale has risen by .1.
  const float endScale = sequence.slowMotionEndTrigger > slowestLimit ? sequence.slowMotionEndTrigger : slowestLimit + defaultRise;
  const float timeScale = sequence.TimeScaleCurrent();
  if (_slowMotion == SlowMotion::SlowingDown) {
    if (timeScale <= slowestLimit) _slowMotion = SlowMotion::Slowest;
  } else if (timeScale >= endScale) {
    EndSlowMotion();
    _slowMotion = SlowMotion::Finished;
  }
}

void PlayerCarAudio::EndSlowMotion() {
  AudioManager::TransitionFromSlowMotion(_isSlowMotionTakedown, _slowMotionFadeOutDuration);
  _isSlowMotionTakedown = false;
}

}  // namespace KovraAudio
