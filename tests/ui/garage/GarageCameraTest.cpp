/*
 * Simulates fingers on the popup of a single car and checks how the camera, the panels and the
 * sign over a wreck react. The fixture puts fingers down at fixed places, moves and lifts them,
 * and lets the game run after each step so that the view can settle. Most camera tests enter a
 * room, remember the camera's direction and compare later directions with it. Other tests compare
 * snapshots of the panels, or follow the car's position on the screen while the player moves from
 * car to car. Fingers stay down between calls, so a test that goes on to another gesture has to
 * lift them first.
 */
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
  // ---- fingers; positions and distances in pixels
  static constexpr Vector2 dragStart{500, 1000};  // this point is on the car
  // Finger n starts at x = 500 + 80 * n, so finger 1 goes down at 580 even if it is put down later
  // than finger 0.
  static constexpr float fingerDistance = 80;     // between two fingers

  // Each finger gets two frames of its own, so two fingers don't arrive in the same frame. They
  // stay down until the test lifts them.
  static void PutDown(std::initializer_list<int> fingers) {
    for (const int finger : fingers) {
      Input::TouchDown(finger, dragStart + Vector2(fingerDistance * float(finger), 0));
      Frames(2);
    }
  }

  static void Lift(int finger) {
    Input::TouchUp(finger);
    Play(1);
  }

  // Moves two fingers apart, each by this distance from where it was put down.
  static void Spread(float distance) {
    // Both positions are absolute, so repeated calls don't add up: Spread(60) puts the fingers at
    // 440 and 640, which is 200 pixels apart instead of 80, and Spread(0) brings them back.
    // Fingers 0 and 1 have to be down already.
    Input::TouchMove(0, dragStart - Vector2(distance, 0));
    Input::TouchMove(1, dragStart + Vector2(fingerDistance + distance, 0));
    Play(2);
  }

  // A complete gesture that starts at dragStart each time. Two drags can therefore add up in the
  // camera, but not in the position of the finger.
  static void Drag(Vector2 distance) {  // moves one finger across the screen
    PutDown({0});
    Input::TouchMove(0, dragStart + distance);
    Play(2);
    Lift(0);
  }

  // The tests rely on the gap between these two limits: a result below 15 degrees can't come from
  // a long drag, and one above 30 can't come from a short drag.
  static constexpr Vector2 longDrag{300, 0};  // turns the car by more than 30 degrees
  static constexpr Vector2 shortDrag{20, 0};  // turns the car by less than 15 degrees

  // ---- the camera
  enum class Room { Showroom, Workshop };
  // Enter() can go from the showroom to the workshop but not back, so a loop over both rooms
  // within one popup needs this order.
  static constexpr Room rooms[] = {Room::Showroom, Room::Workshop};  // in the order in which a player can visit them
  static const char* NameOf(Room room) { return room == Room::Workshop ? "workshop" : "showroom"; }

  // Goes to the room, and waits until the car stands still. Returns the room's camera.
  static Ref<Camera> Enter(Room room, GarageCarPopup& garage) {
    // The showroom's view leads to both cameras; the workshop's camera belongs to its
    // customization view.
    const Ref<CarSelectViewManager> showroom = garage.GarageView()->CarView();
    // Without a tap if the player is already there, so that a test can call this several times for
    // the same room.
    if (room == Room::Workshop && !showroom->IsInCustomizationMode()) TapOn(garage, "ButtonCustomizeLarge");
    Play(3);
    // Also reports a call for the showroom after the workshop, as nothing here leads back. An
    // ASSERT isn't possible, since those macros need a function that returns void.
    EXPECT_EQ(showroom->IsInCustomizationMode(), room == Room::Workshop);
    return room == Room::Workshop ? showroom->CustomizeGarageView()->Camera() : showroom->Camera();
  }

  // The position and the field of view play no part in this, so a zoom doesn't count as a turn.
  static Vector3 DirectionOf(const Camera& camera) { return camera.object->Transform()->Forward(); }

  // Returns a function that tells by how many degrees the camera has turned since this call.
  static auto MeasureTurn(Ref<Camera> camera) {
    // The start direction is stored when the lambda is created, and the current one is read at
    // each call. Turning and tilting both change the result, so a test should drag along one axis
    // to know which of them it measures.
    return [camera, start = DirectionOf(*camera)] { return Angle(DirectionOf(*camera), start); };
  }
};

}  // namespace

// ---- turning the car

TEST_F(GarageCamera, ASecondDragContinuesFromTheReachedAngle) {
  const auto garage = OpenCar("civic");
  const auto turnedAngle = MeasureTurn(Enter(Room::Showroom, *garage));
  Drag(longDrag);
  const float reachedAngle = turnedAngle();
  EXPECT_GT(reachedAngle, 30);
  Drag(shortDrag);
  // If the second drag began at the default angle, the camera would end less than 15 degrees from
  // the start, while the first drag had reached more than 30. The difference would then be above
  // 15.
  EXPECT_NEAR(turnedAngle(), reachedAngle, 15);
}

TEST_F(GarageCamera, TheNextCarIsShownFromTheDefaultSide) {
  const auto garage = OpenCar("civic", {.cars = {"civic", "challenger1970"}});
  const auto turnedAngle = MeasureTurn(Enter(Room::Showroom, *garage));
  Drag(longDrag);
  EXPECT_GT(turnedAngle(), 30);

  Press(*garage, "ScrollArrowRight");
  Play(4);
  // The start direction was measured with the first car, so an angle near 0 means that the camera
  // is back at the default side.
  EXPECT_LT(turnedAngle(), 1);
  // The view can look reset while the angle of the last drag is still stored somewhere. Such a
  // leftover would show up with the next touch, as a jump to more than 30 degrees.
  Drag(shortDrag);
  EXPECT_LT(turnedAngle(), 15) << "the drag continues from the angle of the previous car";
}

TEST_F(GarageCamera, StaysAboveTheFloorAndBelowTheRoof) {
  const auto garage = OpenCar("civic");
  const Ref<Camera> camera = Enter(Room::Showroom, *garage);
  const auto tiltedAngle = MeasureTurn(camera);
  const float floorHeight = garage->GarageView()->CarView()->object->Transform()->Position().y;
  constexpr float beyondTheScreen = 3000;  // pixels; the camera reaches its limits earlier
  float maxTilt = 0;
  // The second drag starts where the first one ended, so the camera has to cross its whole range
  // to the opposite limit.
  for (const float distance : {beyondTheScreen, -beyondTheScreen}) {
    Drag({0, distance});
    // Keeps the larger tilt of the two drags. Without the check after the loop, a camera that
    // ignores vertical drags would pass all the limits.
    maxTilt = std::max(maxTilt, tiltedAngle());
    EXPECT_GT(camera->object->Transform()->Position().y, floorHeight + .1f);
    // 0 degrees is a view straight down and 90 is level. The limits allow one degree above level
    // for inaccuracy, and a view of at most 50 degrees downwards.
    const float angleFromDown = Angle(DirectionOf(*camera), Vector3(0, -1, 0));
    EXPECT_LT(angleFromDown, 91) << "the camera looks up";
    EXPECT_GT(angleFromDown, 40) << "the camera looks at the roof";
  }
  EXPECT_GT(maxTilt, 20) << "the camera doesn't tilt";
}

TEST_F(GarageCamera, KeepsTheCarInTheMiddleWhileItIsTurned) {
  const auto garage = OpenCar("civic");
  const Ref<Camera> camera = Enter(Room::Showroom, *garage);
  const Ref<CarSelectViewManager> showroom = garage->GarageView()->CarView();
  const auto turnedAngle = MeasureTurn(camera);
  for (int drag = 0; drag < 4; ++drag) {  // looks at the car from several sides
    Drag({200, 0});
    // Fractions of the camera's picture don't depend on the size of the screen. The tolerances
    // below accept .3 to .7 across and .3 to .8 in height.
    const Vector3 carPosition = camera->WorldToViewport(showroom->GetCurrentVehicle()->CenterWorld());  // the middle is .5
    EXPECT_NEAR(carPosition.x, .5f, .2f) << "after drag " << drag;
    EXPECT_NEAR(carPosition.y, .55f, .25f) << "after drag " << drag;
  }
  // A camera that stands still would also keep the car in the middle, so the drags must have had
  // an effect.
  EXPECT_GT(turnedAngle(), 20) << "the camera doesn't turn";
}

TEST_F(GarageCamera, ShowsTheCarsReflectionInTheFloor) {
  const auto garage = OpenCar("civic");
  const Ref<SceneObject> showroom = garage->GarageView()->CarView()->object;
  // Looks for the component anywhere below the showroom's object. Its presence is checked, not the
  // picture it draws.
  EXPECT_TRUE(showroom->Get<KovraEngine::Vehicles::VehicleReflection>(Scope::Descendants));
}

TEST_F(GarageCamera, PinchingZoomsTheCar) {
  const auto garage = OpenCar("civic");
  for (const Room room : rooms) {
    SCOPED_TRACE(NameOf(room));
    const Ref<Camera> camera = Enter(room, *garage);
    // Read after entering the room, because each room has its own camera.
    const float defaultFieldOfView = camera->fieldOfView;
    PutDown({0, 1});
    // The distance between the fingers grows from 80 to 200 pixels. A closer view means a smaller
    // field of view, hence the check for a lower value.
    Spread(60);
    const float zoomedFieldOfView = camera->fieldOfView;
    EXPECT_LT(zoomedFieldOfView, defaultFieldOfView - 2);
    Play(1);
    EXPECT_NEAR(camera->fieldOfView, zoomedFieldOfView, .2f) << "the zoom changes while the fingers rest";

    Spread(0);  // back to where the fingers were put down
    EXPECT_NEAR(camera->fieldOfView, defaultFieldOfView, .5f);
    // Both fingers go up before any time passes. With Lift(), the game would run while one finger
    // is still down, which is the case of the next test.
    for (const int finger : {0, 1}) Input::TouchUp(finger);
    Play(1);
  }
}

TEST_F(GarageCamera, WhenOneOfTwoFingersIsLiftedTheOtherTurnsTheCar) {
  const auto garage = OpenCar("civic");
  const auto liftOneAndDragTheOther = [&](Room room, int remainingFinger) {
    // Measured anew for each case, since the case before it has left the camera turned by more
    // than 10 degrees.
    const auto turnedAngle = MeasureTurn(Enter(room, *garage));
    constexpr float spread = 60;
    PutDown({0, 1});
    Spread(spread);
    // Lifts the other finger: 1 - 0 = 1, and 1 - 1 = 0.
    Lift(1 - remainingFinger);
    // The remaining finger hasn't moved since Spread(), so a turn here could only come from the
    // change from two fingers to one.
    EXPECT_LT(turnedAngle(), 3) << "the car jumps";

    // Where the remaining finger is after Spread(): finger 0 at 500 - 60 = 440, finger 1 at 500 +
    // 80 + 60 = 640. Starting there makes the next move exactly 100 pixels long.
    const float position = remainingFinger == 0 ? dragStart.x - spread : dragStart.x + fingerDistance + spread;
    Input::TouchMove(remainingFinger, {position + 100, dragStart.y});
    Play(2);
    EXPECT_GT(turnedAngle(), 10);
    Lift(remainingFinger);
  };
  for (const Room room : rooms)
    for (const int remainingFinger : {0, 1}) {
      SCOPED_TRACE(std::string(NameOf(room)) + ", finger " + std::to_string(remainingFinger));
      liftOneAndDragTheOther(room, remainingFinger);
    }
}

// ---- what lies over the car

TEST_F(GarageCamera, PanelsAreHiddenWhileTheCarIsDragged) {
  // The second car is needed for the arrow to the right, one of the parts checked below.
  const auto garage = OpenCar("challenger1970", {.cars = {"challenger1970", "civic"}});
  Play(2);
  const auto turnedAngle = MeasureTurn(garage->GarageView()->CarView()->Camera());
  const ScreenSnapshot before = TakeSnapshot(garage->object);

  PutDown({0});
  // Drag() wouldn't do here, because it lifts the finger, and the snapshot has to be taken while
  // the finger is down.
  Input::TouchMove(0, dragStart + Vector2(40, 0));
  Play(1);
  const ScreenSnapshot whileDragged = TakeSnapshot(garage->object);
  const auto contains = [](const ScreenSnapshot& snapshot, const char* name) {
    // Matches a part of the name, so "ButtonCustomize" also finds "ButtonCustomizeLarge".
    return std::ranges::any_of(snapshot.parts, [&](auto& part) { return part.first.find(name) != std::string::npos; });
  };
  for (const char* part : {"ButtonCustomize", "ScrollArrowRight"}) {
    // Without this check, a misspelled name would pass as hidden.
    EXPECT_TRUE(contains(before, part)) << part;
    EXPECT_FALSE(contains(whileDragged, part)) << part;
  }
  EXPECT_GT(turnedAngle(), 1) << "the car doesn't turn";

  Lift(0);
  // The differences come as text, so a failure prints which parts changed.
  EXPECT_EQ(before.DifferencesFrom(TakeSnapshot(garage->object)), "");
}

TEST_F(GarageCamera, PanelsReturnWhenTheLastFingerIsLifted) {
  const auto garage = OpenCar("civic");
  SceneObject& button = *garage->object->FindDescendant("ButtonCustomizeLarge");
  PutDown({0});
  Input::TouchMove(0, dragStart + Vector2(140, 0));
  Play(1);
  EXPECT_FALSE(PointerDispatcher::CanTouch(button));
  // The number of fingers on the screen goes from 1 to 2, back to 1 and then to 0. The button may
  // return only at 0, no matter that the finger which began the drag is the first to leave.
  PutDown({1});
  Lift(0);
  EXPECT_FALSE(PointerDispatcher::CanTouch(button)) << "the second finger still holds the car";
  Lift(1);
  EXPECT_TRUE(PointerDispatcher::CanTouch(button));
}

TEST_F(GarageCamera, TheSignOverAWreckIsHiddenWhileTheCarIsTurned) {
  AddWreck("escort");
  const auto garage = OpenCar("escort");
  const Ref<SceneObject> sign = WreckSign(*garage);
  EXPECT_TRUE(sign->IsActive());
  PutDown({0});
  Input::TouchMove(0, dragStart + Vector2(100, 0));
  Play(1);
  EXPECT_FALSE(sign->IsActive());

  Lift(0);
  EXPECT_TRUE(sign->IsActive());
  const Vector3 carPosition = garage->GarageView()->CarView()->GetCurrentVehicle()->CenterWorld();
  // It isn't enough that the sign is active again: it also has to be close to the middle of the
  // car, which has been turned in the meantime.
  EXPECT_LT(Distance(sign->Transform()->Position(), carPosition), 2);
}

TEST_F(GarageCamera, TheSignOverAWreckStaysHiddenIfAnotherFingerSlipsOffAButton) {
  AddWreck("escort");
  const auto garage = OpenCar("escort");
  // Taken before the drag, while the button is still shown.
  const Vector2 buttonPosition = PointerDispatcher::CenterOf(*garage->object->FindDescendant("ButtonCustomizeLarge"));
  PutDown({0});
  // Finger 0 holds the car without moving while finger 1 presses the button, slides off it and is
  // lifted. The end of that other touch must not count as the end of the hold, so the drag that
  // follows still has to hide the sign.
  Input::TouchDown(1, buttonPosition);
  Frames(2);
  Input::TouchMove(1, {1000, 1000});  // beside the button
  Frames(2);
  Input::TouchUp(1);
  Input::TouchMove(0, dragStart + Vector2(100, 0));
  Play(1);
  EXPECT_FALSE(WreckSign(*garage)->IsActive());
  Lift(0);
  EXPECT_TRUE(WreckSign(*garage)->IsActive());
}

TEST_F(GarageCamera, AVisitToTheWorkshopKeepsTheCarsPosition) {
  AddWreck("escort");
  const auto garage = OpenCar("escort", {.cars = {"civic", "escort"}});
  // Asks for the current vehicle at each call, so the comparison doesn't depend on the same
  // vehicle object existing before and after the visit.
  const auto carPosition = [&] { return garage->GarageView()->CarView()->GetCurrentVehicleScreenPosition({}); };
  const Vector3 positionBefore = carPosition();
  TapOn(*garage, "ButtonCustomizeLarge");
  Play(3);
  EXPECT_FALSE(WreckSign(*garage)->IsActive());
  // Counts the vehicles in all scenes. The workshop shows one itself, so a second one would be the
  // showroom's.
  EXPECT_EQ(SceneObject::AllInScenes<Vehicle>().size(), 1u) << "the showroom's car is visible in the workshop";

  garage->GarageView()->CustomizeView()->GoBack();
  Play(3);
  EXPECT_TRUE(WreckSign(*garage)->IsActive());
  EXPECT_LT(Distance(carPosition(), positionBefore), 3);
}

// ---- moving from car to car

TEST_F(GarageCamera, ALoadingGraphicIsShownUntilTheNextCarIsReady) {
  const auto garage = OpenCar("civic", {.cars = {"civic", "challenger1970"}});
  Press(*garage, "ScrollArrowRight");
  bool wasLoadingShown = false;
  for (int frame = 0; frame < 200; ++frame) {
    Frames();
    // Looks at each frame, since the graphic may be visible for just a few of them. The 200 frames
    // are also the time limit for loading, because the graphic has to be gone after the loop.
    wasLoadingShown |= IsShown(*garage, "LoadingGraphic");
  }
  EXPECT_TRUE(wasLoadingShown);
  EXPECT_FALSE(IsShown(*garage, "LoadingGraphic"));
}

TEST_F(GarageCamera, TheNextCarSlidesInFromItsSide) {
  const auto garage = OpenCar("civic", {.cars = {"civic", "challenger1970"}});
  const Ref<CarSelectViewManager> showroom = garage->GarageView()->CarView();
  const auto carX = [&] { return showroom->GetCurrentVehicleScreenPosition({}).x; };
  const float middle = carX();
  Press(*garage, "ScrollArrowRight");
  std::vector<float> positions;
  for (int frame = 0; frame < 120; ++frame) {
    Frames();
    // While the next car is loading there is no vehicle whose position could be measured.
    if (showroom->CarView()->Vehicle()) positions.push_back(carX());
  }
  ASSERT_FALSE(positions.empty());
  // Also fails if the first car were still there after the press, as its position in the middle
  // would then be the first in the list.
  EXPECT_GT(positions.front(), middle + 100);
  // With std::greater, equal neighbours count as sorted. The car may stand still, but a single
  // step to the right fails.
  EXPECT_TRUE(std::ranges::is_sorted(positions, std::greater())) << "the car moves back and forth";
  EXPECT_NEAR(positions.back(), middle, 20);
}

namespace {

struct HorizontalRange {  // pixels from the left edge of the screen
  float left;
  float right;
  float Width() const { return right - left; }
};

// Returns the area that the car covers. picture: the box of the showroom's picture on the screen
HorizontalRange RangeOfCar(CarSelectViewManager& showroom, const Box& picture) {
  const Ref<Vehicle> vehicle = showroom.GetCurrentVehicle();
  // Starts inside out, so that the first corner within the picture sets both ends. With a picture
  // from 0 to 1000 and corners at 300 and 700, the range goes from (1000, 0) to (300, 300) to
  // (300, 700).
  HorizontalRange range{.left = picture.max.x, .right = picture.min.x};
  for (const Vector3& corner : vehicle->Data.collisionCorners) {
    // The corners are relative to the car, so they are converted to the world first and then to a
    // fraction of the picture. In a picture from x = 100 to 900, a fraction of .25 lies at 100 +
    // .25 * 800 = 300.
    const float fraction = showroom.Camera()->WorldToViewport(vehicle->object->Transform()->TransformPoint(corner)).x;
    const float x = picture.min.x + fraction * picture.Size().x;
    range = {.left = std::min(range.left, x), .right = std::max(range.right, x)};
  }
  return range;
}

}  // namespace

TEST_F(GarageCamera, LongAndShortCarsFitIntoTheirArea) {
  const std::vector<std::string> cars{"chargerdaytona", "mini"};
  // Both cars are added before the first popup opens, since each popup gets the whole list.
  for (const std::string& car : cars) AddCar(car);
  for (const std::string& car : cars) {
    const auto garage = OpenCar(car, {.cars = cars});
    RectTransform& carArea = RectOf(*garage->object->FindDescendant("CarInfoRoom"));
    RectTransform& picture = RectOf(*garage->object->FindDescendant("GarageViewTexture"));
    for (const Vector2& size : {landscapeScreen, portraitScreen}) {  // the device is rotated meanwhile
      SCOPED_TRACE(car + " on a screen with a width of " + std::to_string(int(size.x)));
      ResizeScreen(size);
      Play(2);
      // The boxes are computed again after each rotation, while the references to the two
      // rectangles stay the same.
      const HorizontalRange range = RangeOfCar(*garage->GarageView()->CarView(), BoxOnScreen(picture));
      const Box area = BoxOnScreen(carArea);
      constexpr float minMargin = 30;  // pixels
      EXPECT_GT(range.left, area.min.x + minMargin);
      EXPECT_LT(range.right, area.max.x - minMargin);
      // The lower limit keeps the camera from solving the problem by distance alone. In an area
      // from 0 to 1000, the car has to lie between 30 and 970 and be wider than 500.
      EXPECT_GT(range.Width(), area.Size().x / 2) << "the car is too far away";
    }
    Close(*garage);
  }
}
