#include "game/vehicle/physics/SpeedRumble.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

void SpeedRumble::Update(CarCamera& camera, const DriftHandling& handling) {
  constexpr float initialShakeTime = 1.67f;  // s
  if (camera.IsLimitCameraShake() || Timers::GameDT() <= 0) return;
  _boostInitialRumble = handling.IsBoosting() ? _boostInitialRumble - Timers::GameDT() : initialShakeTime;

  constexpr float interval = .9999f;  // one frame, with room for rounding
  AdvanceTimer();
  if (_cameraRumbleTimer < interval || !handling.IsTouchingGround()) return;

  // During scripted sequences, the camera only shakes while the car boosts.
  if (!handling.IsBoosting() && GameEngine::Instance()->CurrentScriptedSequence()) return;
  --_cameraRumbleTimer;
  const float speedRatio = handling.CurrentSpeedRatio();
  constexpr float rumble = .2f;
  if (handling.IsBoosting()) ShakeInBoost(camera, speedRatio);
  else camera.Rumble(rumble * speedRatio * speedRatio * speedRatio);
}

void SpeedRumble::AdvanceTimer() {
  constexpr float maxFrames = 2;                       // limits the rumbles that were missed during a jump and follow after it
  const float frames = std::min(Timers::UIDP(), 1.f);  // less than 1 on fast displays
  const float slowMotion = Timers::GameFixedDP();      // below 1 in slow motion, in which the camera rumbles more rarely
  _cameraRumbleTimer = std::min(_cameraRumbleTimer + slowMotion * frames, maxFrames);
}

void SpeedRumble::ShakeInBoost(CarCamera& camera, float speedRatio) const {
  constexpr float rumble = 10, maxRumble = 2.5f;
  const float random1 = RandomNorv::Value(), random2 = RandomNorv::Value();
  camera.Rumble(engine::Clamp(random1 * random2 * rumble, 0, maxRumble) * speedRatio);

  constexpr float initialShake = .13f, shake = .08f;
  camera.ShakeBroad(_boostInitialRumble > 0 ? initialShake : shake);
}

}  // namespace KovraEngine
