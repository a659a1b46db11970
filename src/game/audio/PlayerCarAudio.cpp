#include "game/audio/PlayerCarAudio.h"
#include "core/LooksRandom.h"
#include "core/Timers.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/FallingPosts.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, Kovra::RoadSurfaceType, KovraEngine::ScriptedSequence;

namespace KovraAudio {

REGISTER(PlayerCarAudio);
REGISTER(OpponentCarAudio);

Ref<CarAudio> FindCarAudio(engine::SceneObject& car, bool isPlayer) {
  Ref<CarAudio> found = car.Get<CarAudio>();
  if (!found || isPlayer == bool(found.As<PlayerCarAudio>())) return found;
  found->Destroy();
  if (isPlayer) return car.Add<PlayerCarAudio>();
  return car.Add<OpponentCarAudio>();
}

void PlayerCarAudio::OnInitialized() {
  _slowMotionStarted = _slowMotionReachedLowest = _slowMotionFinished = _isSlowMotionTakedown = false;
  _musicHeat = _wake = 0;
  UpdateSurface();
}

void PlayerCarAudio::OnUpdate() {
  UpdatePlace();
  LiftMusic();
  HearWake();
  if (!_raceStarted) return UpdateIdleVolume();
  CheckWallGrinding();
  UpdateSurface();
  UpdateParams();
  HearWhatIsPassed();
  CheckSlowMotion();
}

// With the engine, in drifts and boosts: it would be drowned out.
void PlayerCarAudio::LiftMusic() {
  constexpr float lightDrift = .1f, fullDrift = .35f, haste = 3;  // of DriftP; share of the way in a second
  float to = 0;
  if (_raceStarted && _handling)
    to = _handling->IsBoosting() ? 1 : engine::Clamp01((_handling->DriftP() - lightDrift) / (fullDrift - lightDrift));
  _musicHeat += (to - _musicHeat) * engine::Clamp01(haste * engine::Clock::realDelta);
  AudioManager::SetRaceMusicParameter("Heat", _musicHeat);
}

// Behind somebody else the wind dies down, and the air that they have torn beats at the car.
void PlayerCarAudio::HearWake() {
  constexpr const char* beats = "carMisc/wake";
  constexpr float calm = .75f;  // share of the wind that goes
  const float wake = _raceStarted && _car ? _car->Wake().Strength() : 0, before = std::exchange(_wake, wake);
  if (wake == before || !_vehicleObject) return;
  Sounds().CarTravelWind()->SetVolume(1 - calm * wake, _vehicleObject);
  AudioManager::SetVolume(beats, wake, _vehicleObject);
  if (before == 0) AudioManager::Play(beats, _vehicleObject);
  else if (wake == 0) AudioManager::Stop(beats, _vehicleObject);
}

// Whatever is passed rushes by: traffic, lamps and trees, what leads over the road. The faster and nearer, the louder.
void PlayerCarAudio::HearWhatIsPassed() {
  constexpr float slow = 30, quick = 85, reach = 16, low = 1.5f;  // m/s; m; m: one doesn't hear what is lower
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!_car || !_handling || !race) return;
  const engine::Vector3 car = object->Transform()->Position();
  const auto passes = [&](engine::Vector3 place, engine::Vector3 velocity = engine::Vector3Zero) {  // how loudly, 0 to 1
    const engine::Vector3 way = _handling->velocity() - velocity;
    const float speed = engine::Magnitude(way), behind = engine::Dot(car - place, engine::Normalized(way));
    if (speed < slow || behind < 0 || behind >= speed * Timers::GameDT()) return 0.f;
    return engine::Clamp01((speed - slow) / (quick - slow)) * engine::Clamp01(1 - engine::Distance(car, place) / reach);
  };
  const auto play = [](float volume, Ref<engine::SceneObject> from) {
    constexpr const char* rush = "carMisc/rush";
    if (volume <= 0) return;
    AudioManager::SetVolume(rush, volume, from);
    AudioManager::Play(rush, from);
  };
  if (race->Traffic())
    for (const Ref<KovraEngine::CivilianCar>& other : race->Traffic()->ActiveCars())
      if (other && other->RB()) play(passes(PlaceOf(*other), other->RB()->Velocity()), other->object);
  const Ref<KovraEngine::TrackPiece> piece = _car->CurrentTrackPiece();
  const Ref<KovraEngine::PostsOfPiece> its = piece ? piece->object->Get<KovraEngine::PostsOfPiece>() : nullptr;
  if (!its) return;
  const engine::Vector3 begin = piece->Entrance->Position();
  float ofPosts = 0, ofBridges = 0;
  for (const KovraEngine::Post& post : its->posts)
    if (KovraEngine::LookOf(post.kind).height > low) ofPosts = std::max(ofPosts, passes(begin + post.foot));
  for (const engine::Vector3& bridge : its->bridges) ofBridges = std::max(ofBridges, passes(begin + bridge));
  constexpr float apart = .15f;  // s: of a quicker beat every other one is heard, or it would be a drone
  if ((_sincePost += Timers::GameDT()) > apart && ofPosts > 0) {
    _sincePost = 0;
    play(ofPosts, _vehicleObject);
  }
  play(ofBridges, object);  // apart, or the next post would make it softer
}

void PlayerCarAudio::OnRaceIntroFinished() {
  AudioManager::StartRace();
  if (Ref<KovraEngine::AISteering> navigator = _car ? _car->Navigator() : nullptr)
    if (Ref<AISteeringNode> here = navigator->NearestNode(); here && here->isInTunnel) AudioManager::TransitionToTunnel();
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

// What surrounds the road there.
void PlayerCarAudio::UpdatePlace() {
  if (const Ref<KovraEngine::TrackPiece> piece = _car ? _car->CurrentTrackPiece() : nullptr)
    Data_Audio::ambient().AmbientCity()->Switch(std::string(engine::EnumNames<BIOME>::Of(piece->coreBiome)));
}

// That under most wheels; of several, the one that was there first.
void PlayerCarAudio::UpdateSurface() {
  std::array<int, 5> wheels{};  // by RoadSurfaceType
  RoadSurfaceType surface = DefaultSurfaceType;
  int most = 0;
  if (_handling)
    for (const KovraEngine::WheelData& wheel : _handling->WheelData())
      if (wheel.HasContact && wheel.SurfaceType != RoadSurfaceType::None && ++wheels.at(size_t(wheel.SurfaceType)) > most) {
        most = wheels[size_t(wheel.SurfaceType)];
        surface = wheel.SurfaceType;
      }
  if (surface != std::exchange(_currentSurface, surface)) SwapSurface();
}

// ---- slow motion

void PlayerCarAudio::CheckSlowMotion() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  const Ref<ScriptedSequence> sequence = race->CurrentScriptedSequence();
  if (!sequence || sequence != _currentSlowMotionSequence) {
    if (_slowMotionStarted) EndSlowMotion();
    _slowMotionFinished = false;  // that of the next one is heard, too
  }
  _currentSlowMotionSequence = sequence;
  if (!sequence) return;
  _slowMotionFadeInDuration = sequence->slowMotionFadeInDuration;
  _slowMotionFadeOutDuration = sequence->slowMotionFadeOutDuration;
  const float timeScale = sequence->TimeScaleCurrent();
  float lowest = 1;
  if (sequence->timeCurve)
    for (const engine::Curve::Key& key : sequence->timeCurve->Keys()) lowest = std::min(lowest, key.value);
  if (_slowMotionStarted) return CheckSlowMotionEnd(timeScale, lowest);
  if (timeScale >= 1 || _slowMotionFinished) return;
  const Ref<TakedownSequenceSelector> takedowns = race->TakedownSequences();
  StartSlowMotion(takedowns && takedowns->ActiveSequence() && takedowns->ActiveSequence()->IsPlaying());
}

// It ends as time picks up again, not first when it runs in full.
void PlayerCarAudio::CheckSlowMotionEnd(float timeScale, float lowest) {
  const float threshold = lowest + .02f, trigger = _currentSlowMotionSequence->slowMotionEndTrigger;
  if (timeScale <= threshold && !_slowMotionReachedLowest) {
    _slowMotionReachedLowest = true;
  } else if (timeScale >= (trigger > threshold ? trigger : threshold + .1f) && _slowMotionReachedLowest) {
    _slowMotionFinished = true;
    EndSlowMotion();
  }
}

void PlayerCarAudio::StartSlowMotion(bool isTakedown) {
  _slowMotionFinished = _slowMotionReachedLowest = false;
  _isSlowMotionTakedown = isTakedown;
  _slowMotionStarted = true;
  AudioManager::TransitionToSlowMotion(isTakedown, _slowMotionFadeInDuration);
}
void PlayerCarAudio::EndSlowMotion() {
  _slowMotionStarted = false;
  AudioManager::TransitionFromSlowMotion(std::exchange(_isSlowMotionTakedown, false), _slowMotionFadeOutDuration);
}

// ---- rivals

static float NextRev() { return LooksRandom().Range(1.2f, 4.f); }
void OpponentCarAudio::OnInitialized() {
  _untilRev = NextRev();
  _untilRoar = 0;
}

// Whoever attacks from behind is heard before they are seen. The computer often thinks better of it in the next frame.
void OpponentCarAudio::Boosting() { _untilRoar = .05f; }

// Its engine is heard round about the player: at one's back before anybody is seen, and its pitch falls as it goes by.
void OpponentCarAudio::RunEngine() {
  constexpr const char* engine = "carMisc/rival";
  constexpr float heard = 90, slow = 15, quickest = 25;  // m; m/s; m/s that it comes nearer
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!player || !player->Handling() || !_car || !_handling || !_vehicleObject) return;
  const engine::Vector3 way = player->object->Transform()->Position() - object->Transform()->Position();
  const bool runs = IsRacing() && !_car->DidCrash && _handling->VelocityMagnitude() > slow && engine::Magnitude(way) < heard;
  if (runs != AudioManager::IsPlaying(engine, _vehicleObject))
    (runs ? AudioManager::Play : AudioManager::Stop)(engine, _vehicleObject);
  const float nearer = engine::Dot(_handling->velocity() - player->Handling()->velocity(), engine::Normalized(way));
  if (runs) AudioManager::SetParameter(engine, ParamSpeed, engine::Clamp01(.5f + .5f * nearer / quickest), _vehicleObject);
}

// Whoever waits for the start plays with the gas.
void OpponentCarAudio::OnUpdate() {
  RunEngine();
  if (_untilRoar > 0 && (_untilRoar -= engine::Clock::delta) <= 0 && _handling->IsBoosting()) {
    Sounds().CarBoost()->SetVolume(.8f, _vehicleObject);  // the player's own is the loudest
    Roar();
  }
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (_raceStarted || !CanPlay() || !race || race->EngineState() != ENGINESTATE::raceIntro) return;
  if ((_untilRev -= engine::Clock::delta) > 0) return;
  _untilRev = NextRev();
  const Row<DAudio> sound = LooksRandom().Value() < .7f ? Row<DAudio>(Sounds().EngineRev()) : Row<DAudio>(Sounds().EngineRevHigh());
  sound->SetVolume(.4f, _vehicleObject);  // the player listens to their own
  Play(sound);
}

}  // namespace KovraAudio
