/*
 * Drives the garage's 3D scene directly: a showroom in which the player browses cars, and a
 * workshop where the selected one gets a new look. The fixture builds the scene, hands it five
 * looks and passes touches on to it. The tests then start a change, let frames or seconds pass and
 * look at which car is shown, how many exist and where the cameras point. Building a car takes
 * time, so several tests interrupt it on purpose.
 */
#include "core/Timers.h"
#include "engine/input/Input.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageViewManager.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleDescriptor;

namespace {

// The showroom with five cars, of which the second is selected, and the workshop behind it.
struct Showroom : testing::Test {
  // Works on a copy, so that neither the tests' changes nor the Destroy in one of them touches the
  // loaded environment.
  Showroom()
      : showroom(Resources::Load<CarSelectViewManager>("GarageEnviros/CarSelectEnvironment")
                     ->object->Copy()
                     ->Get<CarSelectViewManager>()) {
    SceneObject::Create("Timers")->Add<Timers>();
    showroom->StartRoutine(showroom->SetupAsync({.LoadCustomizationEnvironment = true}));
    // Lets the setup routine go on before the showroom gets its cars.
    world::Frames(5);
    showroom->SetAutoUpdate(true);

    CarSelectViewManager::Descriptors looks;
    // The order matters: selectedCar has to stand at the initial index 1, and the last of the five
    // at lastIndex, 4.
    for (const char* id : {"civic", selectedCar, "escort", "supra", "nemesis"})
      looks.push_back(Data_Cars::car().Item(id)->GetDefaultDescriptor());
    showroom->SetCars(looks, /*initialSelectionIndex=*/1);
    world::Play(1);
  }

  // Counts inactive cars too, so that a car which is only hidden instead of destroyed is noticed.
  static size_t CarCount() { return SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).size(); }
  // Empty until the current car is loaded, so a comparison with an id also checks that the loading
  // is over.
  std::string ShownCar() const { return showroom->IsCurrentCarLoaded() ? showroom->GetCurrentVehicle()->CarData->id : ""; }

  Ref<GarageViewManager> EnterWorkshop() {
    showroom->StartRoutine(showroom->EnterCustomizationMode());
    // The mode is on as soon as the routine starts and tells nothing about the car; these seconds
    // give the workshop time to get it.
    world::Play(3);
    EXPECT_TRUE(showroom->IsInCustomizationMode());
    return showroom->CustomizeGarageView();
  }

  // ---- fingers, which the interface passes on to the showroom
  void PutDown(int finger, Vector2 position) {
    Input::TouchDown(finger, position);
    // The frame lets the input take in the touch before the showroom is told of it. Move and Lift
    // keep the same order.
    world::Frames(1);
    showroom->OnDragStart();
  }

  void Move(int finger, Vector2 position) {
    Input::TouchMove(finger, position);
    world::Frames(1);
    showroom->OnDrag();
  }

  void Lift(int finger) {
    Input::TouchUp(finger);
    world::Frames(1);
    showroom->OnDragStop();
  }

  static constexpr const char* selectedCar = "gtx";
  static constexpr int lastIndex = 4;
  const Ref<CarSelectViewManager> showroom;
};

}  // namespace

TEST_F(Showroom, HoldsOneCarHoweverFastThePlayerBrowses) {
  EXPECT_EQ(ShownCar(), selectedCar);
  int changes = 0;
  const Subscription onChange = showroom->CarChanged.Add([&](int) { ++changes; });
  const int steps[] = {1, 1, -1, -1};  // lead back to the selected car
  // Without a pause, all four changes fall into one frame. The index goes from 1 to 2, 3, 2 and
  // back to 1 in each round, and each of the twelve changes has to be announced, even if its car
  // was never finished.
  for (const int pause : {0, 1, 2})    // frames between two changes
    for (const int step : steps) {
      showroom->ChangeCar(step, Transition::Animated);
      world::Frames(pause);
    }
  EXPECT_EQ(changes, 3 * int(std::size(steps)));
  world::Play(2);
  EXPECT_EQ(ShownCar(), selectedCar);
  EXPECT_EQ(CarCount(), 1u);
}

TEST_F(Showroom, BrowsingEndsAtTheLastCar) {
  // Five steps from index 1: three reach index 4, and the other two must not lead past it.
  for (int i = 0; i <= lastIndex; ++i) showroom->ChangeCar(1, Transition::Animated);
  EXPECT_EQ(showroom->CurrentIndex(), lastIndex);
}

TEST_F(Showroom, NoCarRemainsIfTheShowroomClosesWhileOneIsBuilt) {
  showroom->ChangeCar(1, Transition::Animated);
  // No frame passes after the change, so the next car is still under way when its showroom
  // disappears.
  showroom->object->Destroy();
  world::Play(1);
  EXPECT_EQ(CarCount(), 0u);
}

TEST_F(Showroom, TheCarKeepsItsNewLookAfterTheWorkshop) {
  const Ref<Vehicle> copy = EnterWorkshop()->Vehicle();
  const Row<DPart> paint = VehicleDescriptor("Car=gtx;Paint=paint_gloss_redatomic").GetPart(DPart::ePartType::Paint);
  copy->Visuals()->SetPart(paint).ApplyVisuals();
  showroom->ExitCustomizationMode(/*hasNewLook=*/true);
  // Nothing is awaited after the exit, so the showroom must have its car at once.
  ASSERT_EQ(ShownCar(), selectedCar);
  EXPECT_TRUE(VehicleDescriptor(*showroom->GetCurrentVehicle()).Contains(paint));

  // Browsing away and back builds the car anew, so the paint has to be kept with the showroom's
  // looks and not only on the car.
  showroom->ChangeCar(1, Transition::Instant);
  world::Play(1);
  showroom->ChangeCar(-1, Transition::Instant);
  world::Play(1);
  EXPECT_EQ(CarCount(), 1u);
  EXPECT_TRUE(VehicleDescriptor(*showroom->GetCurrentVehicle()).Contains(paint)) << "the paint is lost when the car is built again";
}

TEST_F(Showroom, ThePlayerCanLeaveTheWorkshopBeforeItsCarIsBuilt) {
  showroom->StartRoutine(showroom->EnterCustomizationMode());
  ASSERT_TRUE(showroom->IsInCustomizationMode());
  showroom->ExitCustomizationMode(/*hasNewLook=*/false);
  world::Play(1);
  EXPECT_FALSE(showroom->CustomizeGarageView()->object->IsActive()) << "the workshop opens afterwards";
  EXPECT_EQ(ShownCar(), selectedCar);
  EXPECT_EQ(CarCount(), 1u);
}

TEST_F(Showroom, TheWorkshopsCameraIsTiltedWithinItsLimits) {
  const Ref<GarageViewManager> workshop = EnterWorkshop();
  const Ref<Transform> pivot = workshop->Camera()->object->Parent()->Transform();
  constexpr float minPitch = 5, maxPitch = 28;  // degrees, as in GarageViewManager.cpp
  constexpr float farAway = 5000;               // pixels; the camera reaches its limits earlier
  // Dragging from y = 500 to 5500 ends at 5 degrees, and to -4500 at 28. The second drag starts at
  // the limit that the first one reached.
  for (const auto& [distance, expectedPitch] : {std::pair(farAway, minPitch), {-farAway, maxPitch}}) {
    PutDown(0, {500, 500});
    Move(0, {500, 500 + distance});
    Lift(0);
    world::Play(3);
    EXPECT_NEAR(pivot->LocalEulerAngles().x, expectedPitch, .1f);
  }
}

TEST_F(Showroom, TheWorkshopShowsACarThatWasTakenAwayAndReturns) {
  const Ref<GarageViewManager> workshop = EnterWorkshop();
  workshop->SetCar(nullptr);  // only switches the scene off; it keeps its car
  EXPECT_FALSE(workshop->IsEnabled());
  workshop->SetCar(workshop->Vehicle());
  EXPECT_TRUE(workshop->IsEnabled());
}

TEST_F(Showroom, ThePartsOfTheCarAreOnIt) {
  const Ref<GarageViewManager> workshop = EnterWorkshop();
  for (const Ref<GarageCarNode>& node : workshop->NodePoints()) {
    // Measured in the workshop's own space, so it doesn't matter where the scene stands. A part
    // left at the origin fails the first check, one far off the car the second.
    const float distanceFromCenter = Magnitude(workshop->object->Transform()->InverseTransformPoint(node->FocusPoint()));
    EXPECT_GT(distanceFromCenter, .3f) << node->object->name;
    EXPECT_LT(distanceFromCenter, 4) << node->object->name;
  }
}

TEST_F(Showroom, TheWorkshopsCameraLooksAtTheChosenPart) {
  const Ref<GarageViewManager> workshop = EnterWorkshop();
  const Ref<GarageCarNode> part = workshop->NodePoints()[0];
  workshop->SetFocusPoint(part);
  world::Play(3);
  const Vector3 partPosition = workshop->Camera()->WorldToViewport(part->FocusPoint());  // the picture goes from 0 to 1
  EXPECT_GT(partPosition.z, 0) << "the part is behind the camera";
  // The tolerance accepts the whole picture, from 0 to 1: the part has to be visible, not centred.
  EXPECT_NEAR(partPosition.x, .5f, .5f);
  EXPECT_NEAR(partPosition.y, .5f, .5f);
}

TEST_F(Showroom, TwoFingersZoomAndTheRemainingOneTurnsTheCamera) {
  const auto zoomAndTurn = [&](const Camera& camera) {
    const float fieldOfViewBefore = camera.fieldOfView;
    PutDown(0, {400, 500});
    PutDown(1, {600, 500});
    // The distance between the fingers shrinks from 200 to 150 pixels, which widens the view.
    Move(1, {550, 500});  // towards the other finger
    world::Play(3);
    EXPECT_GT(camera.fieldOfView, fieldOfViewBefore + 1);

    const Vector3 directionBefore = camera.object->Transform()->Forward();
    Lift(1);
    Move(0, {200, 500});
    world::Play(3);
    EXPECT_GT(Distance(camera.object->Transform()->Forward(), directionBefore), .1f);
    // No finger may stay down, since the same steps are repeated in the workshop.
    Lift(0);
  };
  {
    SCOPED_TRACE("showroom");
    zoomAndTurn(*showroom->Camera());
  }
  {
    SCOPED_TRACE("workshop");
    zoomAndTurn(*EnterWorkshop()->Camera());
  }
}

TEST_F(Showroom, AFadeOutAndInCallsBackOnce) {
  int calls = 0;
  // This test doesn't enter the workshop, so its scene is switched on by hand.
  showroom->CustomizeGarageView()->object->SetActive(true);
  showroom->CustomizeGarageView()->FadeOutThenIn(.2f, {showroom.Get(), [&] { ++calls; }});
  world::Play(.15);
  EXPECT_EQ(calls, 0);
  world::Play(1);
  EXPECT_EQ(calls, 1);
}
