// The workshop shows a sign for each part of the car that can be replaced. The player turns the car with a finger, and the signs
// follow.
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

struct Signs : Garages {
  Ref<GarageCarView> garage;

  void OpenWorkshop(Row<DCar> car, Vector2 screenSize) {
    ResizeScreen(screenSize);
    world::Play(.5);
    AddCar(car->id);
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = {car};
    settings.GarageViewData.SelectedCar = car;
    settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
    garage = GarageCarPopup::Open(settings)->GarageView();
    EXPECT_TRUE(world::Await([&] { return garage->CustomizeView()->CurrentState() == GarageCarViewCustomize::State::Nodes; }));
    world::Play(3);  // until the camera stands still
  }

  // ---- what the player sees
  GarageViewManager& Scene() const { return *garage->CarView()->CustomizeGarageView(); }
  Vector3 PositionInPicture(Vector3 point) const { return Scene().Camera()->WorldToViewport(point); }
  // The angle from the car's nose to the camera, in degrees: positive on one side of the car, negative on the other.
  float CameraAngle() const { return DeltaAngle(180, Scene().Camera()->object->Parent()->Transform()->LocalEulerAngles().y); }
  std::map<Type, Box> SignBoxes() const {
    std::map<Type, Box> boxes;
    for (const Ref<CarPartNode>& sign : garage->object->All<CarPartNode>(Scope::Descendants))
      boxes[sign->Data()->partType] = BoxOnScreen(RectOf(*sign->object->FindDescendant("Content")));
    return boxes;
  }

  // ---- what the player does
  static constexpr Vector2 fingerStart{500, 800};  // pixels; on the car
  static float PixelsPerDegree() { return std::max(DeviceConfigurator::Dpi(), 1.f) / CameraGesture::degreesPerInch; }
  // Turns the car. Positive angles move the finger to the right. onStep: called after each degree.
  static void Turn(
      int degrees, const std::function<void()>& onStep = [] {}) {
    Vector2 finger = fingerStart;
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
  static void Tilt(float degrees) {
    Input::TouchDown(0, fingerStart);
    world::Frames(2);
    Input::TouchMove(0, fingerStart - Vector2(0, degrees * PixelsPerDegree()));
    world::Frames(2);
    Input::TouchUp(0);
    world::Play(2);
  }
  void PressSign(Type type) {
    Tap(SignBoxes().at(type).Center());
    world::Play(3);  // until the camera stands still
  }
};

// ---- the camera

TEST_F(Signs, LeaveTheWholeCarInView) {
  for (const Vector2& screenSize : {landscapeScreen, portraitScreen}) {
    OpenWorkshop(Data_Cars::car().chevelle(), screenSize);
    for (int turn = 0; turn < 8; ++turn) {
      Turn(45);
      world::Play(1);
      SCOPED_TRACE(std::to_string(CameraAngle()) + " degrees, on a screen with a width of " + std::to_string(int(screenSize.x)));
      const KovraEngine::Vehicles::Vehicle& car = *Scene().Vehicle();
      for (const Vector3& corner : car.Data.collisionCorners) {
        const float x = PositionInPicture(car.object->Transform()->TransformPoint(corner)).x;
        EXPECT_GT(x, 0);
        EXPECT_LT(x, 1);
      }
    }
    Close(*CarPopup());
  }
}

TEST_F(Signs, ShowTheSideThatThePlayerLooksAt) {
  OpenWorkshop(Data_Cars::car().civic(), portraitScreen);
  for (const int sideAngle : {90, -90}) {
    const int betweenNoseAndSide = sideAngle / 2;
    Turn(int(DeltaAngle(CameraAngle(), float(betweenNoseAndSide))));
    PressSign(Type::Side);
    EXPECT_EQ(garage->CustomizeView()->CurrentState(), GarageCarViewCustomize::State::Parts);
    EXPECT_NEAR(CameraAngle(), sideAngle, 30);

    garage->CustomizeView()->GoBack();
    world::Play(3);
    const Vector3 target = Scene().Camera()->object->Parent()->Transform()->LocalPosition();  // relative to the middle of the car
    EXPECT_LT(std::abs(target.x) + std::abs(target.z), .05f) << "the camera still looks at the part";
  }
}

TEST_F(Signs, PressingASignSlidesTheCarAside) {
  OpenWorkshop(Data_Cars::car().chevelle(), landscapeScreen);
  const auto carPosition = [&] { return PositionInPicture(Scene().Vehicle()->CenterWorld()).x; };
  const float startPosition = carPosition();
  float lastPosition = startPosition;
  float maxStep = 0;
  Tap(SignBoxes().at(Type::Side).Center());
  for (int frame = 0; frame < 150; ++frame) {
    maxStep = std::max(maxStep, std::abs(carPosition() - lastPosition));
    lastPosition = carPosition();
    world::Frames();
  }
  EXPECT_LT(lastPosition, startPosition - .1f);
  EXPECT_LT(maxStep, .06f) << "the car jumps";
}

// ---- the places of the signs

// The camera angles at which a part is visible and must have a sign. As with CameraAngle, 0 is the car's nose; the values apply to
// both sides of the car.
struct VisibleRange {
  Type type;
  float bestAngle;
  float maxDeviation;
};
constexpr float always = 181;  // no deviation is larger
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

bool Overlap(const Box& a, const Box& b) {
  constexpr float tolerance = 1;  // pixels
  const Vector2 common = a.Intersection(b).Size();
  return common.x > tolerance && common.y > tolerance;
}

// Collects the faults of all signs while the car is turned. Each fault is reported once.
struct SignChecker {
  Row<DCar> car;
  Vector2 screenSize;
  std::vector<Box> buttons;  // areas that signs must not cover
  std::set<std::string> faults = {};
  std::map<Type, Box> lastSigns = {};

  void Check(const std::map<Type, Box>& signs, float cameraAngle) {
    FindMissing(signs, cameraAngle);
    for (auto& [type, box] : signs) {
      const Box screen{Vector2(0), screenSize};
      if (!screen.Contains(box.min) || !screen.Contains(box.max)) Report(type, "is outside the screen");
      for (auto& [otherType, otherBox] : signs)
        if (otherType != type && Overlap(box, otherBox)) Report(type, "overlaps another sign");
      for (const Box& button : buttons)
        if (Overlap(box, button)) Report(type, "overlaps a button");
      if (lastSigns.contains(type)) CheckStep(type, lastSigns.at(type), box);
    }
    lastSigns = signs;
  }

 private:
  void FindMissing(const std::map<Type, Box>& signs, float cameraAngle) {
    for (const VisibleRange& range : visibleRanges) {
      const bool isVisible = std::abs(DeltaAngle(std::abs(cameraAngle), range.bestAngle)) < range.maxDeviation;
      const bool hasChoice = DPart::GetPartCountForCar(car, range.type) > 1;
      if (isVisible && hasChoice && !signs.contains(range.type)) Report(range.type, "is missing");
    }
  }
  void CheckStep(Type type, const Box& from, const Box& to) {
    constexpr float maxStep = 70;  // pixels that a sign may move while the car turns by one degree
    if (Distance(from.min, to.min) > maxStep) Report(type, "jumps");
  }
  void Report(Type type, const char* fault) {
    const char* const orientation = screenSize.x > screenSize.y ? " in landscape: " : " in portrait: ";
    faults.insert(car->id + orientation + std::string(EnumNames<Type>::Of(type)) + " " + fault);
  }
};

TEST_F(Signs, OfVisiblePartsCanBePressedAtEveryAngle) {
  const auto findButtons = [&] {
    std::vector<Box> boxes;
    for (const Ref<KovraButton>& button : garage->object->All<KovraButton>(Scope::Descendants)) {
      const bool isSign = bool(button->object->Get<CarPartNode>(Scope::Ancestors));
      if (!isSign) boxes.push_back(BoxOnScreen(button->rect));
    }
    return boxes;
  };
  constexpr int fullTurn = 380;  // degrees; a little more than necessary, to compare the first signs again
  for (const char* id : {"chevelle", "focus"})
    for (const Vector2& screenSize : {landscapeScreen, portraitScreen}) {
      OpenWorkshop(Car(id), screenSize);
      for (const float tilt : {-30.f, 30.f}) {
        Tilt(tilt);
        SignChecker checker{Car(id), screenSize, findButtons()};
        Turn(fullTurn, [&] { checker.Check(SignBoxes(), CameraAngle()); });
        EXPECT_THAT(checker.faults, testing::IsEmpty());
      }
      Close(*CarPopup());
    }
}

}  // namespace
