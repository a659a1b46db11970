#include "game/boot/DeviceConfigurator.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/garage/Garages.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/CarPartNode.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using Type = DPart::ePartType;

namespace {

// The workshop shows a sign for each part of the car that can be replaced. The player turns the car with a finger, and the signs
// follow.
struct Signs : Garages {
  void OpenWorkshop(Row<DCar> car) {
    AddCar(car->id);
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = {car};
    settings.GarageViewData.SelectedCar = car;
    settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
    garage = GarageCarPopup::Open(settings)->GarageView();
    EXPECT_TRUE(world::Await([&] { return garage->CustomizeView()->CurrentState() == GarageCarViewCustomize::State::Nodes; }));
    world::Play(3);
  }

  float CameraAngle() {  // the camera's angle from the car's nose, in degrees within ±180
    const Ref<GarageViewManager> workshop = garage->CarView()->CustomizeGarageView();
    return DeltaAngle(180, workshop->Camera()->object->Parent()->Transform()->LocalEulerAngles().y);
  }

  static float PixelsPerDegree() { return std::max(DeviceConfigurator::Dpi(), 1.f) / CameraGesture::degreesPerInch; }

  // Turns the car with a finger. Positive angles move the finger to the right. onStep: called after each degree.
  void Turn(
      int degrees, const std::function<void()>& onStep = [] {}) {
    Vector2 finger(500, 800);
    Input::TouchDown(0, finger);
    world::Frames(2);
    for (int i = 0; i < std::abs(degrees); ++i) {
      finger.x += degrees > 0 ? PixelsPerDegree() : -PixelsPerDegree();
      Input::TouchMove(0, finger);
      world::Frames(1);
      onStep();
    }
    Input::TouchUp(0);
    world::Play(1);
  }

  void Tilt(float degrees) {
    Input::TouchDown(0, {500, 800});
    world::Frames(2);
    Input::TouchMove(0, {500, 800 - degrees * PixelsPerDegree()});
    world::Frames(2);
    Input::TouchUp(0);
    world::Play(2);
  }

  std::map<Type, Box> SignBoxes() {
    std::map<Type, Box> boxes;
    for (const Ref<CarPartNode>& node : garage->object->All<CarPartNode>(Scope::Descendants))
      boxes[node->Data()->partType] = BoxOnScreen(RectOf(*node->object->FindDescendant("Content")));
    return boxes;
  }

  // Returns the areas of all buttons that don't belong to a car part.
  std::vector<Box> ButtonBoxes() {
    std::vector<Box> boxes;
    for (const Ref<KovraButton>& button : garage->object->All<KovraButton>(Scope::Descendants))
      if (!button->object->Get<CarPartNode>(Scope::Ancestors)) boxes.push_back(BoxOnScreen(button->rect));
    return boxes;
  }

  Ref<GarageCarView> garage;
};

bool Overlap(const Box& a, const Box& b) {
  const Vector2 common = a.Intersection(b).Size();
  return common.x > 1 && common.y > 1;
}

// The camera angles at which a part is visible, and must have a sign. In degrees from the car's nose, on both sides.
struct VisibleRange {
  Type type;
  float bestAngle;
  float maxDistance;  // largest difference from the best angle at which the sign is visible
};
constexpr float always = 181;  // no angle is larger
constexpr VisibleRange visibleRanges[] = {
    {Type::Front, 0, 75},
    {Type::Rear, 180, 75},
    {Type::Side, 90, 65},
    {Type::Rim, 90, 65},
    {Type::Hood, 0, 95},
    {Type::Wing, 180, 95},
    {Type::Paint, 0, always},
    {Type::Decal, 0, always},
};

// Collects the faults of all signs while the car is turned. Each is reported once.
struct SignChecker {
  Row<DCar> car;
  Vector2 screenSize;
  std::vector<Box> buttons;
  std::set<std::string> faults = {};
  std::map<Type, Box> lastSigns = {};

  void Check(const std::map<Type, Box>& signs, float cameraAngle) {
    for (const VisibleRange& range : visibleRanges) {
      const bool isVisible = std::abs(DeltaAngle(std::abs(cameraAngle), range.bestAngle)) < range.maxDistance;
      const bool hasChoice = DPart::GetPartCountForCar(car, range.type) > 1;
      if (isVisible && hasChoice && !signs.contains(range.type)) Report(range.type, "is missing");
    }
    for (auto& [type, box] : signs) {
      const Box screen{Vector2(0), screenSize};
      if (!screen.Contains(box.min) || !screen.Contains(box.max)) Report(type, "is outside the screen");
      for (auto& [otherType, otherBox] : signs)
        if (otherType != type && Overlap(box, otherBox)) Report(type, "overlaps another sign");
      for (const Box& button : buttons)
        if (Overlap(box, button)) Report(type, "overlaps a button");
      constexpr float maxStep = 70;  // pixels that a sign may move while the car turns by one degree
      if (lastSigns.contains(type) && Distance(lastSigns.at(type).min, box.min) > maxStep) Report(type, "jumps");
    }
    lastSigns = signs;
  }

  void Report(Type type, const char* fault) {
    faults.insert(car->id + (screenSize.x > screenSize.y ? " in landscape: " : " in portrait: ") +
        std::string(EnumNames<Type>::Of(type)) + " " + fault);
  }
};

}  // namespace

TEST_F(Signs, OfVisiblePartsCanBePressedAtEveryAngle) {
  for (const char* id : {"chevelle", "focus"}) {
    const Row<DCar> car = Data_Cars::car().Item(id);
    for (const Vector2& size : {landscapeScreen, portraitScreen}) {
      ResizeScreen(size);
      world::Play(.5);
      OpenWorkshop(car);
      for (const float tilt : {-30.f, 30.f}) {
        Tilt(tilt);
        SignChecker checker{car, size, ButtonBoxes()};
        constexpr int fullTurn = 380;  // degrees; a little more than necessary, to compare the first signs again
        Turn(fullTurn, [&] { checker.Check(SignBoxes(), CameraAngle()); });
        EXPECT_THAT(checker.faults, testing::IsEmpty());
      }
      Close(*CarPopup());
    }
  }
}

TEST_F(Signs, LeaveTheWholeCarInView) {
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    ResizeScreen(size);
    world::Play(.5);
    OpenWorkshop(Data_Cars::car().chevelle());
    const Ref<GarageViewManager> workshop = garage->CarView()->CustomizeGarageView();
    for (int turn = 0; turn < 8; ++turn) {
      Turn(45);
      world::Play(1);
      SCOPED_TRACE(std::to_string(CameraAngle()) + " degrees, on a screen with a width of " + std::to_string(int(size.x)));
      for (const Vector3& corner : workshop->Vehicle()->Data.collisionCorners) {
        const float x = workshop->Camera()->WorldToViewport(workshop->Vehicle()->object->Transform()->TransformPoint(corner)).x;
        EXPECT_GT(x, 0);
        EXPECT_LT(x, 1);
      }
    }
    Close(*CarPopup());
  }
}

TEST_F(Signs, ShowTheSideThatThePlayerLooksAt) {
  OpenWorkshop(Data_Cars::car().civic());
  for (const int side : {90, -90}) {
    const float slightlyToSide = float(side) / 2;
    Turn(int(DeltaAngle(CameraAngle(), slightlyToSide)));
    Tap(SignBoxes().at(Type::Side).Center());
    world::Play(3);
    EXPECT_EQ(garage->CustomizeView()->CurrentState(), GarageCarViewCustomize::State::Parts);
    EXPECT_NEAR(CameraAngle(), side, 30);
    garage->CustomizeView()->GoBack();
    world::Play(3);
    const Vector3 pivot = garage->CarView()->CustomizeGarageView()->Camera()->object->Parent()->Transform()->LocalPosition();
    EXPECT_LT(std::abs(pivot.x) + std::abs(pivot.z), .05f) << "the camera still looks at the part";
  }
}

TEST_F(Signs, PressingASignSlidesTheCarAside) {
  ResizeScreen(landscapeScreen);
  world::Play(.5);
  OpenWorkshop(Data_Cars::car().chevelle());
  const Ref<GarageViewManager> workshop = garage->CarView()->CustomizeGarageView();
  const auto carPosition = [&] { return workshop->Camera()->WorldToViewport(workshop->Vehicle()->CenterWorld()).x; };
  const float startPosition = carPosition();
  Tap(SignBoxes().at(Type::Side).Center());
  float lastPosition = startPosition, maxStep = 0;
  for (int frame = 0; frame < 150; ++frame) {
    maxStep = std::max(maxStep, std::abs(carPosition() - lastPosition));
    lastPosition = carPosition();
    world::Frames();
  }
  EXPECT_LT(lastPosition, startPosition - .1f);
  EXPECT_LT(maxStep, .06f) << "the car jumps";
}
