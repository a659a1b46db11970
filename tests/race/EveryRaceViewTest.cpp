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
  Vector3 place, forward, right;
  float fieldOfView;

  static CameraPose Now(const WholeRace& whole) {
    const Camera& camera = *whole.race->Camera()->Camera();
    const Transform& at = *camera.object->Transform();
    return {at.Position() - PositionOf(whole.Player()), at.Forward(), at.Right(), camera.fieldOfView};
  }
};
struct LargestChange {  // largest change of a value within a frame
  const char* what;
  float allowed, value = 0;
  std::string where = "";
};
}  // namespace

struct DISABLED_EveryRaceView : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceView, MovesWithoutAJerk) {
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (GetParam() >= int(all.size())) return;
  SetScreenFormat(GetParam() % 2);
  SheetRace whole(*all[size_t(GetParam())]);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());

  constexpr float step = 1 / 60.f, settling = .2f;  // s
  LargestChange changed[] = {{"turn in degrees", 6}, {"roll in degrees", 5}, {"field of view in degrees", 4}, {"way in metres", 3}};
  float untilSettled = 1;
  const Subscription ofRespawns = whole.Player().DidRespawn.Add([&](Vector3) { untilSettled = settling; });
  CameraPose before = CameraPose::Now(whole);
  float turnBefore = 0, inAnother = 0;  // the second in s
  DriveToTheEnd(whole, practised, 120, [&] {
    if (IsViewInAnotherCar()) inAnother += step;  // wrecks may fly close to the camera, but not through it
    const CameraPose now = CameraPose::Now(whole);
    const float turn = std::acos(Clamp(Dot(now.forward, before.forward), -1, 1)) * Rad2Deg;
    const float steps[] = {std::abs(turn - turnBefore), std::abs(std::asin(now.right.y) - std::asin(before.right.y)) * Rad2Deg,
        std::abs(now.fieldOfView - before.fieldOfView), Magnitude(now.place - before.place)};
    before = now;
    turnBefore = turn;
    if (whole.race->CurrentScriptedSequence() || whole.race->EngineState() != ENGINESTATE::running) untilSettled = settling;
    untilSettled -= step;
    if (untilSettled > 0) return;  // sequences may cut
    for (size_t i = 0; i < std::size(changed); ++i)
      if (steps[i] > changed[i].value) {
        changed[i].value = steps[i];
        changed[i].where = PieceUnder(whole.Player()) + " after " + std::to_string(whole.race->TimeElapsed()) + " s";
      }
  });
  EXPECT_LT(inAnother, .3f) << whole.row.id;
  for (const LargestChange& most : changed)
    EXPECT_LT(most.value, most.allowed) << most.what << ", " << whole.row.id << " on " << most.where;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceView, SheetRace::Numbers());
