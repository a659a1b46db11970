/*
 * Puts a car on a copied reveal stage, lets time pass with Play and checks the events raised, the
 * ended state and what the camera sees. RevealStage leaves the start to each test, whereas
 * WonCarStage starts its reveal in the constructor. Both set the car before they start the reveal.
 */
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/garage/CarRevealScreen.h"

using namespace engine;
using namespace world;
using namespace UI::Garage;

// The scenes in which new cars are revealed. CarRevealTest.cpp tests the texts and buttons in front of them.

namespace {

template <class Stage> Ref<Stage> LoadStage(const std::string& name) {
  return Resources::Load<Stage>("GarageEnviros/" + name)->object->Copy()->template Get<Stage>();
}

struct RevealStage : testing::Test {
  static constexpr double wholeReveal = 8;  // s; longer than any reveal

  void Start(const char* car) {
    stage->SetCar(*Data_Cars::car().Item(car)->GetDefaultDescriptor());
    stage->StartReveal();
  }

  // Members are initialised in this order, so the stage exists before the subscriptions below
  // attach to its events.
  const Ref<CarRevealManager> stage = LoadStage<CarRevealManager>("CarRevealEnvironment");
  int ends = 0;
  int slowShots = 0;
  const Subscription onEnd = stage->OnCarRevealEnd.Add([this] { ++ends; });
  const Subscription onSlowShot = stage->OnRegularCarRevealSlowmo.Add([this] { ++slowShots; });
};

}  // namespace

TEST_F(RevealStage, NeedsACar) {
  stage->StartReveal();
  Play(wholeReveal);
  EXPECT_EQ(ends, 0);
}

TEST_F(RevealStage, EndsTheRevealOnceForEachCar) {
  for (const char* car : {"gtx", "civic"}) {
    Start(car);
    // In the second round this shows that a new start clears the ended state left by the gtx.
    EXPECT_FALSE(stage->CarRevealEnded());
    Play(wholeReveal);
    EXPECT_TRUE(stage->CarRevealEnded());
  }
  EXPECT_EQ(ends, 2);
  EXPECT_EQ(slowShots, 2);
}

TEST_F(RevealStage, SkipsTheSlowShotWithTheReveal) {
  Start("gtx");
  Play(1);
  stage->SkipToEnd();
  EXPECT_TRUE(stage->CarRevealEnded());
  // Playing on for longer than any reveal would expose a late slow shot or a second end event.
  Play(wholeReveal);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(slowShots, 0);
}

TEST_F(RevealStage, EndsTheRevealOfACarThatCannotBeBuilt) {
  Start("gtx");
  stage->SkipToEnd();
  stage->SetCar(CarRevealManager::Descriptor());  // a look that names no car
  // No StartReveal precedes this call: the skip alone has to raise the second end event, even
  // without a car to show.
  stage->SkipToEnd();
  EXPECT_EQ(ends, 2) << "the player can't continue";
}

TEST_F(RevealStage, ShowsTheWholeCarAtTheEnd) {
  Start("chevelle");
  stage->SkipToEnd();
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    SCOPED_TRACE("on a screen with a width of " + std::to_string(int(size.x)));
    ResizeScreen(size);
    Play(1);
    const auto car = stage->object->Get<KovraEngine::Vehicles::Vehicle>(Scope::Descendants);
    const Ref<Camera> camera = stage->object->Get<Camera>(Scope::Descendants);
    for (const Vector3& corner : car->Data.collisionCorners) {
      // Takes a corner from the car's space to the world and on to the viewport, where 0 to 1
      // spans the screen on each axis; a corner at x = 1.1 would be cut off at the side.
      const Vector2 position(camera->WorldToViewport(car->object->Transform()->TransformPoint(corner)));
      EXPECT_TRUE((Box{Vector2(0), Vector2(1)}.Contains(position))) << position.x << ", " << position.y;
    }
  }
}

namespace {

// The stage for a car that was won in a series, with a camera that first moves past the car.
struct WonCarStage : testing::Test {
  WonCarStage() {
    // The handlers are set before StartReveal, so that an event raised right at the start is not
    // missed.
    stage->OnCarChallengeAnimationEvent1 = To(stage.Get(), [this] { isHeadlineShown = true; });
    stage->OnCarChallengeAnimationEvent2 = To(stage.Get(), [this] { isInfoShownInTime = !stage->CarRevealEnded(); });
    stage->SetCar(*Data_Cars::car().Item("escort")->GetDefaultDescriptor());
    stage->StartReveal();
  }

  const Ref<CarChallengeAcquiredManager> stage = LoadStage<CarChallengeAcquiredManager>("CarChallengeAcquiredEnvironment");
  bool isHeadlineShown = false;
  bool isInfoShownInTime = false;  // before the reveal has ended
};

}  // namespace

TEST_F(WonCarStage, ShowsTheHeadlineBeforeTheInfo) {
  Play(1);
  EXPECT_TRUE(isHeadlineShown);
  EXPECT_FALSE(isInfoShownInTime);
  Play(4);
  EXPECT_TRUE(isInfoShownInTime);
}

TEST_F(WonCarStage, MovesTheCameraPastTheCar) {
  const Ref<Transform> camera = stage->object->Get<Camera>(Scope::Descendants)->object->Transform();
  Play(.2);
  const Vector3 startPosition = camera->Position();
  // Compares two places .8 s apart; a camera that stood still would give a distance of 0.
  Play(.8);
  EXPECT_GT(Distance(camera->Position(), startPosition), .3f);
}
