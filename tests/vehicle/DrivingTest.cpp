// How the cars feel: each figure is what players were found to like, with room for tuning.
#include <gtest/gtest.h>
#include "engine/input/Input.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/effects/FxSpark.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

namespace {

struct Driven {
  const char* car;
  Stats stats;
  float slide;  // degrees that its tail swings out in a long bend
};
std::ostream& operator<<(std::ostream& out, const Driven& driven) { return out << driven.car; }

struct EachKind : testing::TestWithParam<Driven> {};
INSTANTIATE_TEST_SUITE_P(Cars, EachKind,
    testing::Values(Driven{"civic", weak, 24}, Driven{"skylineR34", middling, 31}, Driven{"exige", middling, 20},
        Driven{"gtx", middling, 42}, Driven{"agera", strong, 17}));

// Degrees to the right
float WayOf(const DriftHandling& car) { return std::atan2(car.velocity().x, car.velocity().z) * Rad2Deg; }

}  // namespace

TEST_P(EachKind, ReachesItsTopSpeedAndDriftsThroughABend) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& car = bench.Handling();
  EXPECT_NEAR(bench.RunUntil([&] { return car.VelocityMagnitude() > .9f * car.TopSpeed(); }), 5.8f, 1.3f);
  EXPECT_EQ(car.NumContactWheels(), 4);
  EXPECT_NEAR(bench.Place().x, 0, .05f);

  bench.SetSpeed(.65f * car.TopSpeed());
  const float before = car.VelocityMagnitude();
  bench.HoldSteering(1, 2);
  EXPECT_NEAR(std::abs(bench.Slip()), GetParam().slide, 3);
  EXPECT_GT(car.VelocityMagnitude(), .7f * before);
  bench.Hands().Steer(0);
  EXPECT_LT(bench.RunUntil([&] { return std::abs(bench.Slip()) < 5; }), 1.4f);

  bench.SetSpeed(car.TopSpeed());
  for (int i = 0; i < 5; ++i) {
    bench.HoldSteering(1, 1);
    EXPECT_LT(std::abs(bench.Slip()), 45) << "spun round at top speed";
  }
}

// With equal figures, too: one can tell them apart with eyes on the road only.
TEST(Driving, EachKindIsBestAtSomething) {
  struct Feat {
    const char *what, *best, *worst;
    float speed;
    std::function<float(RaceBench& bench)> measure;  // the less, the better
  };
  const auto until = [](RaceBench& bench, auto isSo) { return bench.RunUntil([&] { return isSo(bench.Handling()); }, 8); };
  const Feat feats[]{
      {"start", "gtx", "fordGT", 0,
          [&](RaceBench& bench) { return until(bench, [](auto& car) { return car.VelocityMagnitude() > 50; }); }},
      {"top end", "agera", "skylineR34", 70,
          [&](RaceBench& bench) { return until(bench, [](auto& car) { return car.VelocityMagnitude() > 84; }); }},
      {"turning in", "exige", "impala", 60,
          [&](RaceBench& bench) {
            bench.Hands().Steer(1);
            return until(bench, [](auto& car) { return WayOf(car) > 10; });
          }},
      {"brakes", "exige", "gtx", 80,
          [&](RaceBench& bench) {
            bench.Handling().ApplyManualBrakes();
            return until(bench, [](auto& car) { return car.VelocityMagnitude() < 60; });
          }},
      {"boost", "fordGT", "exige", 65,
          [&](RaceBench& bench) {
            bench.Handling().RefillBoost(1);
            bench.Handling().TriggerBoost();
            return until(bench, [](auto& car) { return car.VelocityMagnitude() > 85; });
          }},
  };
  for (const Feat& feat : feats) {
    std::vector<std::pair<float, std::string>> all;
    for (const char* id : {"impala", "gtx", "skylineR34", "exige", "fordGT", "agera"}) {
      Reset();
      RaceBench bench;
      bench.AddPlayer(id);
      if (feat.speed > 0) bench.SetSpeed(feat.speed);
      all.push_back({feat.measure(bench), id});
    }
    std::ranges::sort(all);
    EXPECT_EQ(all.front().second, feat.best) << feat.what;
    EXPECT_EQ(all.back().second, feat.worst) << feat.what;
    EXPECT_GT(all.back().first, 1.15f * all.front().first) << feat.what;
  }
}

// Whoever turns the wheel of one needs no second bend to tell which kind it is.
TEST(Driving, EachKindShowsItselfInTheFirstHalfSecond) {
  constexpr float slipNoticed = 4, wayNoticed = 3, leanNoticed = 1.5f;  // degrees
  struct Moment {
    float slip, way, leans;
  };
  std::map<std::string, std::vector<Moment>> all;
  for (const char* id : {"impala", "gtx", "skylineR34", "exige", "fordGT", "agera"}) {
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddRoad(600);
    bench.AddPlayer(id, middling, {-5, 0, 0});  // with room
    for (int i = 0; i < 10; ++i) bench.SetSpeed(70);
    Input::KeyDown(Key::Right);
    for (int tenths = 0; tenths < 5; ++tenths) {
      bench.Run(.1f);
      const float leans = std::asin(-bench.player->vehicle->TransformBody->Right().y) * Rad2Deg;
      all[id].push_back({-bench.Slip(), WayOf(bench.Handling()), leans});
    }
    Input::ReleaseAll();
  }
  EXPECT_GT(all["agera"][1].way, 1.7f * all["impala"][1].way) << "a light one turns in at once";
  for (auto one = all.begin(); one != all.end(); ++one)
    for (auto other = std::next(one); other != all.end(); ++other) {
      float apart = 0;  // 1 is just noticed
      for (size_t i = 0; i < one->second.size(); ++i) {
        const Moment &a = one->second[i], &b = other->second[i];
        apart = std::max({apart, std::abs(a.slip - b.slip) / slipNoticed, std::abs(a.way - b.way) / wayNoticed,
            std::abs(a.leans - b.leans) / leanNoticed});
      }
      EXPECT_GT(apart, 1.4f) << one->first << " and " << other->first;
    }
}

// Also where one drives fastest, and with all that a car can be given.
TEST(Driving, ALorrySwingsLateAndNotFar) {
  const auto slides = [](const char* id) {  // degrees, after .3 s and after 1.5 s with the wheel over
    Reset();
    RaceBench bench;
    bench.AddPlayer(id);
    bench.SetSpeed(60);
    bench.HoldSteering(1, .3f);
    const float soon = std::abs(bench.Slip());
    bench.HoldSteering(1, 1.2f);
    return std::pair(soon, std::abs(bench.Slip()));
  };
  const auto [carSoon, carLater] = slides("gtx");
  const auto [lorrySoon, lorryLater] = slides("vorlan");
  EXPECT_LT(lorrySoon, .7f * carSoon);
  EXPECT_LT(lorryLater, carLater - 6);
  EXPECT_GT(lorryLater, 15);
}

TEST_P(EachKind, SlidesNearItsTopSpeed) {
  for (const Stats& stats : {GetParam().stats, strong}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(GetParam().car, stats);
    DriftHandling& car = bench.Handling();
    for (const float pace : {.85f, .95f}) {
      bench.SetSpeed(pace * car.TopSpeed());
      bench.HoldSteering(0, 1.5f);
      bench.HoldSteering(1, .55f);
      for (int i = 0; i < 12; ++i) {
        bench.HoldSteering(1, .1f);
        EXPECT_GT(std::abs(bench.Slip()), 11) << pace;
        EXPECT_LT(std::abs(bench.Slip()), 45) << "spun round at " << pace;
      }
      bench.Hands().Steer(0);
      EXPECT_LT(bench.RunUntil([&] { return std::abs(bench.Slip()) < 5; }), 1.4f) << pace;
    }
  }
}

// A short press of a key moves it a little further aside at each higher speed, never much further all at once.
TEST_P(EachKind, IsSteeredCalmlyAtSpeed) {
  std::vector<float> aside;  // m
  for (float pace = .6f; pace < 1; pace += .05f) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(GetParam().car, GetParam().stats);
    bench.SetSpeed(pace * bench.Handling().TopSpeed());
    bench.Run(1.5f);
    bench.SetSpeed(pace * bench.Handling().TopSpeed());
    const float from = bench.Place().x;
    bench.HoldSteering(1, .4f);
    bench.Hands().Steer(0);
    bench.Run(.1f);
    aside.push_back(bench.Place().x - from);
    if (aside.size() > 1) {
      EXPECT_LT(aside.back(), 1.6f * aside[aside.size() - 2]) << "at " << pace;
    }
    EXPECT_LT(aside.back(), .068f * pace * bench.Handling().TopSpeed()) << "at " << pace;
  }
}

// Also where somebody is who has just been hit.
TEST_P(EachKind, TurnsAsReadilyWhereItIsSlow) {
  const auto turned = [](float metresASecond) {  // degrees
    Reset();
    RaceBench bench;
    bench.AddPlayer(GetParam().car, middling);
    bench.SetSpeed(metresASecond);
    bench.HoldSteering(1, .7f);
    bench.HoldSteering(0, .5f);
    return std::atan2(bench.Handling().velocity().x, bench.Handling().velocity().z) * Rad2Deg;
  };
  const float fast = turned(60);
  for (const float slow : {18.f, 24.f, 30.f, 36.f}) EXPECT_GT(turned(slow), .7f * fast) << "at " << slow;
}

// One sees that it answers before it goes elsewhere.
TEST_P(EachKind, TurnsItsNoseAtOnce) {
  for (const float speed : {50.f, 90.f}) {
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddPlayer(GetParam().car, GetParam().stats);
    for (int i = 0; i < 10; ++i) bench.SetSpeed(speed);
    Input::KeyDown(Key::Right);
    bench.Run(4 / 60.f);
    const Vector3 nose = bench.player->vehicle->TransformBody->Forward();
    EXPECT_GT(std::atan2(nose.x, nose.z) * Rad2Deg, 2) << speed;
    Input::ReleaseAll();
  }
}

// On a straight road. A longer press turns the car, and is never taken back.
TEST_P(EachKind, ChangesLanesByATap) {
  struct Press {
    float held, least, most;  // s; m aside after 1.5 s
  };
  for (const Press& press : {Press{.1f, .8f, 2.5f}, {.2f, 2.f, 6.f}, {.45f, 5, 16}}) {
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddRoad(600);
    bench.AddPlayer(GetParam().car, middling);
    for (int i = 0; i < 10; ++i) bench.SetSpeed(70);
    Input::KeyDown(Key::Right);
    bench.Run(press.held);
    Input::ReleaseAll();
    bench.Run(1.5f - press.held);
    EXPECT_GT(bench.Place().x, press.least) << press.held;
    EXPECT_LT(bench.Place().x, press.most) << press.held;
  }
}

// On a straight road the tail comes round only as the car turns: so a held key changes lanes, too.
TEST(Driving, GoesWhereItIsSteeredBeforeItSlides) {
  for (const char* id : {"gtx", "skylineR34"}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(900);
    bench.AddPlayer(id);
    for (int i = 0; i < 10; ++i) bench.SetSpeed(90);
    bench.HoldSteering(1, .4f);
    EXPECT_GT(WayOf(bench.Handling()), 6) << id;
    bench.HoldSteering(1, .4f);
    EXPECT_LT(-bench.Slip(), 27) << id;
  }
}

TEST(Driving, ComesStraightAfterALaneChangeWithoutASwing) {
  for (const char* id : {"gtx", "civic"}) {
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddRoad(900);
    bench.AddPlayer(id, middling, {-6, 0, 0});
    for (int i = 0; i < 10; ++i) bench.SetSpeed(75);
    Input::KeyDown(Key::Right);
    bench.Run(.6f);
    Input::ReleaseAll();
    for (int i = 0; i < 60; ++i) {
      bench.Run(1 / 60.f);
      ASSERT_LT(bench.Slip(), 5) << id;
    }
  }
}

// A slide outlasts the moments between two taps, and yet a single tap is answered at once, not as on ice.
TEST_P(EachKind, HoldsASlideFromTapToTap) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& car = bench.Handling();
  bench.SetSpeed(.6f * car.TopSpeed());
  bench.HoldSteering(1, .2f);
  bench.Hands().Steer(0);
  bench.Run(.3f);
  EXPECT_LT(std::abs(bench.Slip()), 2.5f);
  EXPECT_GT(car.velocity().x / car.velocity().z, .04f);

  bench.HoldSteering(1, .9f);
  for (int i = 0; i < 3; ++i) {
    bench.Hands().Steer(0);
    bench.Run(.1f);
    EXPECT_TRUE(car.IsStatMeterDrifting()) << i;
    bench.HoldSteering(1, .4f);
  }
}

// Missions ask for seconds of it, whatever one drives.
TEST_P(EachKind, CountsADriftWhereItSeemsToSlide) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& car = bench.Handling();
  bench.SetSpeed(.8f * car.TopSpeed());
  int seen = 0, counted = 0;  // frames
  for (int i = 0; i < 120; ++i) {
    bench.Hands().Steer(i % 40 < 28 ? 1 : 0);
    bench.Run(1 / 60.f);
    seen += car.SlideDepth() > .5f;
    counted += car.IsStatMeterDrifting();
  }
  EXPECT_GT(seen, 30);
  EXPECT_GT(float(counted), .6f * float(seen));
}

TEST(Driving, RestsOnItsSpringsAndLandsFlat) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(0);
  bench.race->SetEngineState(ENGINESTATE::loading);
  bench.Run(2);
  const Vector3 rest = bench.Place();
  bench.Run(3);
  EXPECT_LT(Distance(rest, bench.Place()), .01f);
  EXPECT_EQ(bench.Handling().NumContactWheels(), 4);

  bench.race->SetEngineState(ENGINESTATE::running);
  for (float speed : {10.f, 40.f}) {
    bench.SetSpeed(speed);
    bench.player->object->Transform()->SetPosition(bench.Place() + Vector3(0, 3, 0));
    bench.Run(.2f);
    bench.RunUntil([&] { return bench.Handling().IsTouchingGround(); });
    bench.Run(.2f);
    for (int i = 0; i < 60; ++i) {
      bench.Run(1 / 60.f);
      EXPECT_LT(bench.Place().y, rest.y + .05f) << "bounced";
      EXPECT_GT(bench.player->object->Transform()->Up().y, .999f);
    }
  }
}

// A fast car keeps to the road over crests, and can be steered there; off a ramp it flies as far as it would by itself.
TEST(Driving, FliesOffRampsOnly) {
  const auto flight = [](const std::function<float(float)>& height, float length) {  // s; by m from where it begins
    Reset();
    RaceBench bench;
    constexpr float from = 200, row = 5;  // m
    for (float z = 0; z < length; z += row)
      bench.AddSheet(Layers::EngineGround, {-50, height(z), from + z}, {100, 0, 0}, {0, height(z + row) - height(z), row});
    bench.AddPlayer("skylineR34", middling, {0, 0, from - 60});
    bench.SetSpeed(80);
    float longest = 0, inAir = 0;
    for (int i = 0; i < 300; ++i) {
      bench.Run(1 / 60.f);
      inAir = bench.Handling().IsTouchingGround() ? 0 : inAir + 1 / 60.f;
      longest = std::max(longest, inAir);
    }
    return longest;
  };
  EXPECT_LT(flight([](float z) { return 2.5f - 2.5f * std::cos(z / 200 * 2 * std::numbers::pi_v<float>); }, 200), .05f);
  EXPECT_GT(flight([](float z) { return z * .07f; }, 45), 1.4f);
}

TEST(Driving, DoesNotCreepDownASlopeBeforeTheStart) {
  RaceBench bench;
  bench.AddSheet(Layers::EngineGround, {-50, 0, -50}, {100, 12, 0}, {0, 0, 100});
  bench.AddPlayer("skylineR34", middling, {0, 6.5f, 0});
  bench.SetSpeed(0);
  bench.race->SetEngineState(ENGINESTATE::loading);
  bench.Run(1);
  const Vector3 rest = bench.Place();
  bench.Run(4);
  EXPECT_LT(Distance(rest, bench.Place()), .05f);
}

// Drives into a long wall to its right, at an angle in degrees, until it touches it. The speed that it came with.
static float DriveIntoWall(RaceBench& bench, float degrees, float metresASecond, float from = -8) {
  bench.AddPlayer("skylineR34");
  bench.AddSheet(Layers::EngineWall, {-.5f, -1, -50}, {0, 5, 0}, {0, 0, 2000});
  bench.player->RespawnAt({from, 0, 0}, AngleAxis(degrees, Vector3Up), false);
  bench.SetSpeed(metresASecond);
  const float speed = bench.Handling().VelocityMagnitude();
  bench.RunUntil([&] { return bench.player->collisionResolver->GrindTime() > 0; });
  return speed;
}

TEST(Driving, ScrapesAlongAWall) {
  for (auto [degrees, leastKept] : {std::pair{10.f, .95f}, {20, .9f}, {40, .65f}}) {
    Reset();
    RaceBench bench;
    const float before = DriveIntoWall(bench, degrees, 40);
    EXPECT_GT(bench.Handling().BoostMeter(), .3f) << degrees;
    bench.Run(.3f);
    const Vector3 way = bench.Handling().carRB->Velocity();
    EXPECT_GT(Magnitude(way), leastKept * before) << degrees;
    EXPECT_NEAR(way.x / way.z, 0, .12f) << degrees;
    bench.HoldSteering(1, 1);  // into it
    EXPECT_GT(bench.Handling().VelocityMagnitude(), .5f * before) << "stuck to the wall at " << degrees;
    EXPECT_LT(bench.Place().x, 0);
  }
}

// Else it would slide into the next one, and the next.
TEST(Driving, AGlanceAtAWallDoesNotSpinIt) {
  for (const float degrees : {8.f, 20.f})
    for (const float tail : {-20.f, 20.f}) {  // that swings out as it comes
      Reset();
      RaceBench bench;
      bench.AddPlayer("skylineR34");
      bench.AddSheet(Layers::EngineWall, {-.5f, -1, -50}, {0, 5, 0}, {0, 0, 2000});
      bench.player->RespawnAt({-6, 0, 0}, AngleAxis(degrees + tail, Vector3Up), false);
      bench.Handling().SetVelocity(AngleAxis(degrees, Vector3Up) * Vector3(0, 0, 65));
      bench.RunUntil([&] { return bench.player->collisionResolver->GrindTime() > 0; });
      bench.Run(.3f);
      for (int i = 0; i < 30; ++i) {
        EXPECT_LT(std::abs(bench.Slip()), 8) << degrees << " " << tail << " after " << i;
        bench.Run(1 / 60.f);
      }
    }
}

// The walls don't drive for whoever lets go, and let go of whoever steers clear. Nobody is stopped with a jerk.
TEST(Driving, IsSlowedDownByAWallThatItLeansOn) {
  constexpr float hardly = .04f;
  std::map<float, float> speeds;  // by steering: to the left is clear of it
  std::map<float, int> sparks;    // tenths of a second in which they fly
  for (const float steer : {-.3f, hardly, .3f}) {
    Reset();
    RaceBench bench;
    DriveIntoWall(bench, 10, 60);
    for (int tenths = 0; tenths < 35; ++tenths) {
      const float before = bench.Handling().VelocityMagnitude();
      bench.HoldSteering(steer, .1f);
      EXPECT_LT(before - bench.Handling().VelocityMagnitude(), 5) << steer << " after " << tenths;
      sparks[steer] += bench.player->vehicle->SparkPoint->particleScratchLines->IsPlaying();
    }
    speeds[steer] = bench.Handling().VelocityMagnitude();
  }
  EXPECT_GT(speeds[-.3f], 50);
  EXPECT_LT(speeds[hardly], 40);
  EXPECT_LT(speeds[.3f], 40);
  EXPECT_GT(sparks[.3f], 25);
  EXPECT_LT(sparks[-.3f], 5);
}

// Each beat steers clear of it for a moment.
TEST(Driving, IsSlowedDownByAWallAlsoForWhoDrumsOnBothArrows) {
  for (int beat : {3, 8, 14}) {  // frames
    Reset();
    RaceBench bench;
    DriveIntoWall(bench, 10, 60);
    for (int i = 0; i < 210; ++i) {
      bench.Hands().Steer(i / beat % 2 ? .3f : -.3f);
      bench.Handling().SetVelocity(bench.Handling().velocity() + Vector3Right);  // as a bend presses it to the wall
      bench.Run(1 / 60.f);
    }
    EXPECT_LT(bench.Handling().VelocityMagnitude(), 40) << beat;
  }
}

TEST(Driving, LeavesAWallAsSoonAsItIsSteeredAway) {
  RaceBench bench;
  DriveIntoWall(bench, 10, 60);
  bench.HoldSteering(.5f, 1);
  const float speed = bench.Handling().VelocityMagnitude(), place = bench.Place().x;
  bench.HoldSteering(-.5f, .7f);
  EXPECT_LT(bench.Place().x, place - 1);
  EXPECT_GT(bench.Handling().VelocityMagnitude(), speed - 5);
}

// One mistake doesn't cost the race, also where a bend follows; but whoever leans on the wall gets nothing.
TEST(Driving, SoonHasItsSpeedAgainAfterACrash) {
  const auto speedAfter = [](float clear, float onwards) {
    Reset();
    RaceBench bench;
    const float before = DriveIntoWall(bench, 65, 60, -20);
    bench.HoldSteering(clear, .8f);
    for (int i = 0; i < 4; ++i) bench.HoldSteering(i % 2 ? onwards : -onwards, .8f);
    return bench.Handling().VelocityMagnitude() / before;
  };
  EXPECT_GT(speedAfter(-.6f, 0), .9f);
  EXPECT_GT(speedAfter(-.6f, .7f), .8f);
  EXPECT_LT(speedAfter(.6f, 0), .68f);
}

// Also what boosts and slides had given it beyond its top speed, which its engine alone would never bring back.
TEST(Driving, PullsAwayAfterACrashAsFromTheStart) {
  for (const char* id : {"civic", "gtx", "agera"}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(id);
    bench.SetSpeed(1.4f * bench.Handling().TopSpeed());
    const float before = bench.Handling().VelocityMagnitude();
    bench.Handling().HelpBackTo(before);
    bench.SetSpeed(.6f * before);
    bench.Run(.1f);
    EXPECT_LT(bench.Handling().VelocityMagnitude(), .65f * before) << id;  // the blow is felt
    bench.Run(.4f);
    const float from = bench.Handling().VelocityMagnitude();
    bench.Run(.5f);
    EXPECT_GT(bench.Handling().VelocityMagnitude() - from, 6) << id;
    bench.Run(3);
    EXPECT_LT(bench.Handling().VelocityMagnitude(), .9f * before) << id;
  }
}

// An empty tank has some left for it, and it burns nothing until then; but whoever leans on the wall gets none.
TEST(Driving, ABoostBringsTheSpeedBackAfterACrash) {
  const auto speedAfter = [](float steered, bool boosts) {  // share of that before
    Reset();
    RaceBench bench;
    const float before = DriveIntoWall(bench, 65, 60, -20);
    bench.Handling().ResetBoostMeter();
    bench.HoldSteering(steered, .5f);
    if (boosts) bench.Handling().TriggerBoost();
    const float lasts = bench.Handling().BoostTimer();
    bench.Run(lasts + .1f);
    EXPECT_EQ(bench.Handling().IsBoosting(), lasts > 0);
    bench.Run(.9f - lasts);
    return bench.Handling().VelocityMagnitude() / before;
  };
  EXPECT_GT(speedAfter(-.6f, true), .95f);
  EXPECT_LT(speedAfter(-.6f, false), .9f);
  EXPECT_LT(speedAfter(.6f, true), .5f);
}

// It is made of straight pieces, which are touched one after the other.
TEST(Driving, LeavesTheWallOutsideABend) {
  for (const float steer : {-.4f, -1.f}) {
    Reset();
    RaceBench bench;
    DriveIntoWall(bench, 10, 60);
    bench.Hands().Steer(steer);
    float leftAfter = 0;  // s
    for (int i = 0; i < 90; ++i) {
      if (i % 12 == 0) bench.Handling().SetVelocity(bench.Handling().velocity() + Vector3Right * 4.f);
      bench.Run(1 / 60.f);
      if (bench.player->collisionResolver->GrindTime() > .97f) leftAfter = float(i) / 60;
    }
    EXPECT_LT(leftAfter, .5f) << steer;
  }
}

// Which presses it on all the while.
TEST(Driving, LeavesTheWallOutsideALongBend) {
  constexpr float presses = 75;  // m/s²
  RaceBench bench;
  DriveIntoWall(bench, 10, 75);
  bench.Hands().Steer(-.5f);
  float atWall = 0;  // s
  for (int i = 0; i < 90; ++i) {
    bench.Handling().SetVelocity(bench.Handling().velocity() + Vector3Right * (presses / 60));
    bench.Run(1 / 60.f);
    atWall += bench.Handling().IsGrinding() ? 1 / 60.f : 0;
  }
  EXPECT_LT(atWall, 1);
}

// However long somebody steers off it: they don't swing over to the other wall.
TEST(Driving, GoesOnAlongTheRoadAfterATouchOfItsWall) {
  for (const float held : {.3f, .6f}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(900);
    bench.AddSheet(Layers::EngineWall, {10, -1, -50}, {0, 5, 0}, {0, 0, 1000});
    bench.AddSheet(Layers::EngineWall, {-10, -1, 950}, {0, 5, 0}, {0, 0, -1000});
    bench.AddPlayer("gtx", middling, {5, 0, 0}, 12);
    bench.SetSpeed(70);
    const auto touches = [&] { return bench.player->collisionResolver->GrindTime() > .97f; };
    bench.RunUntil(touches);
    bench.HoldSteering(-1, held);
    bench.Hands().Steer(0);
    EXPECT_GE(bench.RunUntil(touches, 2), 2) << held;
  }
}

TEST(Driving, TurnsAlongAWallThatItHasHitHeadOn) {
  for (const float degrees : {75, 90, 110}) {
    Reset();
    RaceBench bench;
    DriveIntoWall(bench, degrees, 40, -12);
    EXPECT_LT(bench.Handling().BoostMeter(), .1f) << "it takes a third of the boost at " << degrees;
    float sinks = 0;  // m: such a blow is seen
    bench.RunUntil([&] { return sinks = std::max(sinks, -bench.player->vehicle->TransformBody->LocalPosition().y), false; }, .3f);
    EXPECT_GT(sinks, .05f) << degrees;
    EXPECT_LT(bench.RunUntil([&] { return bench.Handling().velocity().z > 15; }), 2.5f) << degrees;
    EXPECT_LT(bench.player->Health(), 98) << degrees;
  }
}

// Its grip would press it to the wall until it stands.
TEST(Driving, TurnsAlongAWallThatItSlidesIntoWithItsNose) {
  RaceBench bench;
  DriveIntoWall(bench, 85, 1, -4);
  bench.Handling().SetVelocity({6, 0, 40});
  bench.Run(1.6f);
  EXPECT_GT(bench.Handling().velocity().z, 20);
}

TEST(Driving, ACrashIsSoonSeenOnTheDialAlsoOnSlowMachines) {
  for (const float aSecond : {15.f, 60.f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.SetSpeed(50);
    bench.HoldSteering(0, 1, 1 / aSecond);
    EXPECT_GT(bench.Handling().VisualSpeed(), 150) << aSecond;
    bench.SetSpeed(10);
    bench.HoldSteering(0, .6f, 1 / aSecond);
    EXPECT_LT(bench.Handling().VisualSpeed(), 80) << aSecond;
  }
}

// Not the pictures in a second, but the road decides how the car goes.
TEST(Driving, GoesTheSameWayAtAnyFrameRate) {
  std::vector<Vector3> ends;
  for (float rate : {25.f, 60.f, 144.f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.SetSpeed(50);
    bench.HoldSteering(.5f, 1, 1 / rate);
    bench.HoldSteering(-.5f, 1, 1 / rate);
    ends.push_back(bench.Place());
  }
  EXPECT_LT(Distance(ends[0], ends[1]), 3);
  EXPECT_LT(Distance(ends[2], ends[1]), 3);
}

TEST(Driving, BoostIsEarnedByDriftsAndLeapsAndPushes) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  DriftHandling& car = bench.Handling();
  const auto earn = [&](float steering, float height) {
    car.ResetBoostMeter();
    Transform& place = *bench.player->object->Transform();
    place.SetPosition(place.Position() + Vector3Up * height);
    bench.SetSpeed(.65f * car.TopSpeed());
    bench.HoldSteering(steering, 1.5f);
    return car.BoostMeter();
  };
  const float straightOn = earn(0, 0), inADrift = earn(1, 0), inTheAir = earn(0, 20);
  EXPECT_GT(inADrift, 2 * straightOn);
  EXPECT_GT(inTheAir, 2 * straightOn);

  bench.HoldSteering(0, 1);
  float gained[2];
  for (bool boosts : {false, true}) {
    bench.SetSpeed(.7f * car.TopSpeed());
    car.RefillBoost(boosts);
    if (boosts) bench.Hands().OnBoostInput();
    EXPECT_EQ(car.IsBoosting(), boosts);
    bench.Run(1.5f);
    gained[boosts] = car.VelocityMagnitude() / car.TopSpeed() - .7f;
  }
  EXPECT_GT(gained[1], gained[0] + .1f);
  EXPECT_LT(bench.RunUntil([&] { return !car.IsBoosting(); }), car.BoostDuration());
  EXPECT_EQ(car.BoostMeter(), 0);
}

// Most boosts are lit in bends.
TEST_P(EachKind, IsPushedByABoostAtOnceAlsoInABend) {
  for (const float pace : {.45f, .7f, .9f}) {
    float speeds[2];  // m/s
    for (const bool boosts : {false, true}) {
      Reset();
      RaceBench bench;
      bench.AddPlayer(GetParam().car, GetParam().stats);
      bench.Handling().RefillBoost(boosts);
      bench.SetSpeed(pace * bench.Handling().TopSpeed());
      bench.HoldSteering(.5f, 1);
      if (boosts) bench.Hands().OnBoostInput();
      bench.HoldSteering(.5f, .5f);
      speeds[boosts] = bench.Handling().VelocityMagnitude();
    }
    EXPECT_GT(speeds[1], speeds[0] + 3.5f) << "at " << pace;
  }
}

TEST(Driving, ADriftCountsOnTheRoadOnlyAndNotAlongAWall) {
  struct {
    const char* where;
    float height, wall;  // m; to the right
    bool counts;
  } const cases[] = {
      {"on the road", 0, 0, true}, {"in a hop", 1.2f, 0, true}, {"in the air", 25, 0, false}, {"along a wall", 0, 1.4f, false}};
  for (const auto& [where, height, wall, counts] : cases) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, height, 0}, 30);
    std::set<Row<DStatsTracking>> told;
    const Subscription telling =
        GameEngine::StatsTracking().StatChangeNotified.Add([&](Row<DStatsTracking> stat, float) { told.insert(stat); });
    if (wall > 0) bench.AddSheet(Layers::EngineWall, {wall, -1, -50}, {0, 5, 0}, {0, 0, 2000});
    for (int i = 0; i < 60; ++i) {  // it goes straight on, but looks aside
      bench.Handling().SetVelocity({wall > 0 ? 3.f : 0.f, bench.Handling().velocity().y, 40});
      bench.player->object->Transform()->SetEulerAngles({0, 30, 0});
      bench.Run(1 / 60.f);
    }
    const float counted = GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().DriftTime(), 0);
    EXPECT_EQ(counted > .3f, counts) << where << ": " << counted << " s";
    EXPECT_EQ(told.contains(Data_Gameplay::StatsTracking().DriftTime()), counts) << where;
    EXPECT_EQ(told.contains(Data_Gameplay::StatsTracking().AirTime()), height > 2) << where;
  }
}

TEST(Driving, ItTurnsLessInTheAir) {
  float turned[2];  // degrees
  for (const bool isInAir : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, isInAir ? 20.f : 0.f, 0});
    bench.SetSpeed(40);
    bench.HoldSteering(1, 1);
    turned[isInAir] = Angle(bench.player->object->Transform()->Forward(), Vector3Forward);
  }
  EXPECT_LT(turned[1], .7f * turned[0]);
}

TEST(Driving, WhoSteersInALeapLandsFurtherAsideAndNotSideways) {
  RaceBench bench;
  bench.AddPlayer("skylineR34", middling, {0, 12, 0});
  bench.SetSpeed(70);
  bench.Hands().Steer(1);
  bench.RunUntil([&] { return bench.Handling().IsTouchingGround(); });
  EXPECT_LT(std::abs(bench.Slip()), 15);
  EXPECT_GT(bench.Place().x, 4);
}

TEST(Driving, ItGripsAgainAfterALeap) {
  float slides[2];  // degrees, a second after it was turned aside
  for (const bool leaps : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, leaps ? 8.f : 0.f, 0});
    bench.SetSpeed(40);
    bench.RunUntil([&] { return bench.Handling().IsTouchingGround(); });
    bench.Run(1.5f);
    bench.SetSpeed(40);
    bench.player->object->Transform()->SetEulerAngles({0, 25, 0});
    bench.Run(1);
    slides[leaps] = std::abs(bench.Slip());
  }
  EXPECT_NEAR(slides[1], slides[0], 2);
}

TEST(Driving, ACarThatRollsInTheAirIsCalmed) {
  for (const float roll : {5.f, -5.f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    const Transform& car = *bench.player->object->Transform();
    bench.player->object->Transform()->SetPosition({0, 14, 0});
    bench.SetSpeed(40);
    bench.Handling().carRB->SetAngularVelocity({0, 0, roll});
    float leastUpright = 1;  // cosine
    bench.RunUntil([&] {
      leastUpright = std::min(leastUpright, car.Up().y);
      return bench.Handling().IsTouchingGround();
    });
    EXPECT_GT(leastUpright, .95f) << roll;
  }
}

TEST(Driving, UpgradesMakeACarFasterAndQuicker) {
  const auto speedAfter = [](float seconds, float Stats::*better) {
    Reset();
    RaceBench bench;
    Stats stats = weak;
    if (better) stats.*better = 1;
    bench.AddPlayer("civic", stats);
    bench.Run(seconds);
    return bench.Handling().VelocityMagnitude();
  };
  EXPECT_GT(speedAfter(16, &Stats::speed), speedAfter(16, nullptr) * 1.15f);
  EXPECT_GT(speedAfter(5, &Stats::accel), speedAfter(5, nullptr) * 1.2f);
}

// In everything that one does with it, or nobody would save up for the next one.
TEST(Driving, AFirstCarsFirstUpgradesAreFelt) {
  struct Felt {
    float leaps, boosts,
        fills;  // m/s after 2 s from a standstill, and gained in a second of boost; share of the meter after a slide
  };
  const auto feel = [](int level) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("civic");
    DriftHandling& car = bench.Handling();
    car.SetUpgradeParams(CarUpgradeData(Data_Cars::car().civic(), level));
    Felt felt;
    bench.Run(2);
    felt.leaps = car.VelocityMagnitude();
    bench.SetSpeed(50);
    car.ResetBoostMeter();
    bench.HoldSteering(1, 2);
    felt.fills = car.BoostMeter();
    bench.HoldSteering(0, 2);
    bench.SetSpeed(50);
    car.RefillBoost(1);
    car.TriggerBoost();
    bench.Run(1);
    felt.boosts = car.VelocityMagnitude() - 50;
    return felt;
  };
  const Felt bare = feel(0), better = feel(3);
  EXPECT_GT(better.leaps, bare.leaps * 1.03f);
  EXPECT_GT(better.boosts, bare.boosts * 1.08f);
  EXPECT_GT(better.fills, bare.fills * 1.1f);
}

TEST(Driving, UpgradesMakeABoostLast) {
  float lasts[2];
  for (const bool isUpgraded : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("civic", isUpgraded ? strong : weak);
    DriftHandling& car = bench.Handling();
    bench.SetSpeed(30);
    car.RefillBoost(1);
    bench.player->allowBoost = false;  // some lessons forbid it
    bench.Hands().OnBoostInput();
    EXPECT_FALSE(car.IsBoosting());
    bench.player->allowBoost = true;
    bench.Hands().OnBoostInput();
    EXPECT_TRUE(car.IsBoosting());
    lasts[isUpgraded] = bench.RunUntil([&] { return !car.IsBoosting(); });
  }
  EXPECT_GT(lasts[1], lasts[0] * 1.2f);
}

TEST(Driving, StreetCarsFillTheirBoostByThemselves) {
  float filled[2];
  for (const bool isStreet : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(isStreet ? "civic" : "gtx");
    bench.SetSpeed(30);
    bench.Handling().ResetBoostMeter();
    bench.Run(10);
    filled[isStreet] = bench.Handling().BoostMeter();
  }
  EXPECT_GT(filled[1], filled[0] + .05f);
}

TEST(Driving, FrontWheelsPointWhereTheCarSlides) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  bench.HoldSteering(1, 1.5f);
  const Vector3 way = Normalized(bench.Handling().velocity());
  EXPECT_LT(Dot(bench.player->object->Transform()->Forward(), way), .96f);
  for (const size_t wheel : {0u, 1u}) EXPECT_GT(Dot(bench.player->vehicle->WheelTransforms[wheel]->Forward(), way), .98f);
}

// The longer the wheel is held over, the further the tail comes round; at once after a tap on the brake or a swing from the other side.
TEST(Driving, ASlideIsAsDeepAsItsDriverWants) {
  struct Way {
    const char* how;
    float held, least, most;  // s; degrees
  };
  for (const Way& way : {Way{"a moment", .35f, 8, 20}, {"long", 1.2f, 32, 45}, {"braked", .5f, 24, 45},
           {"out of a boost", .5f, 23, 45}, {"swung", .8f, 25, 45}}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("gtx");
    bench.SetSpeed(50);
    if (way.how == std::string("swung")) bench.HoldSteering(-1, .5f);
    if (way.how == std::string("braked")) bench.Hands().OnBrakeInput();
    if (way.how == std::string("out of a boost")) {
      bench.Handling().RefillBoost(1);
      bench.Handling().TriggerBoost();
      bench.Hands().OnBrakeInput();
    }
    const float before = bench.Handling().VelocityMagnitude();
    bench.HoldSteering(1, way.held);
    EXPECT_GT(-bench.Slip(), way.least) << way.how;
    EXPECT_LT(-bench.Slip(), way.most) << way.how;
    EXPECT_GT(bench.Handling().VelocityMagnitude(), .8f * before) << way.how;

    bench.Hands().Steer(0);
    EXPECT_LT(bench.RunUntil([&] { return -bench.Slip() < 4; }), 1.4f) << way.how;
    for (int i = 0; i < 30; ++i) {
      EXPECT_GT(-bench.Slip(), -3) << way.how << " swings to the other side";
      bench.Run(1 / 60.f);
    }
  }
}

// A road that is straight for 60 m, and then turns to the right. radius: m
static void BendRoad(RaceBench& bench, float radius) {
  constexpr float straight = 60;
  bench.AddRoad(600);
  for (const Ref<AISteeringNode>& node : SceneObject::AllInScenes<AISteeringNode>()) {
    const float turned = std::max(PlaceOf(*node).z - straight, 0.f) / radius, z = std::min(PlaceOf(*node).z, straight);
    node->object->Transform()->SetPosition({radius * (1 - std::cos(turned)), 0, z + radius * std::sin(turned)});
    node->object->Transform()->SetEulerAngles({0, turned * Rad2Deg, 0});
  }
}

// A bend is one slide, not a series of stabs, and whoever just holds the key over keeps clear of the walls.
TEST(Driving, AHeldSlideGoesRoundTheBend) {
  for (const float radius : {80.f, 130.f})
    for (const float speed : {50.f, 75.f}) {
      Reset();
      RaceBench bench;
      BendRoad(bench, radius);
      bench.AddPlayer("gtx");
      bench.SetSpeed(speed);
      bench.RunUntil([&] { return bench.Place().z > 50; });
      bench.HoldSteering(1, .8f);
      const auto astray = [&] { return Angle(bench.Handling().VelocityNormal(), bench.player->GetPlanarTrackForward()); };
      for (int i = 0; i < 5; ++i) {
        bench.HoldSteering(1, .1f);
        EXPECT_GT(-bench.Slip(), 20) << radius << " m at " << speed;
        EXPECT_LT(astray(), 28) << radius << " m at " << speed;
      }
      constexpr float room = 7;  // m beside the road's middle
      for (int i = 0; i < 13; ++i) {
        bench.HoldSteering(1, .1f);
        EXPECT_LT(std::abs(Distance(bench.Place(), Vector3(radius, 0, 60)) - radius), room) << radius << " m at " << speed;
      }
    }
}

// But not round a hairpin: into that a car is thrown, with a tap on the brake.
TEST_P(EachKind, RunsWideInAHairpinUnlessItIsThrownIntoIt) {
  constexpr float radius = 37, speed = 75, room = 8;  // m; m/s; m from the road's middle to its edge
  const auto wide = [&](bool brakes) {                // m, once it has turned by 70 degrees
    Reset();
    RaceBench bench;
    BendRoad(bench, radius);
    bench.AddPlayer(GetParam().car, GetParam().stats);
    bench.SetSpeed(speed);
    bench.RunUntil([&] { return bench.Place().z > 45; });
    if (brakes) bench.Handling().ApplyManualBrakes();
    bench.HoldSteering(1, .5f);
    bench.RunUntil([&] { return bench.Handling().VelocityNormal().x > .94f; }, 3);
    return Distance(bench.Place(), Vector3(radius, 0, 60)) - radius;
  };
  EXPECT_GT(wide(false), room);
  EXPECT_LT(wide(true), room);
}

TEST(Driving, ASlideThrownIntoATightBendFillsTheBoostMore) {
  const auto filled = [](float radius, bool brakes) {
    Reset();
    RaceBench bench;
    BendRoad(bench, radius);
    bench.AddPlayer("gtx");
    bench.SetSpeed(60);
    bench.Handling().ResetBoostMeter();
    bench.RunUntil([&] { return bench.Place().z > 50; });
    if (brakes) bench.Handling().ThrowIntoBend();
    bench.HoldSteering(1, 1);
    return bench.Handling().BoostMeter();
  };
  EXPECT_GT(filled(40, true), 2 * filled(40, false));
  EXPECT_LT(filled(150, true), filled(40, true) * .8f);
}

// Whoever comes too fast into a bend is saved by holding on, and pays for it.
TEST(Driving, AHeldSlideIsSavedAtTheOuterEdge) {
  constexpr float radius = 65, speed = 95, room = 7;  // m; m/s; m beside the road's middle
  RaceBench bench;
  BendRoad(bench, radius);
  bench.AddPlayer("gtx");
  bench.SetSpeed(speed);
  bench.RunUntil([&] { return bench.Place().z > 45; });
  bench.HoldSteering(1, .5f);
  bench.RunUntil([&] { return bench.Handling().VelocityNormal().x > .94f; }, 3);
  EXPECT_LT(Distance(bench.Place(), Vector3(radius, 0, 60)) - radius, room);
  EXPECT_LT(bench.Handling().VelocityMagnitude(), speed - 10);
}

TEST(Driving, WhoeverSteersOutOfABendLeavesTheRoad) {
  constexpr float radius = 150;  // m
  RaceBench bench;
  bench.isSteeredByTouch = true;
  BendRoad(bench, radius);
  bench.AddPlayer("gtx");
  bench.SetSpeed(90);
  bench.RunUntil([&] { return bench.Place().z > 60; });
  Input::KeyDown(Key::Left);
  bench.Run(1);
  Input::ReleaseAll();
  EXPECT_GT(Distance(bench.Place(), Vector3(radius, 0, 60)) - radius, 25);  // m from the road's middle
}

// Late, but steered: the road holds the car, for speed. Whoever lets go leaves it.
TEST_P(EachKind, IsKeptOnTheRoadWhenSteeredOffItsEdge) {
  constexpr float speed = 85, edge = 8;  // m/s; m from the road's middle
  for (const bool steers : {false, true}) {
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddRoad(900);
    bench.AddPlayer(GetParam().car, GetParam().stats);
    bench.Run(1.2f);  // whoever has just let go after a tap goes on along the road
    bench.player->RespawnAt({0, 0, 0}, AngleAxis(14, Vector3Up), false);
    for (int i = 0; i < 2; ++i) bench.SetSpeed(speed);
    bench.RunUntil([&] { return bench.Place().x > 3; });
    const float before = bench.Handling().VelocityMagnitude();
    if (steers) Input::KeyDown(Key::Left);
    float widest = 0, slowest = before;
    for (int i = 0; i < 36; ++i) {
      bench.Run(1 / 60.f);
      widest = std::max(widest, bench.Place().x);
      slowest = std::min(slowest, bench.Handling().VelocityMagnitude());
    }
    Input::ReleaseAll();
    if (steers) {
      EXPECT_LT(widest, edge);
      EXPECT_LT(slowest, before - 1.5f);
    } else EXPECT_GT(widest, edge);
  }
}

TEST(Driving, ATapAgainstASlideLeavesItsAngle) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  bench.SetSpeed(60);
  bench.HoldSteering(1, 1.2f);
  const float before = -bench.Slip();
  bench.Hands().Steer(-.5f);
  bench.Run(.1f);
  bench.Hands().Steer(1);
  bench.Run(.1f);
  EXPECT_GT(-bench.Slip(), before - 8);
  bench.Hands().Steer(-.5f);
  bench.Run(.4f);
  EXPECT_LT(-bench.Slip(), 10) << "held, it brings the tail in";
}

// One bend, one slide: it lives on after the wheel is let go, or shaped by taps against it, and is over where the road is straight.
TEST(Driving, ASlideLivesAsLongAsItsBend) {
  for (const bool bends : {false, true}) {
    Reset();
    RaceBench bench;
    if (bends) BendRoad(bench, 150);
    else bench.AddRoad(600);
    bench.AddPlayer("gtx");
    bench.SetSpeed(65);
    bench.RunUntil([&] { return bench.Place().z > 50; });
    bench.HoldSteering(1, 1);
    const float before = WayOf(bench.Handling());
    for (int beat = 0; beat < 3; ++beat) {
      bench.Hands().Steer(0);
      bench.Run(.35f);
      if (bends) bench.HoldSteering(-.5f, .1f);
      if (bends) {
        EXPECT_GT(-bench.Slip(), 12) << beat;
      }
    }
    if (bends) EXPECT_GT(WayOf(bench.Handling()), before + 20);
    else EXPECT_LT(bench.RunUntil([&] { return -bench.Slip() < 4; }), .3f);
  }
}

// Presses to the left and to the right undo each other, however long: so one can weave through traffic.
TEST_P(EachKind, WeavesStraightOn) {
  for (const float held : {.2f, .3f, .36f, .5f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(GetParam().car, GetParam().stats);
    bench.SetSpeed(.9f * bench.Handling().TopSpeed());
    bench.HoldSteering(1, held / 2);
    float first = 0, last = 0;  // where it goes, as a mean of a press to each side
    for (int beat = 0; beat < 10; ++beat)
      for (float time = 0; time < held; time += 1 / 60.f) {
        bench.Hands().Steer((beat % 2 ? 1.f : -1.f) * std::min(.3f + 2 * time, 1.f));
        bench.Run(1 / 60.f);
        if (beat < 2) first += WayOf(bench.Handling()) / (2 * held * 60);
        if (beat >= 8) last += WayOf(bench.Handling()) / (2 * held * 60);
      }
    EXPECT_NEAR(last, first, 12) << held << " s";
  }
}

// Taps hold the angle of a slide.
static void SlideAt(RaceBench& bench, float degrees, float seconds) {
  for (float time = 0; time < seconds; time += 1 / 60.f) {
    bench.Hands().Steer(-bench.Slip() < degrees ? 1 : 0);
    bench.Run(1 / 60.f);
  }
  bench.Hands().Steer(0);
}

TEST(Driving, ALongSlideAtAGoodAnglePushesTheCarOnAsItEnds) {
  const auto gained = [](float degrees, float seconds) {  // m/s
    Reset();
    RaceBench bench;
    bench.AddPlayer("gtx");
    bench.SetSpeed(60);
    SlideAt(bench, degrees, seconds);
    bench.RunUntil([&] { return -bench.Slip() < 11; });
    bench.SetSpeed(20);
    bench.Run(1.5f);
    return bench.Handling().VelocityMagnitude();
  };
  const float good = gained(27, 2);
  EXPECT_GT(good, gained(27, 1.3f) + 5) << "the longer, the more";
  EXPECT_GT(gained(27, 1.3f), gained(27, .6f) + 3) << "too short";
  const float tooDeep = gained(90, 2);
  EXPECT_GT(good, tooDeep + 2) << "too deep";
  EXPECT_GT(tooDeep, gained(27, .6f) + 2) << "but whoever just holds the key over gets something, too";
}

// In a slide that is held all through a bend, a boost wins most of what it wins on a straight.
TEST_P(EachKind, BoostsThroughABend) {
  const auto gained = [](bool bends, bool boosts) {  // m/s
    Reset();
    RaceBench bench;
    BendRoad(bench, 130);
    bench.AddPlayer(GetParam().car, GetParam().stats);
    bench.SetSpeed(60);
    bench.RunUntil([&] { return bench.Place().z > 50; });
    if (bends) bench.HoldSteering(1, .8f);
    const float before = bench.Handling().VelocityMagnitude();
    bench.Handling().RefillBoost(boosts ? 1 : 0);
    bench.Handling().TriggerBoost();
    bench.Run(1.5f);
    return bench.Handling().VelocityMagnitude() - before;
  };
  EXPECT_GT(gained(true, true) - gained(true, false), .65f * (gained(false, true) - gained(false, false)));
}

// That is where to light it.
TEST(Driving, ABoostGainsMostOutOfASlowBend) {
  const auto gained = [](float from) {  // m within 5 s
    float way[2];
    for (const bool boosts : {false, true}) {
      Reset();
      RaceBench bench;
      bench.AddPlayer("gtx");
      bench.SetSpeed(from);
      if (boosts) {
        bench.Handling().RefillBoost(.6f);
        bench.Handling().TriggerBoost();
      }
      const float start = bench.Place().z;
      bench.Run(5);
      way[boosts] = bench.Place().z - start;
    }
    return way[1] - way[0];
  };
  const float onAStraight = gained(85);
  EXPECT_GT(onAStraight, 40) << "past whoever was that far ahead";
  EXPECT_GT(gained(45), 1.4f * onAStraight);
}

// That is what makes the moment of a boost worth choosing.
TEST(Driving, ABoostKicksHarderOutOfAGoodSlide) {
  const auto gained = [](float slides, float later) {  // m within 3 s; s
    float way[2];
    for (const bool boosts : {false, true}) {
      Reset();
      RaceBench bench;
      bench.AddPlayer("gtx");
      bench.SetSpeed(60);
      SlideAt(bench, 27, slides);
      bench.Hands().Steer(0);
      bench.RunUntil([&] { return std::abs(bench.Slip()) < 5; });
      bench.Run(later);
      bench.SetSpeed(75);
      bench.Handling().RefillBoost(boosts ? .6f : 0);
      bench.Handling().TriggerBoost();
      const Vector3 start = bench.Place();
      bench.Run(3);
      way[boosts] = Distance(bench.Place(), start);
    }
    return way[1] - way[0];
  };
  const float best = gained(2, .2f);
  EXPECT_GT(best, gained(2, 2) + 20) << "later";
  EXPECT_GT(best, gained(.5f, .2f) + 20) << "a short slide is nothing to boast of";
}

// It comes down as fast as it flew off: faster than a boost gets it on the road.
TEST(Driving, ABoostLitInALeapKicksAsTheWheelsTouch) {
  const auto gained = [](float askew, float lit) {  // m/s, soon after the touch; degrees; s after the leap began
    Reset();
    RaceBench bench;
    bench.AddRoad(900);
    bench.AddPlayer("gtx", middling, {0, 12, 0}, askew);
    DriftHandling& car = bench.Handling();
    bench.SetSpeed(120);
    car.RefillBoost(1);
    bench.Run(lit);
    car.TriggerBoost();
    bench.Run(.1f);
    EXPECT_TRUE(car.IsBoosting() && !car.IsBoostShown());
    bench.RunUntil([&] { return car.IsTouchingGround(); });
    const float before = car.VelocityMagnitude();
    bench.Run(.8f);
    EXPECT_TRUE(car.IsBoostShown());
    return car.VelocityMagnitude() - before;
  };
  const float early = gained(0, .6f), justBefore = gained(0, 1.3f);
  EXPECT_GT(early, 5);
  EXPECT_GT(justBefore, early + 8);
  EXPECT_LT(gained(15, 1.3f), early + 4) << "a crooked landing is no good moment";
}

TEST(Driving, AWakeDrawsItAlongAndFillsItsBoost) {
  float filled = 0, moment = 0;                          // share of the meter; how good a boost would be after half a second
  const auto gathers = [&](Vector3 other, float goes) {  // m/s within 3 s; m to its right and before it; times as fast as it does
    Reset();
    RaceBench bench;
    bench.AddPlayer("gtx");
    const Ref<DriftCar> rival = bench.AddRival("civic", {50, 0, 0});
    rival->Handling()->SetEnabled(false);
    bench.SetSpeed(70);
    bench.Handling().ResetBoostMeter();
    const float before = bench.Handling().VelocityMagnitude();
    for (int frame = 0; frame < 180; ++frame) {
      rival->object->Transform()->SetPosition(bench.Place() + other);
      rival->Handling()->SetVelocity(bench.Handling().velocity() * goes);
      bench.Run(1 / 60.f);
      if (frame == 30) moment = bench.Handling().BoostMoment();
    }
    filled = bench.Handling().BoostMeter();
    return bench.Handling().VelocityMagnitude() - before;
  };
  const float alone = gathers({0, 0, -20}, 1);
  const float filledAlone = filled;
  EXPECT_GT(gathers({0, 0, 20}, 1), alone + 5);
  EXPECT_GT(filled, filledAlone + .2f);
  EXPECT_GT(moment, .7f) << "straights are short: one swings out again soon";
  EXPECT_NEAR(gathers({0, 0, 20}, .75f), alone, 1) << "who closes in fast enough would only run into him";
  EXPECT_NEAR(gathers({4, 0, 20}, 1), alone, 1) << "beside it";
  EXPECT_NEAR(gathers({0, 0, 20}, -1), alone, 1) << "somebody whom it meets";
}

// Whoever waits for it gets past.
TEST(Driving, ABoostOutOfAWakeSlingsItPast) {
  const auto boosts = [](float aside) {  // m/s gained, and share of the meter left after a second, 15 m behind somebody
    Reset();
    RaceBench bench;
    bench.AddPlayer("gtx");
    const Ref<DriftCar> rival = bench.AddRival("civic", {50, 0, 0});
    rival->Handling()->SetEnabled(false);
    for (int frame = 0; frame < 120; ++frame) {
      if (frame < 60) bench.SetSpeed(80);
      if (frame == 60) {
        bench.Handling().RefillBoost(.6f);
        bench.Handling().TriggerBoost();
      }
      rival->object->Transform()->SetPosition({aside, bench.Place().y, bench.Place().z + 15});
      rival->Handling()->SetVelocity({0, 0, 80});
      bench.Run(1 / 60.f);
    }
    return std::pair(bench.Handling().VelocityMagnitude() - 80, bench.Handling().BoostTimer());
  };
  const auto [slung, left] = boosts(0);
  const auto [alone, leftAlone] = boosts(30);
  EXPECT_GT(slung, 1.9f * alone);
  EXPECT_GT(left, leftAlone + .5f) << "it burns as it comes out";
}

TEST(Driving, ABoostsSpeedFades) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  DriftHandling& car = bench.Handling();
  bench.SetSpeed(.95f * car.TopSpeed());
  car.RefillBoost(1);
  car.TriggerBoost();
  bench.RunUntil([&] { return !car.IsBoosting(); });
  const float beyond = car.VelocityMagnitude() - car.TopSpeed();
  EXPECT_GT(beyond, 15);
  bench.Run(5);
  EXPECT_LT(car.VelocityMagnitude() - car.TopSpeed(), .6f * beyond);
}

TEST(Driving, PaintedIceHoldsLess) {
  float slip[2];
  for (bool icy : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    if (icy) bench.PaintGround(.8f);
    bench.SetSpeed(50);
    bench.HoldSteering(1, 1.5f);
    slip[icy] = std::abs(bench.Slip());
  }
  EXPECT_GT(slip[1], slip[0] + 3);
}

TEST(Driving, OilIsFeltByWhoSteersAndNotAsABump) {
  float slip[2];
  for (const bool isOily : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    if (isOily)
      for (int i = 0; i < 400; ++i)
        Resources::Load<SceneObject>("Track/Oil")
            ->Copy()
            ->Transform()
            ->SetPosition({1.5f * float(i % 10) - 2, .02f, 60 + 2.5f * float(i / 10)});
    bench.SetSpeed(50);
    const float height = bench.Place().y;
    while (bench.Place().z < 80) {
      bench.Run(1 / 60.f);
      ASSERT_NEAR(bench.Place().y, height, .09f);
    }
    EXPECT_NEAR(bench.Handling().VelocityMagnitude(), 62, 2);
    bench.HoldSteering(1, .8f);
    slip[isOily] = std::abs(bench.Slip());
  }
  EXPECT_GT(slip[1], slip[0] + 2);
}

TEST(Driving, BrakesTakeTwoFifthsOfTheSpeed) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  bench.Hands().OnBrakeInput();
  const auto nod = [&] { return Angle(bench.player->vehicle->TransformBody->LocalRotation(), {1, 0, 0, 0}); };  // degrees
  float most = 0;
  bench.RunUntil([&] {
    most = std::max(most, nod());
    return !bench.Handling().IsBraking();
  });
  EXPECT_NEAR(bench.Handling().VelocityMagnitude(), 29, 3);
  bench.Run(3);
  EXPECT_GT(most, 1) << "the nose dips";
  EXPECT_LT(nod(), .2f) << "and comes up again";
}

TEST(Driving, TheBrakeLastsAsLongAsItsKeyIsHeld) {
  const auto lost = [](float seconds, bool turns) {  // m/s
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddPlayer("skylineR34");
    for (int i = 0; i < 10; ++i) bench.SetSpeed(75);
    if (turns) Input::KeyDown(Key::Right);
    bench.Run(.4f);
    const float before = bench.Handling().VelocityMagnitude();
    Input::KeyDown(Key::Down);
    bench.Run(seconds);
    Input::KeyUp(Key::Down);
    bench.Run(.3f);
    const float after = bench.Handling().VelocityMagnitude();
    Input::ReleaseAll();
    return before - after;
  };
  EXPECT_LT(lost(.1f, false), 2) << "a tap before a bend";
  EXPECT_GT(lost(2.5f, false), 45);
  EXPECT_LT(lost(.15f, true), 1) << "into a bend it throws the car, and doesn't slow it down";
}

// Out of a hairpin one finger goes from the one key to the other, and the brake still fades.
TEST(Driving, ABoostIsLitAsSoonAsTheBrakeIsLetGo) {
  for (const bool isLetGo : {true, false}) {
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddPlayer("fordGT");
    bench.SetSpeed(50);
    bench.Handling().RefillBoost(.5f);
    Input::KeyDown(Key::Down);
    bench.Run(.6f);
    if (isLetGo) Input::KeyUp(Key::Down);
    bench.Run(.05f);
    EXPECT_TRUE(bench.Handling().IsBraking());
    Input::KeyDown(Key::Up);
    bench.Run(.05f);
    EXPECT_EQ(bench.Handling().IsBoosting(), isLetGo);
    Input::ReleaseAll();
  }
}

// It lasts for more than a second, and would else take half of the speed.
TEST(Driving, ASwipeForTheBrakeOnlyThrowsACarIntoABend) {
  RaceBench bench;
  bench.isSteeredByTouch = true;
  bench.AddPlayer("gtx");
  for (int i = 0; i < 10; ++i) bench.SetSpeed(75);
  Input::KeyDown(Key::Right);
  bench.Run(.2f);
  bench.player->CInput()->OnBrakeInput();
  bench.Run(1.2f);
  Input::ReleaseAll();
  EXPECT_GT(-bench.Slip(), 25);
  EXPECT_GT(bench.Handling().VelocityMagnitude(), 66);
}

// The two controls take turns: each first ends what the other does.
TEST(Driving, BoostAndBrakeEndEachOther) {
  RaceBench bench;
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  DriftHandling& handling = bench.Handling();
  bench.SetSpeed(50);
  handling.RefillBoost(.1f);
  bench.Hands().OnBoostInput();
  EXPECT_FALSE(handling.IsBoosting()) << "too little";

  handling.RefillBoost(.5f);
  bench.Hands().OnBoostInput();
  EXPECT_TRUE(handling.IsBoosting());
  EXPECT_NEAR(handling.BoostTimer(), handling.BoostDuration() / 2, .01f);
  const float left = handling.BoostMeter();
  handling.AddToBoostMeter(1000, 1);
  EXPECT_EQ(handling.BoostMeter(), left) << "nothing is earned while boosting";
  bench.Run(handling.BoostDuration() / 8);
  bench.Hands().OnBrakeInput();
  EXPECT_FALSE(handling.IsBoosting() || handling.IsBraking());
  EXPECT_NEAR(handling.BoostMeter(), .375f, .03f) << "three quarters of it come back";

  bench.Hands().OnBrakeInput();
  EXPECT_TRUE(handling.IsBraking());
  bench.Hands().OnBoostInput();
  EXPECT_FALSE(handling.IsBoosting() || handling.IsBraking());
  car->allowBrake = false;
  bench.Hands().OnBrakeInput();
  EXPECT_FALSE(handling.IsBraking());
  handling.RefillBoost(1);
  bench.Hands().OnBoostInput();
  car->SetAllowBoost(false);
  EXPECT_FALSE(handling.IsBoosting());
}
