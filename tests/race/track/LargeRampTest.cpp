// Tests of the large ramps in the middle of some roads. A jump from one is shown in slow motion.
#include "content/tracks/Scheme.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/RacePreparation.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/PieceRace.h"
#include "tests/race/SheetRace.h"

using namespace engine;
using namespace KovraEngine;

TEST(LargeRamps, ExistInEachAreaAndAtMostOncePerRace) {
  std::map<content::Area, int> races;  // number of races with a large ramp in each area
  for (const Row<DRace> race : SheetRace::All()) {
    int ramps = 0;
    const Ref<LevelController> level = Resources::Load<LevelController>(RacePreparation::LevelPath(race));
    for (const std::string& name : level->trackManager->fixedTrackPieceIDSequence) {
      const content::PieceRecipe piece = content::ReadPieceName(name);
      if (piece.shape != content::Shape::Leap) continue;
      ++ramps;
      ++races[piece.area];
    }
    EXPECT_LE(ramps, 1) << race->id;
  }
  for (const content::AreaInfo& area : content::Areas())
    if (content::HasSky(area.area) && area.area != content::Area::Ice) {  // races only end on the ice
      EXPECT_GT(races[area.area], 0) << area.code;
    }
}

static constexpr float waitingTime = 16;  // s after a jump until the next one is shown in slow motion

static std::string RampIn(content::Area area) { return content::PieceName(area, content::Shape::Leap, /*variant=*/1); }

// Puts the car in front of the first ramp, at high speed. Before that, it stands still for some seconds, since another jump is
// shown in slow motion only after a while. lateralOffset: m to the right of the road's centre
static void StartBeforeRamp(const PieceRace& race, float lateralOffset) {
  for (float time = 0; time < waitingTime; time += 1 / 60.f) {
    race.Player().Handling()->SetVelocity(Vector3Zero);
    world::Frames(1, 1 / 60.);
  }
  race.PlaceCar({.z = 20, .lateralOffset = lateralOffset, .heading = 0, .speed = 74});
}

// Calls a function after each frame of 5 s of game time. Jumps take longer, since they are shown in slow motion.
static void PlayJump(const std::function<void()>& afterFrame) {
  for (float time = 0; time < 5; time += Clock::scale / 60) {
    world::Frames(1, 1 / 60.);
    afterFrame();
  }
}

// Returns the sequence that shows a jump from a large ramp, if it runs.
static Ref<ScriptedSequence> CurrentLeap(const PieceRace& race) {
  const Ref<ScriptedSequence> shot = race.race->CurrentScriptedSequence();
  return shot && shot->object->name == "Leap" ? shot : nullptr;
}

// Also checks that a car that drives past the ramp isn't slowed down.
TEST(LargeRamps, ABoostingCarJumpsHighEnoughForSlowMotionInEachArea) {
  constexpr float onRamp = 1, besideRamp = 8;  // m to the right
  for (const content::AreaInfo& area : content::Areas()) {
    if (!content::CanBeIn(area.area, content::Shape::Leap)) continue;
    SCOPED_TRACE(area.code);
    Reset();
    const PieceRace race(RampIn(area.area));
    DriftCar& car = race.Player();
    int respawns = 0;
    const Subscription respawnSubscription = car.DidRespawn.Add([&](Vector3) { ++respawns; });
    for (const float lateralOffset : {besideRamp, onRamp}) {
      StartBeforeRamp(race, lateralOffset);
      car.Handling()->RefillBoost(1);
      car.Handling()->TriggerBoost();
      respawns = 0;  // the car has been placed before the ramp
      bool isLeapShown = false;
      float minSpeed = Infinity;  // m/s
      PlayJump([&] {
        isLeapShown |= bool(CurrentLeap(race));
        minSpeed = std::min(minSpeed, car.Handling()->VelocityMagnitude());
      });
      EXPECT_EQ(isLeapShown, lateralOffset == onRamp);
      EXPECT_GT(minSpeed, 30) << lateralOffset;
      EXPECT_FALSE(car.DidCrash);
      EXPECT_EQ(respawns, 0);
    }
  }
}

static bool IsWholeCarInPicture(const Camera& camera, const DriftCar& car) {
  const Bounds hull = car.vehicle->MeshCollider->WorldBounds();
  const Vector3 corners[] = {{-1, 0, -1}, {1, 0, -1}, {-1, 0, 1}, {1, 0, 1}};
  return std::ranges::all_of(corners, [&](Vector3 corner) { return IsInPicture(camera, hull.center + hull.extents * corner); });
}

// The game has four camera shots of flights, and uses them in turn, so four flights show each shot once. Each shot has to show the
// whole car.
TEST(LargeRamps, EachShotShowsTheWholeFlyingCar) {
  for (const ScreenFormat format : {ScreenFormat::Landscape, ScreenFormat::Portrait}) {
    SCOPED_TRACE(EnumNames<ScreenFormat>::Of(format));
    Reset();
    SetScreenFormat(format);
    const PieceRace race(RampIn(content::Area::River));
    std::map<const ScriptedSequence*, int> cutOffFrames;  // frames of each shot in which a part of the car is cut off
    for (int flight = 0; flight < 4; ++flight) {
      StartBeforeRamp(race, /*lateralOffset=*/1);
      PlayJump([&] {
        const Ref<ScriptedSequence> shot = CurrentLeap(race);
        constexpr float takeOff = .15f, landing = .75f;  // shares of the shot; in between, the car is in the air
        const bool isFlying = shot && shot->SequenceP() >= takeOff && shot->SequenceP() <= landing;
        if (!isFlying) return;
        int& frames = cutOffFrames[shot.Get()];
        if (!IsWholeCarInPicture(*race.race->Camera()->Camera(), race.Player())) ++frames;
      });
    }
    EXPECT_EQ(cutOffFrames.size(), 4);
    for (const auto& [shot, frames] : cutOffFrames)  // all shots have the same name, but different positions
      EXPECT_EQ(frames, 0) << testing::PrintToString(shot->cameraDeviationPositionA.x);
  }
}

// The car is beside the ramp and steers towards the middle of the road, so it slides along the ramp's side.
TEST(LargeRamps, SteeringIntoTheSideOfARampDoesNotSlowTheCar) {
  const PieceRace race(RampIn(content::Area::Mountain));
  DriftHandling& handling = *race.Player().Handling();
  for (const float lateralOffset : {8.f, -8.f}) {
    race.PlaceCar({.z = 70, .lateralOffset = lateralOffset, .heading = 0, .speed = 45});
    for (int frames = 0; frames < 120; ++frames) {
      handling.ApplyPlayerSteering(lateralOffset > 0 ? -.3f : .3f);
      world::Frames(1, 1 / 60.);
    }
    EXPECT_GT(handling.VelocityMagnitude(), 45) << lateralOffset;
  }
}
