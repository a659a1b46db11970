/*
 * Gives a helicopter in an animation its sound, turning rotors and missiles. The sound lasts as
 * long as the component is enabled. An animation calls FireMissile with a target index; that
 * overload draws a random barrel and passes both indices to the other one, which launches a copy
 * of the template.
 */
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "core/RandomNorv.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/track/TrackManager.h"

namespace KovraEngine {

REGISTER(BlackHawkAnimator);

void BlackHawkAnimator::MissileLaunchData::Declare(engine::Declaration& d) {
  FIELD(Origin);
  FIELD(duration);
}

void BlackHawkAnimator::Declare(engine::Declaration& d) {
  Component::Declare(d);
  // The rotors may be missing because TurnRotors skips null ones.
  OPTIONAL(m_RotorMain);
  OPTIONAL(m_RotorTail);
  FIELD(m_RotorSpeed);
  OPTIONAL(m_MissileTemplate);
  FIELD(m_LaunchData);
  FIELD(m_MissileTargets);
  // Animations call the overload with one argument, the target.
  d.Call<static_cast<void (BlackHawkAnimator::*)(int)>(&BlackHawkAnimator::FireMissile)>("FireMissile");
}

void BlackHawkAnimator::AtEnable() { Data_Audio::sounds().HelicopterLoop()->Play(object); }
void BlackHawkAnimator::AtDisable() { Data_Audio::sounds().HelicopterLoop()->Stop(object); }
void BlackHawkAnimator::EachFrame() { BlackHawk::TurnRotors(m_RotorMain, m_RotorTail, m_RotorSpeed); }

void BlackHawkAnimator::FireMissile(int targetIndex) {
  // Without barrels there is no index to draw.
  if (!m_LaunchData.empty()) FireMissile(RandomNorv::Range(0, int(m_LaunchData.size())), targetIndex);
}

void BlackHawkAnimator::FireMissile(int barrelIndex, int targetIndex) {
  // Empty lists would also give the clamps below an upper bound of -1, which std::clamp does not
  // allow.
  if (!m_MissileTemplate || m_MissileTargets.empty() || m_LaunchData.empty()) return;
  // Animations may name more barrels and targets than there are.
  barrelIndex = std::clamp(barrelIndex, 0, int(m_LaunchData.size()) - 1);
  // With three targets, index 5 becomes 2 and index -1 becomes 0.
  targetIndex = std::clamp(targetIndex, 0, int(m_MissileTargets.size()) - 1);
  const MissileLaunchData& barrel = m_LaunchData[size_t(barrelIndex)];
  const engine::Vector3 origin = barrel.Origin->Position();
  const engine::Vector3 target = m_MissileTargets[size_t(targetIndex)]->Position();
  // Fires a copy, so the template stays available for further shots.
  const engine::Ref<BlackHawkMissile> missile =
      m_MissileTemplate->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissile>();
  Data_Audio::sounds().HelicopterMissileFire()->Play(barrel.Origin->object);
  // Trajectory and duration have to be set before the launch.
  missile->SetTrajectory(origin, target, object->Transform()->Forward());
  missile->SetTravelDuration(barrel.duration);
  missile->Launch();
}

}  // namespace KovraEngine
