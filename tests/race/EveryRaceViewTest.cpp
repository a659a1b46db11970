// Checks the camera in every race of the sheets frame by frame, since jerks aren't visible in single pictures. A practised player
// drives. Takes a second per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceView*'
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"

using namespace engine;

namespace {
// The race camera's position relative to the player's car, its direction and its field of view.
struct CameraPose {
  Vector3 offset;
  Vector3 forward;
  float roll;                // degrees
  float fieldOfView;         // degrees
  float turnSinceLastFrame;  // degrees

  static CameraPose Now(const WholeRace& session, Vector3 lastForward) {
    const Camera& camera = *session.race->Camera()->Camera();
    const Transform& transform = *camera.object->Transform();
    return {
        .offset = transform.Position() - PositionOf(session.Player()),
        .forward = transform.Forward(),
        .roll = std::asin(transform.Right().y) * Rad2Deg,
        .fieldOfView = camera.fieldOfView,
        .turnSinceLastFrame = Angle(transform.Forward(), lastForward),
    };
  }
};
// The largest change of a quantity from one frame to the next.
struct LargestChange {
  const char* quantity;
  float limit;  // larger changes look like a jerk
  float value = 0;
  std::string position = "";

  void Add(float change, const WholeRace& session) {
    if (change <= value) return;
    value = change;
    position = PlaceOf(session.Player()) + " after " + std::to_string(session.race->TimeElapsed()) + " s";
  }
};
}  // namespace

struct DISABLED_EveryRaceView : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceView, MovesWithoutAJerk) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SetScreenFormat(GetParam() % 2 ? ScreenFormat::Portrait : ScreenFormat::Landscape);  // one format for each race, to save time
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());

  constexpr float step = 1 / 60.f, settlingTime = .2f;                   // s
  LargestChange turningSpeed{"turning speed, in degrees per frame", 6};  // a steady turn is smooth, only changes of its speed count
  LargestChange roll{"roll, in degrees", 5};
  LargestChange fieldOfView{"field of view, in degrees", 4};
  LargestChange offset{"position relative to the car, in metres", 3};
  float untilSettled = 1;  // s until the camera is checked: at the start, and again after each cut
  const Subscription respawnSubscription = session.Player().DidRespawn.Add([&](Vector3) { untilSettled = settlingTime; });
  CameraPose pose{};
  float timeInObject = 0;  // time in s for which the camera was inside a moving object
  DriveToTheEnd(session, practised, /*timeLimit=*/120, [&] {
    if (IsCameraInMovingObject()) timeInObject += step;  // wrecks may fly close to the camera, but not through it
    const CameraPose before = std::exchange(pose, CameraPose::Now(session, pose.forward));
    const bool mayCut = session.race->CurrentScriptedSequence() || session.race->EngineState() != ENGINESTATE::running;
    if (mayCut) untilSettled = settlingTime;
    untilSettled -= step;
    if (untilSettled > 0) return;
    turningSpeed.Add(std::abs(pose.turnSinceLastFrame - before.turnSinceLastFrame), session);
    roll.Add(std::abs(pose.roll - before.roll), session);
    fieldOfView.Add(std::abs(pose.fieldOfView - before.fieldOfView), session);
    offset.Add(Magnitude(pose.offset - before.offset), session);
  });
  EXPECT_LT(timeInObject, .3f) << session.row.id;
  for (const LargestChange& change : {turningSpeed, roll, fieldOfView, offset})
    EXPECT_LT(change.value, change.limit) << "change of the " << change.quantity << ", " << session.row.id << " on "
                                          << change.position;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceView, SheetRace::Numbers());
