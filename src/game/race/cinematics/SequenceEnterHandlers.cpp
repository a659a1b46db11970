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
  if (engine::Ref<DriftCar> player = GameEngine::PlayerCar())
    sequence.sequenceDuration = std::max(0.f, m_MinDuration + player->Handling()->carRB->Velocity().y * m_VelocityModifier);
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
  // Distance in m to the right of the driving line, as seen from the car.
  const float lateralOffset = engine::Dot(car.Position() - node->NearestPointOnLine(car.Position()), car.Right());
  const float cameraOffset = std::max(std::abs(sequence.cameraDeviationPositionA.x), std::abs(sequence.cameraDeviationPositionB.x));
  // The camera stays on its side if there is enough room, or if the car drives on the other half of the road.
  const bool hasRoom = std::abs(lateralOffset) + cameraOffset < halfRoadWidth;
  const bool isCarOnOtherHalf = lateralOffset * sequence.cameraDeviationPositionA.x < 0;
  if (hasRoom || isCarOnOtherHalf) return;
  sequence.cameraDeviationPositionA.x *= -1;
  sequence.cameraDeviationPositionB.x *= -1;
}

void SequenceFieldOfViewOnEnter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Landscape);
  FIELD(m_Upright);
}
void SequenceFieldOfViewOnEnter::OnSequenceEnter(ScriptedSequence& sequence) {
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
  sequence.cameraDeviationPositionA = cameraPosition + m_OffsetA;
  sequence.cameraDeviationPositionB = cameraPosition + m_OffsetB;
}

}  // namespace KovraEngine
