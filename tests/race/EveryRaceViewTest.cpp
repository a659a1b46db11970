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
constexpr float frameDuration = 1 / 60.f;  // s; as in DriveToTheEnd

// The race camera in one frame.
struct CameraPose {
  Vector3 offset{0};  // m from the player's car
  Vector3 forward{0};
  float roll = 0;         // degrees
  float fieldOfView = 0;  // degrees

  static CameraPose Now(const WholeRace& session) {
    const Camera& camera = *session.race->Camera()->Camera();
    const Transform& transform = *camera.object->Transform();
    return {
        .offset = transform.Position() - PositionOf(session.Player()),
        .forward = transform.Forward(),
        .roll = std::asin(transform.Right().y) * Rad2Deg,
        .fieldOfView = camera.fieldOfView,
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

// Finds the worst jerks of the race camera. Cuts to another shot don't count.
class JerkDetector {
 public:
  explicit JerkDetector(const WholeRace& session) : session(session) {}

  // Call this in each frame.
  void Update() {
    const CameraPose last = std::exchange(pose, CameraPose::Now(session));
    const float lastTurn = std::exchange(turn, Angle(pose.forward, last.forward));

    const bool mayCut = session.race->CurrentScriptedSequence() || session.race->EngineState() != ENGINESTATE::running;
    if (mayCut) timeUntilSettled = settlingTime;
    timeUntilSettled -= frameDuration;
    if (timeUntilSettled > 0) return;

    turningSpeed.Add(std::abs(turn - lastTurn), session);
    roll.Add(std::abs(pose.roll - last.roll), session);
    fieldOfView.Add(std::abs(pose.fieldOfView - last.fieldOfView), session);
    offset.Add(Magnitude(pose.offset - last.offset), session);
  }
  void ExpectSmoothMovement() const {
    for (const LargestChange& change : {turningSpeed, roll, fieldOfView, offset})
      EXPECT_LT(change.value, change.limit) << "change of the " << change.quantity << " on " << change.position;
  }

 private:
  static constexpr float settlingTime = .2f;  // s after a cut

  const WholeRace& session;
  CameraPose pose;
  float turn = 0;              // degrees since the last frame
  float timeUntilSettled = 1;  // s until the camera is checked; at first, it moves to its place behind the car
  const Subscription respawnSubscription = session.Player().DidRespawn.Add([this](Vector3) { timeUntilSettled = settlingTime; });

  // A camera may turn quickly, but mustn't begin or end the turn abruptly.
  LargestChange turningSpeed{.quantity = "turning speed, in degrees per frame", .limit = 6};
  LargestChange roll{.quantity = "roll, in degrees", .limit = 5};
  LargestChange fieldOfView{.quantity = "field of view, in degrees", .limit = 4};
  LargestChange offset{.quantity = "position relative to the car, in metres", .limit = 3};
};
}  // namespace

struct DISABLED_EveryRaceView : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceView, MovesWithoutAJerk) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SCOPED_TRACE(rules->id);
  SetScreenFormat(GetParam() % 2 ? ScreenFormat::Portrait : ScreenFormat::Landscape);  // one format for each race, to save time
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());

  JerkDetector jerkDetector(session);
  float timeInObject = 0;  // s for which the camera was inside a moving object
  DriveToTheEnd(session, practised, /*timeLimit=*/120, [&] {
    jerkDetector.Update();
    if (IsCameraInMovingObject()) timeInObject += frameDuration;
  });
  jerkDetector.ExpectSmoothMovement();
  EXPECT_LT(timeInObject, .3f) << "wrecks may fly close to the camera, but not through it";
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceView, SheetRace::Numbers());
