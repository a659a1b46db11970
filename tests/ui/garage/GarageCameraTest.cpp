#include "engine/input/Input.h"
#include "engine/interface/Pointer.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/garage/Garages.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using namespace world;
using KovraEngine::Vehicles::Vehicle;

namespace {

// The player turns and zooms the car with one or two fingers, in the popup of a car and in its workshop.
struct GarageCamera : Garages {
  static constexpr Vector2 dragStart{500, 1000};  // this point is on the car
  static constexpr float fingerDistance = 80;     // pixels between two fingers

  static void PutDown(std::initializer_list<int> fingers) {
    for (const int finger : fingers) {
      Input::TouchDown(finger, dragStart + Vector2(fingerDistance * float(finger), 0));
      Frames(2);
    }
  }

  // Moves two fingers apart. distance: pixels by which each finger moves
  static void Spread(float distance) {
    Input::TouchMove(0, dragStart - Vector2(distance, 0));
    Input::TouchMove(1, dragStart + Vector2(fingerDistance + distance, 0));
    Play(2);
  }

  static void Drag(Vector2 distance) {  // moves one finger across the screen
    PutDown({0});
    Input::TouchMove(0, dragStart + distance);
    Play(2);
    Input::TouchUp(0);
    Play(1);
  }

  enum class Room { Showroom, Workshop };
  static constexpr Room rooms[] = {Room::Showroom, Room::Workshop};  // in the order in which a player can visit them
  static const char* NameOf(Room room) { return room == Room::Workshop ? "workshop" : "showroom"; }

  // Waits until the car stands still. Returns the room's camera.
  Ref<Camera> Enter(Room room, GarageCarPopup& garage) {
    const Ref<CarSelectViewManager> showroom = garage.GarageView()->CarView();
    if (room == Room::Workshop && !showroom->IsInCustomizationMode()) TapOn(garage, "ButtonCustomizeLarge");
    Play(3);
    EXPECT_EQ(showroom->IsInCustomizationMode(), room == Room::Workshop);
    return room == Room::Workshop ? showroom->CustomizeGarageView()->Camera() : showroom->Camera();
  }

  static Vector3 DirectionOf(const Camera& camera) { return camera.object->Transform()->Forward(); }

  static Ref<SceneObject> WreckSign(GarageCarPopup& garage) {
    return garage.GarageView()->CarView()->object->Child("CarNotDriveableIndicator");
  }
};

}  // namespace

// ---- turning the car

TEST_F(GarageCamera, ASecondDragContinuesFromTheReachedAngle) {
  const auto garage = OpenCar("civic");
  const Ref<Camera> camera = Enter(Room::Showroom, *garage);
  const Vector3 defaultDirection = DirectionOf(*camera);
  Drag({300, 0});
  const float reachedAngle = Angle(DirectionOf(*camera), defaultDirection);
  EXPECT_GT(reachedAngle, 30);
  Drag({20, 0});
  constexpr float angleOfDrag = 15;  // degrees; a drag of 20 pixels turns the car by less
  EXPECT_NEAR(Angle(DirectionOf(*camera), defaultDirection), reachedAngle, angleOfDrag);
}

TEST_F(GarageCamera, TheNextCarIsShownFromTheDefaultSide) {
  const auto garage = OpenCar("civic", {.cars = {"civic", "challenger1970"}});
  const Ref<Camera> camera = Enter(Room::Showroom, *garage);
  const Vector3 defaultDirection = DirectionOf(*camera);
  const auto turnedAngle = [&] { return Angle(DirectionOf(*camera), defaultDirection); };
  Drag({300, 0});
  EXPECT_GT(turnedAngle(), 30);
  garage->object->FindDescendant("ScrollArrowRight")->Get<KovraButton>()->Press();
  bool wasLoadingShown = false;
  for (int frame = 0; frame < 200; ++frame) {
    Frames();
    wasLoadingShown |= IsShown(*garage, "LoadingGraphic");
  }
  EXPECT_TRUE(wasLoadingShown);
  EXPECT_FALSE(IsShown(*garage, "LoadingGraphic"));
  EXPECT_LT(turnedAngle(), 1);
  Drag({20, 0});
  EXPECT_LT(turnedAngle(), 15) << "the drag continues from the angle of the previous car";
}

TEST_F(GarageCamera, StaysAboveTheFloorAndBelowTheRoof) {
  const auto garage = OpenCar("civic");
  const Ref<Camera> camera = Enter(Room::Showroom, *garage);
  const Vector3 defaultDirection = DirectionOf(*camera);
  const float floorHeight = garage->GarageView()->CarView()->object->Transform()->Position().y;
  float maxTilt = 0;
  for (const float distance : {3000.f, -3000.f}) {
    Drag({0, distance});
    maxTilt = std::max(maxTilt, Angle(DirectionOf(*camera), defaultDirection));
    EXPECT_GT(camera->object->Transform()->Position().y, floorHeight + .1f);
    const float angleFromDown = Angle(DirectionOf(*camera), Vector3(0, -1, 0));
    EXPECT_LT(angleFromDown, 91) << "the camera looks up";
    EXPECT_GT(angleFromDown, 40) << "the camera looks at the roof";
  }
  EXPECT_GT(maxTilt, 20);
}

TEST_F(GarageCamera, KeepsTheCarInTheMiddleWhileItIsTurned) {
  const auto garage = OpenCar("civic");
  const Ref<Camera> camera = Enter(Room::Showroom, *garage);
  const Ref<CarSelectViewManager> showroom = garage->GarageView()->CarView();
  const Vector3 defaultDirection = DirectionOf(*camera);
  for (int drag = 0; drag < 4; ++drag) {  // looks at the car from several sides
    Drag({200, 0});
    const Vector3 carPosition = camera->WorldToViewport(showroom->GetCurrentVehicle()->CenterWorld());
    EXPECT_NEAR(carPosition.x, .5f, .2f) << "after drag " << drag;
    EXPECT_NEAR(carPosition.y, .55f, .25f) << "after drag " << drag;
  }
  EXPECT_GT(Angle(DirectionOf(*camera), defaultDirection), 20);
}

TEST_F(GarageCamera, ShowsTheCarsReflectionInTheFloor) {
  const auto garage = OpenCar("civic");
  const Ref<SceneObject> showroom = garage->GarageView()->CarView()->object;
  EXPECT_TRUE(showroom->Get<KovraEngine::Vehicles::VehicleReflection>(Scope::Descendants));
}

TEST_F(GarageCamera, PinchingZoomsTheCar) {
  const auto garage = OpenCar("civic");
  for (const Room room : rooms) {
    SCOPED_TRACE(NameOf(room));
    const Ref<Camera> camera = Enter(room, *garage);
    const float defaultFieldOfView = camera->fieldOfView;
    PutDown({0, 1});
    Spread(60);
    const float zoomedFieldOfView = camera->fieldOfView;
    EXPECT_LT(zoomedFieldOfView, defaultFieldOfView - 2);
    Play(1);
    EXPECT_NEAR(camera->fieldOfView, zoomedFieldOfView, .2f) << "the zoom changes while the fingers rest";
    Spread(0);
    EXPECT_NEAR(camera->fieldOfView, defaultFieldOfView, .5f);
    for (const int finger : {0, 1}) Input::TouchUp(finger);
    Play(1);
  }
}

TEST_F(GarageCamera, WhenOneOfTwoFingersIsLiftedTheOtherTurnsTheCar) {
  const auto garage = OpenCar("civic");
  for (const Room room : rooms)
    for (const int remainingFinger : {0, 1}) {
      SCOPED_TRACE(std::string(NameOf(room)) + ", finger " + std::to_string(remainingFinger));
      const Ref<Camera> camera = Enter(room, *garage);
      const Vector3 directionBefore = DirectionOf(*camera);
      const auto turnedAngle = [&] { return Angle(DirectionOf(*camera), directionBefore); };
      constexpr float spread = 60;
      PutDown({0, 1});
      Spread(spread);
      Input::TouchUp(1 - remainingFinger);
      Play(1);
      EXPECT_LT(turnedAngle(), 3) << "the car jumps";
      const float position = remainingFinger == 0 ? dragStart.x - spread : dragStart.x + fingerDistance + spread;
      Input::TouchMove(remainingFinger, {position + 100, dragStart.y});
      Play(2);
      EXPECT_GT(turnedAngle(), 10);
      Input::TouchUp(remainingFinger);
      Play(1);
    }
}

// ---- what lies over the car

TEST_F(GarageCamera, PanelsAreHiddenWhileTheCarIsDragged) {
  const auto garage = OpenCar("challenger1970", {.cars = {"challenger1970", "civic"}});
  Play(2);
  const ScreenSnapshot before = TakeSnapshot(garage->object);
  const Ref<CarSelectViewManager> showroom = garage->GarageView()->CarView();
  const auto noseOffset = [&] {  // pixels from the car's centre to the right
    return showroom->GetCurrentVehicleScreenPosition({0, 0, 2}).x - showroom->GetCurrentVehicleScreenPosition({}).x;
  };
  const float noseOffsetBefore = noseOffset();
  const auto contains = [](const ScreenSnapshot& snapshot, const char* name) {
    return std::ranges::any_of(snapshot.parts, [&](auto& part) { return part.first.find(name) != std::string::npos; });
  };
  PutDown({0});
  Input::TouchMove(0, dragStart + Vector2(40, 0));
  Play(1);
  const ScreenSnapshot whileDragged = TakeSnapshot(garage->object);
  for (const char* part : {"ButtonCustomize", "ScrollArrowRight"}) {
    EXPECT_TRUE(contains(before, part)) << part;
    EXPECT_FALSE(contains(whileDragged, part)) << part;
  }
  EXPECT_GT(std::abs(noseOffset() - noseOffsetBefore), 9) << "the car doesn't turn";
  Input::TouchUp(0);
  Play(1);
  EXPECT_EQ(before.DifferencesFrom(TakeSnapshot(garage->object)), "");
}

TEST_F(GarageCamera, PanelsReturnWhenTheLastFingerIsLifted) {
  const auto garage = OpenCar("civic");
  SceneObject& button = *garage->object->FindDescendant("ButtonCustomizeLarge");
  PutDown({0});
  Input::TouchMove(0, dragStart + Vector2(140, 0));
  Play(1);
  EXPECT_FALSE(PointerDispatcher::CanTouch(button));
  PutDown({1});
  Input::TouchUp(0);
  Play(1);
  EXPECT_FALSE(PointerDispatcher::CanTouch(button)) << "the second finger still holds the car";
  Input::TouchUp(1);
  Play(1);
  EXPECT_TRUE(PointerDispatcher::CanTouch(button));
}

TEST_F(GarageCamera, TheSignOverAWreckIsHiddenWhileTheCarIsTurned) {
  AddCar("escort", {.damage = 99, .secondsPerPercent = 600});  // remains a wreck during the test
  const auto garage = OpenCar("escort");
  const Ref<SceneObject> sign = WreckSign(*garage);
  const Vector2 buttonPosition = PointerDispatcher::CenterOf(*garage->object->FindDescendant("ButtonCustomizeLarge"));
  for (const bool hasSecondFinger : {false, true}) {
    SCOPED_TRACE(hasSecondFinger ? "another finger slips off a button meanwhile" : "one finger");
    EXPECT_TRUE(sign->IsActive());
    PutDown({0});
    if (hasSecondFinger) {
      Input::TouchDown(1, buttonPosition);
      Frames(2);
      Input::TouchMove(1, {1000, 1000});
      Frames(2);
      Input::TouchUp(1);
    }
    Input::TouchMove(0, dragStart + Vector2(100, 0));
    Play(1);
    EXPECT_FALSE(sign->IsActive());
    Input::TouchUp(0);
    Play(1);
    EXPECT_TRUE(sign->IsActive());
  }
  EXPECT_LT(Distance(sign->Transform()->Position(), garage->GarageView()->CarView()->GetCurrentVehicle()->CenterWorld()), 2);
}

TEST_F(GarageCamera, AVisitToTheWorkshopKeepsTheCarsPosition) {
  AddCar("escort", {.damage = 99, .secondsPerPercent = 600});  // remains a wreck during the test
  const auto garage = OpenCar("escort", {.cars = {"civic", "escort"}});
  const auto carPosition = [&] { return garage->GarageView()->CarView()->GetCurrentVehicleScreenPosition({}); };
  const Vector3 positionBefore = carPosition();
  TapOn(*garage, "ButtonCustomizeLarge");
  Play(3);
  EXPECT_FALSE(WreckSign(*garage)->IsActive());
  EXPECT_EQ(SceneObject::AllInScenes<Vehicle>().size(), 1u) << "the showroom's car is visible in the workshop";
  garage->GarageView()->CustomizeView()->GoBack();
  Play(3);
  EXPECT_TRUE(WreckSign(*garage)->IsActive());
  EXPECT_LT(Distance(carPosition(), positionBefore), 3);
}

// ---- moving from car to car

TEST_F(GarageCamera, TheNextCarSlidesInFromItsSide) {
  const auto garage = OpenCar("civic", {.cars = {"civic", "challenger1970"}});
  const Ref<CarSelectViewManager> showroom = garage->GarageView()->CarView();
  const float middle = showroom->GetCurrentVehicleScreenPosition({}).x;
  garage->object->FindDescendant("ScrollArrowRight")->Get<KovraButton>()->Press();
  std::vector<float> positions;
  for (int frame = 0; frame < 120; ++frame) {
    Frames();
    if (showroom->CarView()->Vehicle()) positions.push_back(showroom->GetCurrentVehicleScreenPosition({}).x);
  }
  ASSERT_FALSE(positions.empty());
  EXPECT_GT(positions.front(), middle + 100);
  EXPECT_TRUE(std::ranges::is_sorted(positions, std::greater())) << "the car moves back and forth";
  EXPECT_NEAR(positions.back(), middle, 20);
}

// Returns the car's left and right edge in the showroom's picture, from 0 to 1.
static std::pair<float, float> HorizontalRangeOfCar(CarSelectViewManager& showroom) {
  const Ref<Vehicle> vehicle = showroom.GetCurrentVehicle();
  std::pair<float, float> range{1, 0};
  for (const Vector3& corner : vehicle->Data.collisionCorners) {
    const float x = showroom.Camera()->WorldToViewport(vehicle->object->Transform()->TransformPoint(corner)).x;
    range = {std::min(range.first, x), std::max(range.second, x)};
  }
  return range;
}

TEST_F(GarageCamera, LongAndShortCarsFitIntoTheirArea) {
  const std::vector<std::string> cars{"chargerdaytona", "mini"};
  for (const std::string& car : cars) AddCar(car);
  for (const std::string& car : cars) {
    const auto garage = OpenCar(car, {.cars = cars});
    const Ref<CarSelectViewManager> showroom = garage->GarageView()->CarView();
    RectTransform& carArea = RectOf(*garage->object->FindDescendant("CarInfoRoom"));
    RectTransform& picture = RectOf(*garage->object->FindDescendant("GarageViewTexture"));
    for (const Vector2& size : {landscapeScreen, portraitScreen}) {  // the device is rotated meanwhile
      SCOPED_TRACE(car + " on a screen with a width of " + std::to_string(int(size.x)));
      ResizeScreen(size);
      Play(2);
      const auto [carLeft, carRight] = HorizontalRangeOfCar(*showroom);
      const Box pictureBox = BoxOnScreen(picture);
      const Box areaBox = BoxOnScreen(carArea);
      const float pictureWidth = pictureBox.Size().x;
      EXPECT_GT(pictureBox.min.x + carLeft * pictureWidth, areaBox.min.x + 30);
      EXPECT_LT(pictureBox.min.x + carRight * pictureWidth, areaBox.max.x - 30);
      EXPECT_GT((carRight - carLeft) * pictureWidth, areaBox.Size().x / 2) << "the car is too far away";
    }
    Close(*garage);
  }
}
