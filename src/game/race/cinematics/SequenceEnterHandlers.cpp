/*
 * Adapts a sequence to the situation in which it begins, or adds a flash to it. Most handlers
 * overwrite settings of the sequence itself, so they have to run before those settings are used.
 * Nothing here restores the old values: they stay until the next start overwrites them. If the car
 * or camera that a handler needs is absent, it leaves the sequence as it is.
 */
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/Fader.h"

namespace KovraEngine {

REGISTER(SequenceDurationFromJumpVelocity);
REGISTER(SequenceExposureOnEnter);
REGISTER(SequenceRoadSideOnEnter);
REGISTER(SequenceFieldOfViewOnEnter);
REGISTER(SequenceFixPositionOnEnter);

void SequenceDurationFromJumpVelocity::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_MinDuration);
  FIELD(m_VelocityModifier);
}

void SequenceDurationFromJumpVelocity::OnSequenceEnter(ScriptedSequence& sequence) {
  const engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  const float upwardSpeed = player->Handling()->carRB->Velocity().y;  // m/s
  // With the default values, 10 m/s upwards give 2 + 10 * .09 = 2.9 s. A falling car shortens the
  // sequence; at -30 m/s the sum would be -.7, so the limit keeps the duration from becoming
  // negative.
  sequence.sequenceDuration = std::max(0.f, m_MinDuration + upwardSpeed * m_VelocityModifier);
}

void SequenceExposureOnEnter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_DurationIn);
  FIELD(m_DurationOut);
  FIELD(m_Color);
  FIELD(m_Strength);
}

void SequenceExposureOnEnter::OnSequenceEnter(ScriptedSequence&) {
  if (CarCamera::OfRace() && UI::Fader::HasInstance())  // only during a race
    UI::Fader::Instance()->Flash(m_Color, m_Strength, m_DurationIn, m_DurationOut);
}

void SequenceRoadSideOnEnter::OnSequenceEnter(ScriptedSequence& sequence) {
  constexpr float halfRoadWidth = 8;  // m
  const engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  const auto node = player && player->Navigator() ? player->Navigator()->NearestNode() : nullptr;
  if (!node) return;
  const engine::Transform& car = *player->object->Transform();

  // Distances to the right in m: of the car from the middle of the road, and of the camera from the car.
  const float carOffset = engine::Dot(car.Position() - node->NearestPointOnLine(car.Position()), car.Right());
  // References, so the sign changes below act on the sequence. The comparison with carOffset needs
  // x to point to the car's right, as with RelativeToPlayerForward.
  float& cameraOffsetA = sequence.cameraDeviationPositionA.x;
  float& cameraOffsetB = sequence.cameraDeviationPositionB.x;

  const float maxCameraDistance = std::max(std::abs(cameraOffsetA), std::abs(cameraOffsetB));
  // A car 3 m right of the middle with a camera distance of 4 m reaches 7 m, which fits. At 5 m it
  // would reach 9 m, so an offset of 4 becomes -4, and the camera stands 1 m right of the middle.
  const bool fitsOnEitherSide = std::abs(carOffset) + maxCameraDistance < halfRoadWidth;
  // Position A alone decides the side. Its current sign counts, so a side that was changed at an
  // earlier start is judged afresh.
  const bool isTowardsMiddle = carOffset * cameraOffsetA < 0;
  if (fitsOnEitherSide || isTowardsMiddle) return;
  // Both change sign together, so that the movement from A to B is mirrored and doesn't cross the
  // car.
  cameraOffsetA *= -1;
  cameraOffsetB *= -1;
}

void SequenceFieldOfViewOnEnter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Landscape);
  FIELD(m_Upright);
}

void SequenceFieldOfViewOnEnter::OnSequenceEnter(ScriptedSequence& sequence) {
  // The orientation is read only here, so turning the device during the sequence has no effect on
  // this angle.
  sequence.cameraFOVAdjust = Kovra::DeviceScreen::IsLandscape() ? m_Landscape : m_Upright;
}

// ---- not used by the game yet

void SequenceFixPositionOnEnter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_OffsetA);
  FIELD(m_OffsetB);
}

void SequenceFixPositionOnEnter::OnSequenceEnter(ScriptedSequence& sequence) {
  const engine::Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  if (!chaseCamera || !chaseCamera->Camera()) return;
  const engine::Vector3 cameraPosition = engine::PositionOf(*chaseCamera->Camera());
  // These are places in the world, so usePositionRelativeToCar must be off; otherwise they would
  // count as offsets from the car.
  sequence.cameraDeviationPositionA = cameraPosition + m_OffsetA;
  sequence.cameraDeviationPositionB = cameraPosition + m_OffsetB;
}

}  // namespace KovraEngine
