/*
 * Fills a scroller made from a JSON template with nine car looks, and checks which cars it builds
 * as the focus moves and looks are replaced, and how a spinner follows the loading of one item.
 * The template text has to be set before Make looks it up by name. Tests call Play to give cars
 * time to be built, then read the row through Shown.
 */
#include "core/Layers.h"
#include "core/Timers.h"
#include "game/data/sheets/cars/car.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/garage/Car3DScroller.h"
using namespace engine;
using namespace world;

namespace {

// Nine cars, of which four are there at a time.
struct CarRow : Interface {
  CarRow() : Interface(false) {
    screens->SetEnabled(false);
    Templates::SetText("test/cars",
        R"({ "rect": ["center", 0, 0, 600, 200], "CarInfiniteScroller": { "liveItems": 4, "horizontal": true, "showCarReflections": true },
      "children": { "Contents": { "rect": ["left", 0, 0, 600, 200], "children": { "ItemTemplate": { "rect": ["left", 0, 0, 100, 200], "Car3DScrollerItem": {} } } } } })");
    row = Templates::Make("test/cars", screens->Canvas()->object)->Get<CarInfiniteScroller>();
    row->SetLayerAndCamera(Layers::UI, nullptr);
    std::vector<Car3DScrollerItem::SharedDescriptor> looks;
    for (const char* id : {"civic", "gtx", "escort", "supra", "nemesis", "challenger1970", "focus", "integra", "buick"})
      looks.push_back(Look(id));
    row->SetData(looks);
    Play(2);
  }
  static Row<DCar> Car(const std::string& id) { return Data_Cars::car().Item(id); }
  static Car3DScrollerItem::SharedDescriptor Look(const std::string& id) { return Car(id)->GetDefaultDescriptor(); }
  std::string Shown() const {  // by place
    std::map<float, std::string> all;
    for (auto& item : row->Items())
      if (const auto car = item.As<Car3DScrollerItem>(); car->Vehicle())
        all[-item->object->Transform()->LocalPosition().x / 3.5f] += car->Vehicle()->CarData->id;
    std::string text;
    for (auto& [place, car] : all) text += std::to_string(int(std::lround(place))) + " " + car + ", ";
    return text;
  }
  Ref<CarInfiniteScroller> row;
};

}  // namespace

TEST_F(CarRow, BuildsTheCarsAroundTheFocusedOne) {
  EXPECT_EQ(Shown(), "0 civic, 1 gtx, 2 escort, 3 supra, ");
  // Counts inactive vehicles too, so a car that was merely hidden would show up here.
  EXPECT_EQ(SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>(engine::Inactive::Include).size(), 4u);
  // The car has index 5, and the four live places become 3 to 6: two before it and one after. At
  // index 0 nothing can precede, so they were 0 to 3.
  row->FocusOnItem(row->GetIndexOfCar(Car("challenger1970"), -1));
  Play(2);
  EXPECT_EQ(Shown(), "3 supra, 4 nemesis, 5 challenger1970, 6 focus, ");
  row->SetCarAtIndex(5, Look("gtx"));
  Play(1);
  EXPECT_EQ(Shown(), "3 supra, 4 nemesis, 5 gtx, 6 focus, ");
  EXPECT_EQ(row->GetIndexOfCar(Car("challenger1970"), -1), -1);
  row->SetCarAtIndex(40, Look("gtx"));  // no such place
  EXPECT_EQ(SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>(engine::Inactive::Include).size(), 4u);
}

TEST_F(CarRow, ASpinnerTurnsWhileACarIsBuilt) {
  Templates::SetText("test/wait",
      R"({ "rect": ["center", 0, 0, 90, 90], "active": false, "GarageCarLoadingSpinner": { "image": "Ring" }, "children": { "Ring": { "rect": "fill", "Image": {} } } })");
  auto spinner = Templates::Make("test/wait", screens->Canvas()->object)->Get<GarageCarLoadingSpinner>();
  int loaded = 0;
  const auto show = [&] { spinner->SetScrollItem(row->GetItem<Car3DScrollerItem>(1), {spinner.Get(), [&] { ++loaded; }}); };
  show();
  EXPECT_EQ(loaded, 1);
  EXPECT_FALSE(spinner->object->IsActive());  // already loaded
  // No Play follows before show(), so the buick is still being built and the callback has to wait.
  row->SetCarAtIndex(1, Look("buick"));
  show();
  EXPECT_EQ(loaded, 1);
  EXPECT_TRUE(spinner->object->IsActive());
  Play(2);
  EXPECT_EQ(loaded, 2);
  EXPECT_FALSE(spinner->object->IsActive());
}
