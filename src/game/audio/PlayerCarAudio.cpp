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

Ref<CarAudio> AdaptCarAudio(engine::SceneObject& car, bool isPlayer) {
  const Ref<CarAudio> existing = car.Get<CarAudio>();
  if (!existing) return nullptr;
  const bool isForPlayer = bool(existing.As<PlayerCarAudio>());
  if (isForPlayer == isPlayer) return existing;
  existing->Destroy();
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
  UpdateWallGrinding();
  UpdateSurface();
  UpdateParams();
  CheckSlowMotion();
}

// Makes the music more intense in drifts and boosts, where the engine would drown it out.
void PlayerCarAudio::UpdateMusicHeat() {
  constexpr float lightDrift = .1f;  // value of DriftP from which on the music changes
  constexpr float fullDrift = .35f;  // value of DriftP at which the music is most intense
  constexpr float approachRate = 3;  // share of the remaining change per second
  float targetHeat = 0;
  if (_raceStarted && _handling)
    targetHeat = _handling->IsBoosting() ? 1 : engine::Clamp01((_handling->DriftP() - lightDrift) / (fullDrift - lightDrift));
  _musicHeat += (targetHeat - _musicHeat) * engine::Clamp01(approachRate * engine::Clock::realDelta);
  AudioManager::SetRaceMusicParameter("Heat", _musicHeat);
}

void PlayerCarAudio::OnRaceIntroFinished() {
  AudioManager::StartRace();
  const Ref<KovraEngine::AISteering> navigator = _car ? _car->Navigator() : nullptr;
  const Ref<AISteeringNode> nearestNode = navigator ? navigator->NearestNode() : nullptr;
  if (nearestNode && nearestNode->isInTunnel) AudioManager::TransitionToTunnel();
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

static constexpr RoadSurfaceType DefaultSurfaceType = RoadSurfaceType::Asphalt;

// Returns the surface below most wheels. If two surfaces have the same number of wheels, the one that reached this number first
// counts.
static RoadSurfaceType SurfaceBelow(const std::array<KovraEngine::WheelData, 4>& wheels) {
  constexpr size_t surfaceTypes = size_t(RoadSurfaceType::Ice) + 1;
  std::array<int, surfaceTypes> wheelCounts{};
  RoadSurfaceType mostFrequent = DefaultSurfaceType;
  int highestCount = 0;
  for (const KovraEngine::WheelData& wheel : wheels) {
    if (!wheel.HasContact || wheel.SurfaceType == RoadSurfaceType::None) continue;
    const int count = ++wheelCounts.at(size_t(wheel.SurfaceType));
    if (count <= highestCount) continue;
    highestCount = count;
    mostFrequent = wheel.SurfaceType;
  }
  return mostFrequent;
}

void PlayerCarAudio::UpdateSurface() { SwapSurface(_handling ? SurfaceBelow(_handling->WheelData()) : DefaultSurfaceType); }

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

void PlayerCarAudio::CheckSlowMotion() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  const Ref<ScriptedSequence> sequence = race->CurrentScriptedSequence();
  const bool continues = sequence && sequence == _currentSlowMotionSequence;
  if (!continues) {
    if (IsSlowMotionAudible()) EndSlowMotion();
    _slowMotion = SlowMotion::None;
    _currentSlowMotionSequence = sequence;
  }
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
  // Differences of the time scale, which is 1 at normal speed
  constexpr float tolerance = .02f;
  constexpr float defaultRise = .1f;  // the sound ends after this rise, unless the sequence defines the time scale at its end

  const float timeScale = sequence.TimeScaleCurrent();
  const float slowestLimit = LowestTimeScale(sequence) + tolerance;
  if (_slowMotion == SlowMotion::SlowingDown) {
    if (timeScale <= slowestLimit) _slowMotion = SlowMotion::Slowest;
    return;
  }
  const bool definesEnd = sequence.slowMotionEndTrigger > slowestLimit;
  const float endScale = definesEnd ? sequence.slowMotionEndTrigger : slowestLimit + defaultRise;
  if (timeScale < endScale) return;
  EndSlowMotion();
  _slowMotion = SlowMotion::Finished;
}

void PlayerCarAudio::EndSlowMotion() {
  AudioManager::TransitionFromSlowMotion(_isSlowMotionTakedown, _slowMotionFadeOutDuration);
  _isSlowMotionTakedown = false;
}

}  // namespace KovraAudio
