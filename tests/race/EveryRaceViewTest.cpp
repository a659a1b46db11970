// Checks the camera in every race of the sheets frame by frame, since jerks aren't visible in single pictures. A practised player
// drives. Takes a second per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceView*'
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;

namespace {
// The race camera's position relative to the player's car, its direction and its field of view.
struct CameraPose {
  Vector3 offset;
  Vector3 forward;
  Vector3 right;
  float fieldOfView;

  static CameraPose Now(const WholeRace& whole) {
    const Camera& camera = *whole.race->Camera()->Camera();
    const Transform& transform = *camera.object->Transform();
    return {transform.Position() - PositionOf(whole.Player()), transform.Forward(), transform.Right(), camera.fieldOfView};
  }
};
struct LargestChange {  // largest change of a value within a frame
  const char* quantity;
  float limit;
  float value = 0;
  std::string position = "";
};
}  // namespace

struct DISABLED_EveryRaceView : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceView, MovesWithoutAJerk) {
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (GetParam() >= int(races.size())) return;
  SetScreenFormat(GetParam() % 2);
  SheetRace whole(*races[size_t(GetParam())]);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());

  constexpr float step = 1 / 60.f, settlingTime = .2f;  // s
  LargestChange largest[] = {
      {"turn in degrees", 6}, {"roll in degrees", 5}, {"field of view in degrees", 4}, {"movement in metres", 3}};
  float untilSettled = 1;
  const Subscription respawnSubscription = whole.Player().DidRespawn.Add([&](Vector3) { untilSettled = settlingTime; });
  CameraPose last = CameraPose::Now(whole);
  float lastTurn = 0;      // degrees
  float inAnotherCar = 0;  // s
  DriveToTheEnd(whole, practised, 120, [&] {
    if (IsViewInAnotherCar()) inAnotherCar += step;  // wrecks may fly close to the camera, but not through it
    const CameraPose pose = CameraPose::Now(whole);
    const float turn = std::acos(Clamp(Dot(pose.forward, last.forward), -1, 1)) * Rad2Deg;
    const float changes[] = {std::abs(turn - lastTurn), std::abs(std::asin(pose.right.y) - std::asin(last.right.y)) * Rad2Deg,
        std::abs(pose.fieldOfView - last.fieldOfView), Magnitude(pose.offset - last.offset)};
    last = pose;
    lastTurn = turn;
    if (whole.race->CurrentScriptedSequence() || whole.race->EngineState() != ENGINESTATE::running) untilSettled = settlingTime;
    untilSettled -= step;
    if (untilSettled > 0) return;  // sequences may cut
    for (size_t i = 0; i < std::size(largest); ++i)
      if (changes[i] > largest[i].value) {
        largest[i].value = changes[i];
        largest[i].position = PieceUnder(whole.Player()) + " after " + std::to_string(whole.race->TimeElapsed()) + " s";
      }
  });
  EXPECT_LT(inAnotherCar, .3f) << whole.row.id;
  for (const LargestChange& change : largest)
    EXPECT_LT(change.value, change.limit) << change.quantity << ", " << whole.row.id << " on " << change.position;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceView, SheetRace::Numbers());
