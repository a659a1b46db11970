#include "game/race/takedowns/TakedownSkill.h"
#include "engine/core/Maths.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01;

float SkillOfBlow(const KovraEngine::DriftHandling& by) {
  constexpr float goodSlide = .7f;  // share of what one can earn
  return std::max(Clamp01(by.SlideEarned() / goodSlide), by.WellTimed());
}

float SkillOf(const TakedownEvent& event) {
  constexpr float blow = 1, thrown = .3f, atOnce = .8f;
  constexpr float perCash = .8f;  // for each time that its kind pays more
  constexpr float usual = .5f;    // so much often happens by itself
  if (!event.TargetCar) return 0;
  const KovraEngine::DriftCar& target = *event.TargetCar;
  float skill = blow * target.SkillOfLastHit();
  if (target.TimeSinceLastHitByPlayer() > .1f) skill += thrown;
  if (event.IsAtOnce) skill += atOnce;
  for (const TakedownStyleData& style : event.TakedownStyles) skill += perCash * (style.Type->cashMultiplier - 1);
  return Clamp01(skill - usual);
}
