#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/garage/CarRevealScreen.h"

using namespace engine;
using namespace UI::Garage;

TEST(CarReveal, EndsOnceForEachCar) {
  const Ref<CarRevealManager> stage =
      Resources::Load<CarRevealManager>("GarageEnviros/CarRevealEnvironment")->object->Copy()->Get<CarRevealManager>();
  int ends = 0, slowShots = 0;
  const Subscription heard = stage->OnCarRevealEnd.Add([&] { ++ends; }),
                     slow = stage->OnRegularCarRevealSlowmo.Add([&] { ++slowShots; });
  stage->StartReveal(false);  // of no car
  world::Play(8);
  EXPECT_EQ(ends, 0);
  for (bool skipped : {false, true}) {
    stage->SetCar(*Data_Cars::car().Item("gtx")->GetDefaultDescriptor());
    stage->StartReveal(false);
    EXPECT_FALSE(stage->CarRevealEnded());
    world::Play(1);
    if (skipped) stage->SkipToEnd();
    EXPECT_EQ(stage->CarRevealEnded(), skipped);
    world::Play(7);
    EXPECT_TRUE(stage->CarRevealEnded());
    EXPECT_EQ(ends, 1 + skipped);
    EXPECT_EQ(slowShots, 1);  // who skips sees none
  }
}

TEST(CarReveal, EndsWithTheWholeCarInThePicture) {
  const Ref<CarRevealManager> stage =
      Resources::Load<CarRevealManager>("GarageEnviros/CarRevealEnvironment")->object->Copy()->Get<CarRevealManager>();
  stage->SetCar(*Data_Cars::car().Item("chevelle")->GetDefaultDescriptor());
  stage->StartReveal(false);
  stage->SkipToEnd();
  for (const Vector2& size : {Vector2(1920, 1080), Vector2(1080, 1920)}) {
    Screen::SetSize(int(size.x), int(size.y));
    world::Play(1);
    const auto car = stage->object->Get<KovraEngine::Vehicles::Vehicle>(Reach::Below);
    const Ref<Camera> camera = stage->object->Get<Camera>(Reach::Below);
    for (const Vector3& corner : car->Data.collisionCorners) {
      const Vector3 at = camera->WorldToViewport(car->object->Transform()->TransformPoint(corner));
      EXPECT_TRUE(at.x > 0 && at.x < 1 && at.y > 0 && at.y < 1) << size.x << " wide: " << at.x << ", " << at.y;
    }
  }
}

TEST(CarReveal, ShowsNoCarTwice) {
  const auto queued = [] { return CarRevealModule::HowManyToReveal(); };
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx"));
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx")->GetDefaultSerializedDescriptor());
  EXPECT_EQ(queued(), 1u);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("civic"));
  EXPECT_EQ(queued(), 2u);
}

TEST(CarReveal, ACarWonInASeriesIsToldOfStepByStep) {
  const auto stage = Resources::Load<CarChallengeAcquiredManager>("GarageEnviros/CarChallengeAcquiredEnvironment")
                         ->object->Copy()
                         ->Get<CarChallengeAcquiredManager>();
  std::string told;
  stage->OnCarChallengeAnimationEvent1 = {stage.Get(), [&] { told += "headline "; }};
  stage->OnCarChallengeAnimationEvent2 = {stage.Get(), [&] { told += stage->CarRevealEnded() ? "late" : "rest"; }};
  stage->SetCar(*Data_Cars::car().Item("escort")->GetDefaultDescriptor());
  stage->StartReveal(false);
  const Ref<Transform> eye = stage->object->Get<Camera>(Reach::Below)->object->Transform();
  world::Play(.2);
  const Vector3 first = eye->Position();
  world::Play(.8);
  EXPECT_GT(Distance(eye->Position(), first), .3f) << "m, past the car";
  EXPECT_EQ(told, "headline ");
  world::Play(4);
  EXPECT_EQ(told, "headline rest");
}

// In some languages both are long.
TEST_F(Interface, ANewCarsHeadlineStandsBelowWhatKindOfCarItIs) {
  for (const Vector2& size : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
    Screen::SetSize(int(size.x), int(size.y));
    world::Play(.5);
    const Ref<SceneObject> reveal = Templates::Make("screens/CarRevealScreen", screens->Canvas()->object);
    const RectTransform &headline = RectOf(*reveal->Nearest("HeadlineGroup")->Child("Headline")),
                        &kind = RectOf(*reveal->Nearest("CarTypeText"));
    EXPECT_LT(headline.ToScreen()(headline.Rect().max).y, kind.ToScreen()(kind.Rect().min).y);
    reveal->Destroy();
  }
}

// Another bonus may wait behind the one that brought the car.
TEST_F(Interface, CarsOfABonusAreShownOneByOneAndLeadBackToTheStart) {
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  Storage::Set("account_name", std::string("Ann"));
  Go(UIScreenType::UserStart);
  for (const char* car : {"gtx", "civic"}) CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car));
  CarRevealScreen::OpenCarReveal(false, true);
  ASSERT_TRUE(world::Await(
      [] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal && !UIScreenManager::Transitioning(); }));
  const Ref<CarRevealModule> reveal =
      UIScreenManager::GetCurrentScreenInstance()->object->Nearest("CarRevealModule")->Get<CarRevealModule>();
  reveal->HandleNextButton();  // which only ends the show
  const Ref<Transform> info = reveal->object->Nearest("CarHeroInfo")->Transform();
  world::Play(.6);  // it is on its way in
  const auto turn = [] {
    Screen::SetSize(Screen::Height(), Screen::Width());
    world::Play(2);
  };
  turn();
  const Vector3 place = info->LocalPosition();
  turn();
  turn();
  EXPECT_EQ(info->LocalPosition(), place) << "the device was turned meanwhile";
  EXPECT_EQ(reveal->object->Nearest("HeadlineGroup")->Get<CanvasGroup>()->Alpha(), 0) << "the headline was still to come";
  reveal->HandleNextButton();
  EXPECT_EQ(CarRevealModule::HowManyToReveal(), 0u);
  reveal->HandleNextButton();
  EXPECT_EQ(UIScreenManager::NextScreen(), UIScreenType::None) << "the other car's show has only ended";
  reveal->HandleNextButton();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UserStart; }));
}
