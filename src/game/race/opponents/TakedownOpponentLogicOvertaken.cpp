// How targets drive when they are level with the player or behind. They speed up to get ahead again, because the player can only
// take down cars from behind or from the side.
#include "core/DzMath.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- getting ahead again

// Returns the angle in radians between the direction in which the player drives and that to the position. 0: straight ahead.
static float AngleFromCourse(const DriftCar& player, Vector3 position) {
  const float course = DzMath::Heading(player.Handling()->velocity());
  const float direction = DzMath::Heading(position - PositionOf(player));
  return std::abs(DzMath::getShortestAngleDiff(course, direction));
}

// Returns the way from the target's future position to the player's. It points forwards if the player is about to get past. The
// player is moved on for less time than the target, and must therefore be clearly faster.
static Vector3 OvertakingOffset(const DriftCar& player, const DriftCar& target) {
  constexpr float playerTime = 25;  // s
  constexpr float targetTime = 35;  // s
  const Vector3 futurePlayerPosition = PositionOf(player) + player.Handling()->velocity() * playerTime;
  const Vector3 futureTargetPosition = PositionOf(target) + target.Handling()->velocity() * targetTime;
  return futurePlayerPosition - futureTargetPosition;
}

// The further the target has fallen back, the faster it gets: the speed-ups of the following cases add up.
TakedownOpponentLogic::Escape TakedownOpponentLogic::EscapeFromPlayer(float lead) const {
  constexpr float besideAngle = .68722343f;  // radians (7/32 π, 39 degrees); from this angle on, the target is beside the player
  constexpr float behindAngle = 1.1780972f;  // radians (3/8 π, 67 degrees); from this angle on, it counts as behind
  constexpr float besideRange = 40;          // m
  constexpr float wellBehind = 10;           // m
  if (lead > 0) return {};
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 overtakingOffset = OvertakingOffset(player, *Car);
  const float angle = AngleFromCourse(player, PositionOf(*Car));

  Escape escape;
  const bool isBeside = angle > besideAngle && Dot(overtakingOffset, player.Handling()->velocity()) > 0;
  if (isBeside) {
    const float squaredDistance = engine::SqrMagnitude(PositionOf(*Car) - PositionOf(player));
    const float proximity = 1 - Clamp01(squaredDistance / (besideRange * besideRange));
    escape = {.modifier = .1f, .speedUp = proximity * proximity};
  }
  const bool isBehind = angle > behindAngle && Dot(overtakingOffset, player.object->Transform()->Forward()) > 0;
  if (isBehind) escape = {.modifier = .15f, .speedUp = escape.speedUp + 1, .boosts = true};

  const float distance = -lead;  // m behind the player
  if (distance <= wellBehind) return escape;
  escape = {.modifier = 1, .speedUp = escape.speedUp + 1, .boosts = true};
  if (distance > 25) escape.speedUp += .15f;
  if (distance > 75) escape.speedUp += .3f;
  if (distance > 120) escape.speedUp += .5f;
  if (distance > 200) escape.speedUp += 1;
  return escape;
}

// Pushes a target that the player has overtaken: see SpeedModifierOptions::extraSpeedBoost. Once the target is ahead again, the
// push fades out.
float TakedownOpponentLogic::ExtraSpeed(float delta) {
  if (_playerOvershootSpeedUp > 0) {
    const float extra = _playerOvershootSpeedUp * 2.5f * overshootStrength;
    _overshootBuffer = Clamp(extra, 0, 2);  // s; the faster the target was, the longer it stays faster
    return extra;
  }
  if (_overshootBuffer <= 0) return 0;
  _overshootBuffer -= delta;
  return std::max(_overshootBuffer, 0.f) * 5;
}

// Shows a hint about the brakes when the player has overtaken all targets. Each player sees this hint only once.
void TakedownOpponentLogic::RemindToBrake(float lead) const {
  constexpr float maxLead = -25;  // m
  const Ref<GameEngine> race = GameEngine::Instance();
  if (lead > maxLead || !AllowSlowdownForPlayer || UserTutorialData::HasSeenBrakeHint()) return;
  if (race->EngineState() != ENGINESTATE::running || race->CurrentScriptedSequence()) return;

  const float playerProgress = GameEngine::PlayerCar()->TrackProgressVal();
  const auto isInFront = [&](const Ref<DriftCar>& rival) {
    return rival && !rival->IsDead() && rival->TrackProgressVal() > playerProgress;
  };
  if (std::ranges::any_of(race->CarManager()->GetRivalCarsNonAlloc(), isInFront)) return;
  UserTutorialData::SetBrakeHintSeen();
  race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::brake_reminder});
}

// ---- reappearing ahead of the player

// On an endless track, a target that has fallen far behind reappears ahead: otherwise the player couldn't catch it any more.
bool TakedownOpponentLogic::CanReappear(float lead) const {
  constexpr float maxLead = -100;  // m
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool isOnEndlessTrack = race->Level() && race->Level()->IsEndless();
  if (lead > maxLead || !AllowSlowdownForPlayer || !isOnEndlessTrack || race->EngineState() != ENGINESTATE::running) return false;
  // Bosses are placed by their controller, and targets of endless races by EndlessTakedownLogic.
  const Ref<TakedownOpponentData> targetData = Car->object->Get<TakedownOpponentData>();
  const bool isBoss = targetData && targetData->TargetType == TakedownTargetType::Boss;
  return !isBoss && !race->IsEndlessTakedownMode();
}

void TakedownOpponentLogic::ReappearAhead() {
  constexpr float distance = 300;  // m ahead of the player
  const Ref<AISteering> playerNavigator = GameEngine::PlayerCar()->Navigator();
  AISteering::AheadPointData pointAhead;
  if (!playerNavigator || !playerNavigator->TryFindPointAheadOnSteeringPath(distance, pointAhead)) return;

  float groundHeight;  // not used, since ReappearAt places the car on the ground
  const bool hasGround =
      GameEngine::Instance()->Level()->TryGetGroundHeightAt(pointAhead.Position, groundHeight, {.heightOffset = 5});
  if (hasGround) ReappearAt(pointAhead.Position, engine::LookRotation(pointAhead.Forward));
}

void TakedownOpponentLogic::ReappearAt(Vector3 position, engine::Quaternion rotation) {
  Car->object->Transform()->SetPositionAndRotation(position, rotation);
  Car->object->SetActive(true);
  Car->vehicle->ResetCrash();
  Car->DidFallThroughLevel = false;
  if (Navigator) Navigator->ResetLTP();
  Car->collectInitialSteeringNodes();
  Car->Handling()->SnapToGround(/*castDist=*/100);
  Car->Handling()->Reset(/*speedRatio=*/.25f);
}

}  // namespace KovraEngine
