#pragma once
#include "engine/core/Transform.h"
#include "engine/core/NotBuilt.h"

namespace KovraEngine { class DriftCar; }

namespace KovraAudio {

// The sounds of one car.
class CarAudio : public engine::Component {
 public:
  void Initialize() { engine::NotBuilt("CarAudio::Initialize"); }
  virtual void Boost() { engine::NotBuilt("CarAudio::Boost"); }
  virtual void Brake() { engine::NotBuilt("CarAudio::Brake"); }
  virtual void Landing(float, bool) { engine::NotBuilt("CarAudio::Landing"); }
  virtual void Takedown(bool, engine::Ref<KovraEngine::DriftCar>) { engine::NotBuilt("CarAudio::Takedown"); }
  virtual void Respawn() { engine::NotBuilt("CarAudio::Respawn"); }
  virtual void CivilianCollision(engine::Ref<engine::SceneObject>, float) { engine::NotBuilt("CarAudio::CivilianCollision"); }
  virtual void CarKnock(float, engine::Vector3, bool) { engine::NotBuilt("CarAudio::CarKnock"); }
  virtual void WallKnock(float, engine::Vector3) { engine::NotBuilt("CarAudio::WallKnock"); }
  virtual void WallGrind(float, engine::Vector3) {}
};

// The game's mix.
class AudioManager {
 public:
  static void TransitionToTunnel() { engine::NotBuilt("AudioManager::TransitionToTunnel"); }
  static void Play(const char*) { engine::NotBuilt("AudioManager::Play"); }
  static void StartRaceIntro(const std::string&) { engine::NotBuilt("AudioManager::StartRaceIntro"); }
  static void PlayGameMusic() { engine::NotBuilt("AudioManager::PlayGameMusic"); }
  static void PlayMainMusic() { engine::NotBuilt("AudioManager::PlayMainMusic"); }
  static bool IsAudioEnabled() { return engine::NotBuilt("AudioManager::IsAudioEnabled"); }
  static void EnableAudio(bool) { engine::NotBuilt("AudioManager::EnableAudio"); }
  static void UnloadRace() { engine::NotBuilt("AudioManager::UnloadRace"); }
  static void TransitionFromTunnel() { engine::NotBuilt("AudioManager::TransitionFromTunnel"); }
};

}  // namespace KovraAudio
