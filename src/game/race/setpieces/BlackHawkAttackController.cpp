/*
 * Supplies the launch point for each missile and moves on to the next one after the shot, with
 * mLaunchIndex as the link between the two steps.
 */
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/setpieces/BlackHawkMissileLaunchEffect.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(BlackHawkAttackController);

void BlackHawkAttackController::MissileLaunchData::Declare(engine::Declaration& d) {
  FIELD(Origin);
  OPTIONAL(Effect);
}

void BlackHawkAttackController::Declare(engine::Declaration& d) {
  FormationAttackController::Declare(d);
  FIELD(m_LaunchData);
}

Ref<engine::Transform> BlackHawkAttackController::GetProjectileLaunchOrigin() {
  // Without launch points, missiles start from the helicopter itself.
  return m_LaunchData.empty() ? object->Transform() : m_LaunchData[mLaunchIndex].Origin;
}

void BlackHawkAttackController::OnProjectileLaunched(Projectile) {
  if (!m_LaunchData.empty()) {
    // Plays before the index advances, so the effect belongs to the point just used. With three
    // points the order is 0, 1, 2, 0.
    if (m_LaunchData[mLaunchIndex].Effect) m_LaunchData[mLaunchIndex].Effect->Play();
    mLaunchIndex = (mLaunchIndex + 1) % m_LaunchData.size();
  }
  Data_Audio::sounds().HelicopterMissileFire()->Play(object);
}

void BlackHawkAttackController::OnPlayerRespawned() {
  for (auto& launch : m_LaunchData)
    if (launch.Effect) launch.Effect->Clear();
}

}  // namespace KovraEngine
