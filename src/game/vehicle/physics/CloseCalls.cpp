#include "game/vehicle/physics/CloseCalls.h"
#include "game/race/traffic/CivilianCar.h"

namespace KovraEngine {

bool CloseCalls::CanCount(const Times& t) const {
  return t.now - lastPass >= .2f && t.now - t.damage >= .25f && t.now - t.civilianHit >= 1;
}

CloseCalls::Pass CloseCalls::Watch(const Times& t, const std::function<engine::Ref<CivilianCar>()>& findBeside) {
  if (!CanCount(t)) return {};
  if (!isPassing) {
    passed = findBeside();
    hasCounted = false;
    if ((isPassing = bool(passed))) lastPass = t.now;
    return {passed, isPassing, false, 0};
  }
  const bool counts = !hasCounted && t.civilianHit < lastPass;
  if (counts) {
    inRow = IsInRow(t) ? inRow + 1 : 1;
    lastCounted = t.now;
    hasCounted = true;
  }
  if (t.now - lastPass > 1) isPassing = false;
  return {passed, false, counts, inRow};
}

bool CloseCalls::IsInRow(const Times& t) const {
  constexpr float soon = 6;  // s
  return inRow > 0 && t.now - lastCounted < soon && t.civilianHit < lastCounted;
}

}  // namespace KovraEngine
