#include <gtest/gtest.h>
#include "game/vehicle/physics/CloseCalls.h"
using KovraEngine::CloseCalls;

namespace {

constexpr float passStart = 5;                  // s; race time at which the car begins to drive beside traffic
constexpr float passDuration = 3;               // s
constexpr float never = 99, longAgo = -9;       // s
constexpr auto isBeside = [] { return true; };  // the car is beside traffic
constexpr auto isAlone = [] { return false; };

struct Incidents {
  float damage = never;       // race time in s at which the car is damaged
  float civilianHit = never;  // race time in s at which the car hits traffic
};

int CountCloseCalls(const Incidents& incidents) {
  CloseCalls calls;
  int count = 0;
  for (float now = passStart; now < passStart + passDuration; now += 1 / 60.f) {
    const CloseCalls::Times times{
        .now = now,
        .lastDamage = now > incidents.damage ? incidents.damage : longAgo,
        .lastCivilianHit = now > incidents.civilianHit ? incidents.civilianHit : longAgo,
    };
    if (calls.Update(times, isBeside)) ++count;
  }
  return count;
}

}  // namespace

TEST(CloseCalls, CountAtMostOncePerSecond) {
  EXPECT_EQ(CountCloseCalls({}), 3);
  CloseCalls calls;
  for (float now = 0; now < passDuration; now += 1 / 60.f)
    EXPECT_FALSE(calls.Update({.now = now, .lastDamage = longAgo, .lastCivilianHit = longAgo}, isAlone));
}

TEST(CloseCalls, DoNotCountAfterACollisionWithTraffic) {
  EXPECT_EQ(CountCloseCalls({.civilianHit = passStart + .1f}), 2) << "a pass that ended in a collision must not count";
  EXPECT_EQ(CountCloseCalls({.civilianHit = passStart + .95f}), 2) << "a pass within a second after a collision must not count";
  EXPECT_EQ(CountCloseCalls({.damage = passStart + .1f}), 3) << "other damage may only delay a close call";
}
