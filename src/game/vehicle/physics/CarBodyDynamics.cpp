#include "game/vehicle/physics/CarBodyDynamics.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/PlayerCarInput.h"

namespace KovraEngine {

REGISTER(PlayerCarBodyDynamics);
REGISTER(AICarBodyDynamics);

void CarBodyDynamicsSettings::Declare(engine::Declaration& d) {
  FIELD(bodyRollAngleMax);
  FIELD(bodyPitchAngleMax);
  FIELD(bodyRollSteeringEase);
  FIELD(bodyRollReturnEase);
}

void PlayerCarBodyDynamics::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_DragSteeringSettings);
  FIELD(m_TapSteeringSettings);
}

void PlayerCarBodyDynamics::AtCreation() {
  UserSettingsData::OnControlsChanged.Add<&PlayerCarBodyDynamics::OnControlsChanged>(this);
}

// Lets the handling read the settings again, since they depend on the steering mode.
void PlayerCarBodyDynamics::OnControlsChanged() {
  if (engine::Ref<DriftHandling> handling = object->Get<DriftHandling>()) handling->ReloadBodyDynamicsSettings();
}

CarBodyDynamicsSettings PlayerCarBodyDynamics::GetSettings() const {
  const engine::Ref<PlayerCarInput> input = object->Get<PlayerCarInput>();
  const bool steersByTapping = input && input->SteeringControl() == eSteeringType::Tap;
  return steersByTapping ? m_TapSteeringSettings : m_DragSteeringSettings;
}

void AICarBodyDynamics::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Settings);
}

}  // namespace KovraEngine
