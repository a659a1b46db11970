// The cars that the camera shows at the end of a race and after a wreck.
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;

static const Camera& CameraOf(const WholeRace& session) { return *session.race->Camera()->Camera(); }

// Returns whether the car is in the picture, and not near its edges. maxVerticalOffset: up or down from the middle, as a share of
// the picture's height
static bool IsWellInPicture(const Camera& camera, const DriftCar& car, float maxVerticalOffset) {
  constexpr float maxHorizontalOffset = .3f;  // to the side, as a share of the picture's width
  const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(car));
  const bool isInFrontOfCamera = viewportPosition.z > 0;
  return isInFrontOfCamera && std::abs(viewportPosition.x - .5f) <= maxHorizontalOffset &&
      std::abs(viewportPosition.y - .5f) <= maxVerticalOffset;
}

// ---- victory and defeat

// Returns the shots of which the race selects one after a victory, see EndShots.cpp.
static std::vector<Ref<ScriptedSequence>> FindVictoryShots() {
  std::vector<Ref<ScriptedSequence>> shots;
  for (const Ref<ScriptedSequence>& shot : SceneObject::AllInScenes<ScriptedSequence>())
    if (shot->object->Parent() && shot->object->Parent()->name == "Outros") shots.push_back(shot);
  return shots;
}

TEST(RaceCamera, KeepsTheWinnerInThePicture) {
  WholeRace session({.rivals = 0});
  session.Start();
  world::Play(4);  // the car gains speed
  const std::vector<Ref<ScriptedSequence>> shots = FindVictoryShots();
  ASSERT_FALSE(shots.empty());
  for (const Ref<ScriptedSequence>& shot : shots) {
    SCOPED_TRACE(shot->object->name);
    session.race->RemoveCurrentScriptedSequence();
    world::Play(.5);  // the camera returns to its place behind the car
    session.race->SetScriptedSequence(shot, {.forceReset = true});
    world::Frames(1, 1 / 60.);  // the camera cuts to the shot
    const auto isLost = [&] { return !IsWellInPicture(CameraOf(session), session.Player(), /*maxVerticalOffset=*/.45f); };
    EXPECT_FALSE(session.PlayUntil(isLost, 3));
  }
}

TEST(RaceCamera, ShowsTheRivalTooAfterANarrowDefeat) {
  for (const float lead : {20.f, -15.f}) {  // m; the rival is just ahead of the player, or just behind
    SCOPED_TRACE(lead);
    Reset();
    WholeRace session({.rivals = 1});
    session.Start();
    world::Play(8);  // the cars gain speed
    const Transform& player = *session.Player().object->Transform();
    Transform& rival = *session.race->CarManager()->GetRivalCarNonAlloc(0)->object->Transform();
    rival.SetPosition(player.Position() + player.Forward() * lead);
    session.race->SetEngineState(ENGINESTATE::lostLevel);

    const Transform& eye = *CameraOf(session).object->Transform();
    const auto isInPicture = [&](const Transform& car) {
      constexpr float halfWidth = 32;  // degrees from the middle of the picture to its edge
      return Angle(car.Position() - eye.Position(), eye.Forward()) < halfWidth;
    };
    world::Play(1);
    EXPECT_TRUE(isInPicture(player));
    EXPECT_TRUE(isInPicture(rival));
    EXPECT_LT(Dot(eye.Forward(), rival.Forward()), -.5f) << "the camera doesn't look at the rival from in front";
    world::Play(2);
    EXPECT_TRUE(isInPicture(player));
  }
}

// ---- wrecks

namespace {
// A race in which the player's car is wrecked at speed. The wreck rolls on for some time.
struct RaceWithWreck : testing::Test {
  WholeRace session{{.rivals = 0}};

  void SetUp() override {
    session.Start();
    world::Play(4);  // the car gains speed
    session.Player().Crash();
  }
  // Calls a function after each frame in which the wreck is shown.
  void WatchWreck(const std::function<void()>& afterFrame) const {
    for (float time = 0; time < 5 && session.race->EngineState() == ENGINESTATE::playerDied; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      afterFrame();
    }
  }
};

// Adds up by how much an object turns, in any direction.
struct TotalRotation {
  const Transform& transform;
  Quaternion last = transform.Rotation();
  float degrees = 0;

  void Update() {
    degrees += Angle(transform.Rotation(), last);
    last = transform.Rotation();
  }
};
}  // namespace

TEST_F(RaceWithWreck, IsFilmedFromAGoodDistance) {
  const Vector3 crashPosition = PositionOf(session.Player());
  int badFrames = 0;
  float minDistance = Infinity, maxDistance = 0;  // m from the camera to the wreck
  WatchWreck([&] {
    if (!IsWellInPicture(CameraOf(session), session.Player(), /*maxVerticalOffset=*/.3f)) ++badFrames;
    const float distance = CameraOf(session).WorldToViewport(PositionOf(session.Player())).z;
    minDistance = std::min(minDistance, distance);
    maxDistance = std::max(maxDistance, distance);
  });
  EXPECT_EQ(badFrames, 0) << "the wreck leaves the picture";
  EXPECT_GT(minDistance, 5) << "the wreck fills the picture";
  EXPECT_LT(maxDistance, 21) << "the wreck is too small";
  EXPECT_GT(Distance(PositionOf(session.Player()), crashPosition), 30) << "the wreck stops at once";
}

TEST_F(RaceWithWreck, IsFilmedByACameraThatDoesNotSpinWithIt) {
  TotalRotation cameraRotation{*CameraOf(session).object->Transform()};
  TotalRotation wreckRotation{*session.Player().object->Transform()};
  WatchWreck([&] {
    cameraRotation.Update();
    wreckRotation.Update();
  });
  ASSERT_GT(wreckRotation.degrees, 180);
  EXPECT_LT(cameraRotation.degrees, wreckRotation.degrees / 2);
}

TEST(RaceCamera, StaysBelowTheRoofWhenItShowsAWreck) {
  constexpr float roof = 7.4f;  // m above a bunker's road
  WholeRace session;
  session.rules.level = "track_SI_BNK_bunkerTunnelsVersus";  // through a bunker
  session.Start();
  world::Play(8);  // drives into the bunker
  for (int wreck = 0; wreck < 4; ++wreck) {
    session.Player().Crash();
    const float ground = PositionOf(session.Player()).y;
    const auto isAboveRoof = [&] { return PositionOf(CameraOf(session)).y >= ground + roof; };
    EXPECT_FALSE(session.PlayUntil(isAboveRoof, 1));
    session.ContinueAfterWreck();
    world::Play(4);  // the car continues to another place in the bunker
  }
}
