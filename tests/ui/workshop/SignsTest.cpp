#include "engine/core/Value.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/CarPartNode.h"
#include "ui/workshop/GarageCarViewCustomize.h"
using namespace engine;
using Type = DPart::ePartType;

namespace {

// A car in the workshop that the player turns with a finger.
struct Signs : Interface {
  Signs() : Interface(false) {
    screens->SetEnabled(false);
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  }
  void Open(Row<DCar> car) {
    bool isNew = false;
    const std::string look = car->GetDefaultSerializedDescriptor();
    Storage::User().GarageData().ParseCar("own", ReadJson("{\"name\": \"" + car->id + "\", \"display\": \"" + look + "\"}"), isNew);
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
  template <class F> void Turn(int degrees, F look) {
    const float degree = std::max(DeviceConfigurator::Dpi(), 1.f) / 55;  // in pixels
    Vector2 finger(500, 800);
    Input::TouchDown(0, finger);
    world::Frames(2);
    for (int i = 0; i < std::abs(degrees); ++i) {
      finger.x += degrees > 0 ? degree : -degree;
      Input::TouchMove(0, finger);
      world::Frames(1);
      look();
    }
    Input::TouchUp(0);
    world::Play(1);
  }
  void Tilt(float degrees) {
    Input::TouchDown(0, {500, 800});
    world::Frames(2);
    Input::TouchMove(0, {500, 800 - degrees * std::max(DeviceConfigurator::Dpi(), 1.f) / 55});
    world::Frames(2);
    Input::TouchUp(0);
    world::Play(2);
  }
  static Box PlaceOf(SceneObject& object) {
    const RectTransform& rect = RectOf(object);
    return {rect.ToScreen()(rect.Rect().min), rect.ToScreen()(rect.Rect().max)};
  }
  std::map<Type, Box> Pressable() {
    std::map<Type, Box> boxes;
    for (const Ref<CarPartNode>& node : garage->object->All<CarPartNode>(Scope::Descendants))
      boxes[node->Data()->partType] = PlaceOf(*node->object->FindDescendant("Content"));
    return boxes;
  }
  std::vector<Box> Buttons() {
    std::vector<Box> boxes;
    for (const Ref<KovraButton>& button : garage->object->All<KovraButton>(Scope::Descendants))
      if (!button->object->Get<CarPartNode>(Scope::Ancestors)) boxes.push_back(PlaceOf(*button->object));
    return boxes;
  }
  Ref<GarageCarView> garage;
};

bool Overlap(const Box& a, const Box& b) {
  const Vector2 common = a.Intersection(b).Size();
  return common.x > 1 && common.y > 1;
}

// The camera angle that shows a type of part best, in degrees from the nose, and the distance from it within which the part has to
// have a sign.
struct ScreenSnapshot {
  Type type;
  float bestAngle, maxDistance;
};
constexpr ScreenSnapshot sights[] = {{Type::Front, 0, 75}, {Type::Rear, 180, 75}, {Type::Side, 90, 65}, {Type::Rim, 90, 65},
    {Type::Hood, 0, 95}, {Type::Wing, 180, 95}, {Type::Paint, 0, 181}, {Type::Decal, 0, 181}};

}  // namespace

TEST_F(Signs, OfVisiblePartsCanBePressedAtEveryAngle) {
  std::set<std::string> faults;
  const auto check = [&](Row<DCar> car, const Vector2& size, const std::vector<Box>& buttons, const std::map<Type, Box>& before) {
    const auto fault = [&](const std::string& what, Type type) {
      faults.insert(car->id + (size.x > size.y ? " lying: " : " upright: ") + what + std::string(EnumNames<Type>::Of(type)));
    };
    const std::map<Type, Box> signs = Pressable();
    for (const ScreenSnapshot& sight : sights)
      if (std::abs(DeltaAngle(std::abs(CameraAngle()), sight.bestAngle)) < sight.maxDistance && !signs.contains(sight.type) &&
          DPart::GetPartCountForCar(car, sight.type) > 1)
        fault("nothing to press for ", sight.type);
    for (auto& [type, box] : signs) {
      if (box.min.x < 0 || box.min.y < 0 || box.max.x > size.x || box.max.y > size.y) fault("outside: ", type);
      for (auto& [other, its] : signs)
        if (other != type && Overlap(box, its)) fault("over another: ", type);
      if (std::ranges::any_of(buttons, [&](const Box& button) { return Overlap(box, button); })) fault("over a button: ", type);
      if (before.contains(type) && Distance(before.at(type).min, box.min) > 70) fault("jumps: ", type);
    }
    return signs;
  };
  for (const char* id : {"chevelle", "focus"}) {
    const Row<DCar> car = Data_Cars::car().Item(id);
    for (const Vector2& size : {Vector2(1920, 1080), Vector2(1080, 1920)}) {
      engine::Screen::SetDeviceSize(int(size.x), int(size.y));
      world::Play(.5);
      Open(car);
      for (const float tilt : {-30.f, 30.f}) {
        Tilt(tilt);
        std::map<Type, Box> before;
        const std::vector<Box> buttons = Buttons();
        Turn(380, [&] { before = check(car, size, buttons, before); });
      }
      popups->GetPopupInstance(UIPopupType::Garage_Car)->ClosePopup();
      world::Play(1);
    }
  }
  EXPECT_THAT(faults, testing::IsEmpty());
}

TEST_F(Signs, LeaveTheWholeCarInView) {
  for (const Vector2& size : {Vector2(1920, 1080), Vector2(1080, 1920)}) {
    engine::Screen::SetDeviceSize(int(size.x), int(size.y));
    world::Play(.5);
    Open(Data_Cars::car().chevelle());
    const Ref<GarageViewManager> workshop = garage->CarView()->CustomizeGarageView();
    for (int turn = 0; turn < 8; ++turn) {
      Turn(45, [] {});
      world::Play(1);
      for (const Vector3& corner : workshop->Vehicle()->Data.collisionCorners) {
        const float x = workshop->Camera()->WorldToViewport(workshop->Vehicle()->object->Transform()->TransformPoint(corner)).x;
        EXPECT_GT(x, 0) << size.x << " wide, from " << CameraAngle() << ": " << x;
        EXPECT_LT(x, 1) << size.x << " wide, from " << CameraAngle() << ": " << x;
      }
    }
    popups->GetPopupInstance(UIPopupType::Garage_Car)->ClosePopup();
    world::Play(1);
  }
}

TEST_F(Signs, ShowTheSideThatThePlayerLooksAt) {
  Open(Data_Cars::car().civic());
  for (const int side : {90, -90}) {
    Turn(int(DeltaAngle(CameraAngle(), float(side) * .5f)), [] {});  // from the front, slightly to this side
    const Box sign = Pressable().at(Type::Side);
    Tap(sign.Center());
    world::Play(3);
    EXPECT_EQ(garage->CustomizeView()->CurrentState(), GarageCarViewCustomize::State::Parts);
    EXPECT_NEAR(CameraAngle(), side, 30);
    garage->CustomizeView()->GoBack();
    world::Play(3);
    const Vector3 middle = garage->CarView()->CustomizeGarageView()->Camera()->object->Parent()->Transform()->LocalPosition();
    EXPECT_LT(std::abs(middle.x) + std::abs(middle.z), .05f) << "the whole car is looked at again";
  }
}

TEST_F(Signs, GiveWayToTheListWhileTheCarSlidesAside) {
  engine::Screen::SetDeviceSize(1920, 1080);
  world::Play(.5);
  Open(Data_Cars::car().chevelle());
  const Ref<GarageViewManager> workshop = garage->CarView()->CustomizeGarageView();
  const auto place = [&] { return workshop->Camera()->WorldToViewport(workshop->Vehicle()->CenterWorld()).x; };
  const float before = place();
  Tap(Pressable().at(Type::Side).Center());
  float last = before, widest = 0;
  for (int i = 0; i < 150; ++i) {
    widest = std::max(widest, std::abs(place() - last));
    last = place();
    world::Frames();
  }
  EXPECT_LT(last, before - .1f);
  EXPECT_LT(widest, .06f);
}
