#include <gtest/gtest.h>
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

// A race with an undamaged car of the player.
struct CarHealth : testing::Test {
  RaceBench bench;
  const Ref<DriftCar> car = bench.AddPlayer("skylineR34");

  void Damage() const { car->ApplyDamage({30, CarDamageFlags::IgnoreCooldown}); }
};

TEST_F(CarHealth, RepairsNeverLowerOrOverfillIt) {
  Damage();
  EXPECT_EQ(car->Health(), 70);
  car->ResetHealth(/*minShare=*/.1f);
  EXPECT_EQ(car->Health(), 70) << "ResetHealth must not lower the car's health";
  car->AddHealth(90);
  EXPECT_EQ(car->Health(), 100);
}

TEST_F(CarHealth, StaysWhileTheCarIsInvincible) {
  car->SetInvincible(/*time=*/.5f);
  bench.Run(.4f);
  Damage();
  EXPECT_EQ(car->Health(), 100);
  bench.Run(.2f);
  Damage();
  EXPECT_EQ(car->Health(), 70);
}

TEST_F(CarHealth, PermanentInvincibilityReplacesATimedOne) {
  car->SetInvincible(/*time=*/.5f);
  bench.Run(.2f);
  car->SetInvincible(true);
  bench.Run(1);
  Damage();
  EXPECT_EQ(car->Health(), 100);
}
