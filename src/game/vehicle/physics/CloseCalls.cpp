#include "game/vehicle/physics/CloseCalls.h"
#include "game/race/traffic/CivilianCar.h"

namespace KovraEngine {

static constexpr struct {
  float moreInRow = .75f, most = 3;   // times as much
  float against = 1;                  // the same on top, of boost alone, for whoever comes towards the player
  float pull = 10.5f, mostPull = 27;  // m/s
  float rate = 6;                     // shares of it in a second
} callTuning;

bool CloseCalls::CanCount(const Times& t) const {
  return t.now - lastPass >= .2f && t.now - t.damage >= .25f && t.now - t.civilianHit >= 1;
}

CloseCalls::Pass CloseCalls::Watch(const Times& t, const std::function<engine::Ref<CivilianCar>()>& findBeside) {
  if (!CanCount(t)) return {};
  if (!isPassing) {
    passed = findBeside();
    hasCounted = false;
    if ((isPassing = bool(passed))) lastPass = t.now;
    return {passed, isPassing};
  }
  Pass pass{passed};
  if (!hasCounted && t.civilianHit < lastPass) {
    inRow = IsInRow(t) ? inRow + 1 : 1;
    lastCounted = t.now;
    hasCounted = true;
    const float worth = std::min(1 + callTuning.moreInRow * float(inRow - 1), callTuning.most);
    drawn = std::min(drawn + callTuning.pull * worth, callTuning.mostPull);
    pass = {passed, false, true, inRow, worth + (passed && passed->IsOncoming() ? callTuning.against : 0)};
  }
  if (t.now - lastPass > 1) isPassing = false;
  return pass;
}

float CloseCalls::DrawAlong(float time) {
  const float now = drawn * std::min(callTuning.rate * time, 1.f);
  drawn -= now;
  return now;
}

bool CloseCalls::IsInRow(const Times& t) const {
  constexpr float soon = 6;  // s
  return inRow > 0 && t.now - lastCounted < soon && t.civilianHit < lastCounted;
}

}  // namespace KovraEngine
