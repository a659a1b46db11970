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
  float speed = 0;            // m/s at the end of the ramp
  float lateralOffset = 0;    // m from the road's centre at the end of the ramp
  float maxHeight = 0;        // m above the ground after the ramp
  float minSpeed = Infinity;  // m/s after the ramp
  float endTime = 0;          // s of the race at which the car left the track piece
  int frames = 0;
  int hiddenFrames = 0;  // frames in which the car is hidden
  bool isShown = false;
  bool isWrecked = false;
  bool didRespawn = false;
};
bool IsLeap(const std::string& piece) { return piece.find("_leap_") != piece.npos; }
}  // namespace

struct DISABLED_EveryRaceLeaps : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceLeaps, PrintAReport) {
  if (GetParam() >= int(SheetRace::All().size())) return;
  constexpr float rampEnd = 172;  // m from the start of its track piece
  constexpr float timeAfter = 3;  // s for which the car is watched after the ramp
  const Row<DRace> rules = SheetRace::All()[size_t(GetParam())];
  const auto level = Resources::Load<LevelController>(RacePreparation::LevelPath(rules));
  if (std::ranges::none_of(level->trackManager->fixedTrackPieceIDSequence, &IsLeap)) return;
  NonGameplayRandom() = RandomGenerator(GetParam());  // varies the camera position
  SheetRace whole(*rules);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  std::optional<Leap> leap;
  const auto printLeap = [&] {
    std::cout << "leap\t" << whole.row.id << '\t' << whole.row.level << '\t' << leap->piece;
    std::cout << '\t' << (leap->isShown ? "shown" : "unseen") << '\t' << leap->maxHeight << " m";
    std::cout << '\t' << leap->speed << " m/s\t" << leap->lateralOffset << " m aside\tslowest " << leap->minSpeed << " m/s";
    std::cout << "\thidden " << leap->hiddenFrames << " of " << leap->frames;
    std::cout << (leap->isWrecked ? "\twrecked" : "") << (leap->didRespawn ? "\tput back" : "") << std::endl;
    leap.reset();
  };
  const Subscription respawnSubscription = whole.Player().DidRespawn.Add([&](Vector3) {
    if (leap) leap->didRespawn = true;
  });
  DriveToTheEnd(whole, practised, 150, [&] {
    const DriftCar& car = whole.Player();
    const float time = whole.race->TimeElapsed();
    const Ref<TrackPiece> piece = whole.race->Level()->trackManager->GetTrackPieceUnderObject(car.object);
    if (!piece) return;
    const bool isOnRamp = IsLeap(piece->object->name);
    if (isOnRamp && !leap) leap = Leap{.piece = piece->object->name};
    if (!leap) return;
    const Vector3 position = piece->object->Transform()->InverseTransformPoint(PositionOf(car));
    const float speed = car.Handling()->VelocityMagnitude();
    const bool isBeforeJump = isOnRamp && position.z < rampEnd;
    if (isBeforeJump) {
      leap->speed = speed;
      leap->lateralOffset = position.x;
    } else {
      float ground = 0;
      if (whole.race->Level()->TryGetGroundHeightAt(PositionOf(car), ground, {.heightOffset = 1}))
        leap->maxHeight = std::max(leap->maxHeight, PositionOf(car).y - ground);
      leap->minSpeed = std::min(leap->minSpeed, speed);
    }
    if (isOnRamp) leap->endTime = time;
    ++leap->frames;
    if (CarVisibility::Check(car) != CarVisibility::None) ++leap->hiddenFrames;
    leap->isWrecked |= car.IsDead();
    const auto shot = whole.race->CurrentScriptedSequence();
    leap->isShown |= shot && shot->object->name == "Leap";
    if (time > leap->endTime + timeAfter) printLeap();
  });
  if (leap) printLeap();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceLeaps, SheetRace::Numbers());
