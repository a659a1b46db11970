// Reports how a practised player fares on the great ramps of every race that has one: a line for each ramp, with the height of the
// jump, whether it was shown in slow motion, and the landing. Takes some seconds per race, so it runs only on request, see
// tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceLeaps*'
#include "core/NonGameplayRandom.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/RacePreparation.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// A jump, from the beginning of the ramp's track piece until some seconds after its end.
struct Leap {
  std::string piece;
  float speed = 0, aside = 0;             // at the end of the ramp: m/s; m from the road's centre
  float highest = 0, slowest = Infinity;  // after the ramp: m above the ground; m/s
  float left = 0;                         // s of the race at which the car left the track piece
  int frames = 0, faulty = 0;             // faulty: frames in which the car is hidden
  bool isShown = false, isWrecked = false, isPutBack = false;
};
bool IsLeap(const std::string& piece) { return piece.find("_leap_") != piece.npos; }
}  // namespace

struct DISABLED_EveryRaceLeaps : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceLeaps, PrintAReport) {
  if (GetParam() >= int(SheetRace::All().size())) return;
  // A great ramp ends at "lip" m of its track piece. The car is watched for "after" s more.
  constexpr float lip = 172, after = 3;
  const Row<DRace> rules = SheetRace::All()[size_t(GetParam())];
  const auto level = Resources::Load<LevelController>(RacePreparation::LevelPath(rules));
  if (std::ranges::none_of(level->trackManager->fixedTrackPieceIDSequence, &IsLeap)) return;
  NonGameplayRandom() = RandomGenerator(GetParam());  // varies the camera position
  SheetRace whole(*rules);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  std::optional<Leap> leap;
  const auto end = [&] {
    std::cout << "leap\t" << whole.row.id << '\t' << whole.row.level << '\t' << leap->piece << '\t'
              << (leap->isShown ? "shown" : "unseen") << '\t' << leap->highest << " m\t" << leap->speed << " m/s\t" << leap->aside
              << " m aside\tslowest " << leap->slowest << " m/s\thidden " << leap->faulty << " of " << leap->frames
              << (leap->isWrecked ? "\twrecked" : "") << (leap->isPutBack ? "\tput back" : "") << std::endl;
    leap.reset();
  };
  const Subscription ofReturns = whole.Player().DidRespawn.Add([&](Vector3) {
    if (leap) leap->isPutBack = true;
  });
  DriveToTheEnd(whole, practised, 150, [&] {
    const DriftCar& car = whole.Player();
    const float now = whole.race->TimeElapsed();
    const Ref<TrackPiece> piece = whole.race->Level()->trackManager->GetTrackPieceUnderObject(car.object);
    if (!piece) return;
    const bool isOnRamp = IsLeap(piece->object->name);
    if (isOnRamp && !leap) leap = Leap{.piece = piece->object->name};
    if (!leap) return;
    const Vector3 at = piece->object->Transform()->InverseTransformPoint(PositionOf(car));
    const float speed = car.Handling()->VelocityMagnitude();
    if (isOnRamp && at.z < lip) {
      leap->speed = speed;
      leap->aside = at.x;
    } else {
      float ground = 0;
      if (whole.race->Level()->TryGetGroundHeightAt(PositionOf(car), ground, {.heightOffset = 1}))
        leap->highest = std::max(leap->highest, PositionOf(car).y - ground);
      leap->slowest = std::min(leap->slowest, speed);
    }
    if (isOnRamp) leap->left = now;
    ++leap->frames;
    if (CarVisibility::Check(car) != CarVisibility::None) ++leap->faulty;
    leap->isWrecked |= car.IsDead();
    const auto shot = whole.race->CurrentScriptedSequence();
    leap->isShown |= shot && shot->object->name == "Leap";
    if (now > leap->left + after) end();
  });
  if (leap) end();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceLeaps, SheetRace::Numbers());
