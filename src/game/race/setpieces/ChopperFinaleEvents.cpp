#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/Fader.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(ChopperFinaleEvents);

void ChopperFinaleEvents::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(chopper);
  OPTIONAL(fireMissileFrom);
  FIELD(missileTemplate);
  OPTIONAL(wreck);
  OPTIONAL(shot);
  OPTIONAL(explosionTemplate);
  CALL(holdChopper);
  CALL(fireRocket);
  CALL(chopperExplode);
  CALL(chopperWin);
}

Ref<engine::Transform> ChopperFinaleEvents::FindHelicopter() {
  if (chopper) return chopper;
  if (const Ref<BlackHawk> helicopter = BlackHawk::FindInLevel()) chopper = helicopter->object->Transform();
  return chopper;
}

void ChopperFinaleEvents::holdChopper() {
  const Ref<engine::Transform> helicopter = FindHelicopter();
  if (!helicopter) return;
  if (const Ref<BlackHawk> pilot = helicopter->object->Get<BlackHawk>()) pilot->HoldPosition();
  if (!shot || !GameEngine::IsInstantiated()) return;
  shot->customLookTarget = helicopter;
  GameEngine::Instance()->SetScriptedSequence(shot, {.forceReset = true});
  ClearView();
}

// Removes traffic from the camera's path beside the player. A traffic car would fill the picture for a whole second in slow motion.
void ChopperFinaleEvents::ClearView() const {
  constexpr float distance = 180;  // m that the player drives during the scene
  constexpr float radius = 4;      // m around the camera's path
  const Ref<CivilianTrafficManager> traffic = GameEngine::Instance()->Traffic();
  if (!traffic || !GameEngine::PlayerCar()) return;
  const engine::Transform& car = *GameEngine::PlayerCar()->object->Transform();
  const Vector3 cameraPosition = car.TransformPoint(shot->cameraDeviationPositionA);
  traffic->ClearPath(cameraPosition, cameraPosition + car.Forward() * distance, radius);
}

// Returns the object at which sounds are played: the player's car, since they would be too quiet at the distant helicopter.
static Ref<engine::SceneObject> SoundSource(ChopperFinaleEvents& events) {
  return GameEngine::PlayerCar() ? GameEngine::PlayerCar()->object : events.object;
}

void ChopperFinaleEvents::fireRocket() {
  engine::LogInfo("@@@ fire rocket");
  constexpr float speed = 75;               // m/s
  const Vector3 originOffset(26, -14, 12);  // m from the helicopter
  const Ref<engine::Transform> helicopter = FindHelicopter();
  if (!helicopter) return;

  const Vector3 target = helicopter->Position();
  const Vector3 origin = fireMissileFrom ? fireMissileFrom->Position() : helicopter->TransformPoint(originOffset);
  const Ref<BlackHawkMissile> rocket = missileTemplate->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissile>();
  Data_Audio::sounds().HelicopterMissileFire()->Play(SoundSource(*this));
  rocket->SetTrajectory(origin, target, engine::Normalized(target - origin));
  rocket->SetTravelDuration(engine::Distance(origin, target) / speed);
  rocket->Launch();
}

void ChopperFinaleEvents::chopperExplode() {
  engine::LogInfo("@@@ chopper explode");
  if (const Ref<engine::Transform> helicopter = FindHelicopter()) {
    Data_Audio::sounds().HelicopterTakedown()->Play(SoundSource(*this));
    if (PyrotechnicsManager::IsInstantiated()) {
      constexpr float damageRadius = 15;  // m; the player is further away, and takes no damage
      PyrotechnicsManager::Instance()->CreateExplosion(explosionTemplate, helicopter->Position(), {.DamageRadius = damageRadius});
    }
    helicopter->object->SetActive(false);
    DropWreck(*helicopter);
  }

  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera()) race->Camera()->WallKnock(/*amplitude=*/2);  // shakes as if the car had hit a wall
  if (const Ref<UI::Fader> fader = UI::Fader::InstanceOrDefault())
    fader->FlashFullWhite(/*durationIn=*/1.25f, /*durationOut=*/.25f);
  _startWinTimer = true;  // the player sees the helicopter fall before the race is won
}

// Creates the wreck. It is as fast as the player, so that it stays in view.
void ChopperFinaleEvents::DropWreck(const engine::Transform& helicopter) {
  if (!wreck || !GameEngine::PlayerCar()) return;
  const Ref<engine::SceneObject> debris =
      wreck->Scatter(TrackManager::DynamicObjects(), helicopter, GameEngine::PlayerCar()->Handling()->velocity());
  const Ref<engine::SceneObject> cabin = debris->Child("cabin");
  if (shot && cabin) shot->customLookTarget = cabin->Transform();
}

void ChopperFinaleEvents::EachFrame() {
  constexpr float winDelay = 3;  // s
  const bool isFalling = _startWinTimer && !_didTriggerWin;
  if (!isFalling || !GameEngine::IsInstantiated()) return;
  _winTimer += GameEngine::Instance()->UnscaledDeltaTime();
  if (_winTimer > winDelay) chopperWin();
}

void ChopperFinaleEvents::chopperWin() {
  if (_didTriggerWin) return;
  _didTriggerWin = true;
  if (!GameEngine::IsInstantiated()) return;
  engine::LogInfo("@@@ chopper win");
  // Without a victory sequence, the shot of the falling helicopter continues.
  TriggerRaceEnd::FinishPlayer(/*placement=*/1, /*playVictorySequence=*/false);
}

}  // namespace KovraEngine
