/*
 * Switches sound, air particles and weather together when the player passes a tunnel's entrance or
 * exit, and skips whatever the current race doesn't have.
 */
#include "game/race/track/Tunnels.h"
#include "engine/particles/ParticleSystem.h"
#include "game/audio/AudioManager.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"

using engine::Ref;

namespace KovraEngine {

void SetPlayerInTunnel(bool isInTunnel) {
  if (isInTunnel) KovraAudio::AudioManager::TransitionToTunnel();
  else KovraAudio::AudioManager::TransitionFromTunnel();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // The sound has already changed at this point, even without a race.
  if (!race) return;

  if (race->Level() && race->Level()->airParticles) {
    const Row<DQuality> quality = UserSettingsData::Quality();
    // Also false without a quality row, so after a tunnel the air particles return only at a known
    // level above Low.
    const bool hasAirParticles =
        quality && quality->levelQuality > eLevelQuality::Low;  // rain and snow check the quality themselves
    race->Level()->airParticles->object->SetActive(!isInTunnel && hasAirParticles);
  }
  if (const Ref<CameraWeatherFx> weather = race->Camera() ? race->Camera()->WeatherFx() : nullptr) {
    weather->SetRainControllerActive(!isInTunnel);
    weather->SetSnowControllerSetAirParticlesActive(!isInTunnel);  // snow
  }
}

}  // namespace KovraEngine
