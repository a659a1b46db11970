/*
 * Checks a scrolling row of 3D cars that builds just the cars near the focused one, and the
 * spinner shown while a car is being built. The fixture makes the row from a small template, fills
 * it with nine looks and lets it settle. The tests then move the focus or replace a car, play on,
 * and compare a text that lists the built cars by position.
 */
#include "core/Layers.h"
#include "game/data/sheets/cars/car.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/unreleased/GarageCarLoadingSpinner.h"

using namespace engine;
using namespace world;

namespace {

// A row of nine cars, of which four exist at a time.
struct CarRow : BareInterface {
  CarRow() {
    Templates::SetText("test/cars",
        R"({
          "rect": ["center", 0, 0, 600, 200],
          "CarInfiniteScroller": { "liveItems": 4, "horizontal": true, "showCarReflections": true },
          "children": {
            "Contents": {
              "rect": ["left", 0, 0, 600, 200],
              "children": { "ItemTemplate": { "rect": ["left", 0, 0, 100, 200], "Car3DScrollerItem": {} } }
            }
          }
        })");
    row = Templates::Make("test/cars", screens->Canvas()->object)->Get<CarInfiniteScroller>();
    row->SetLayerAndCamera(Layers::UI, nullptr);
    std::vector<Car3DScrollerItem::SharedDescriptor> looks;
    // The order sets the positions that the tests expect: civic is 0, challenger1970 is 5 and
    // buick is 8.
    for (const char* id : {"civic", "gtx", "escort", "supra", "nemesis", "challenger1970", "focus", "integra", "buick"})
      looks.push_back(Look(id));
    row->SetData(looks);
    Play(2);
  }

  static Row<DCar> Car(const std::string& id) { return Data_Cars::car().Item(id); }
  static Car3DScrollerItem::SharedDescriptor Look(const std::string& id) { return Car(id)->GetDefaultDescriptor(); }

  std::string BuiltCars() const {  // lists the cars that are built, with their positions in the row
    // Sorted by position, so the text doesn't depend on the order in which the row keeps its
    // items.
    std::map<int, std::string> carsByPosition;
    for (auto& item : row->Items()) {
      const Ref<KovraEngine::Vehicles::Vehicle> car = item.As<Car3DScrollerItem>()->Vehicle();
      if (!car) continue;
      constexpr float carDistance = 3.5f;  // m, as CarInfiniteScroller::scrollOffsetPosition; the row continues to the left
      // The sign is turned because x falls along the row. A car at x = -7 has the distance 7, and
      // 7 / 3.5 gives position 2. Rounding absorbs small offsets.
      const float distance = -item->object->Transform()->LocalPosition().x;
      // Appends instead of assigning, so two cars at the same place both appear in the text and
      // one can't hide the other.
      carsByPosition[int(std::lround(distance / carDistance))] += car->CarData->id;
    }
    std::string text;
    for (auto& [position, car] : carsByPosition) text += (text.empty() ? "" : ", ") + std::to_string(position) + " " + car;
    return text;
  }

  static size_t CountVehicles() {
    // Inactive vehicles count too, so a car that was hidden but not removed is noticed.
    return SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>(engine::Inactive::Include).size();
  }

  Ref<CarInfiniteScroller> row;
};

}  // namespace

TEST_F(CarRow, BuildsTheCarsAroundTheFocusedOne) {
  EXPECT_EQ(BuiltCars(), "0 civic, 1 gtx, 2 escort, 3 supra");
  EXPECT_EQ(CountVehicles(), 4u);
  // The focus moves to position 5, and the four live items then cover 3 to 6: two cars before the
  // focused one and one after it.
  row->FocusOnItem(row->GetIndexOfCar(Car("challenger1970"), /*fallback=*/-1));
  Play(2);
  EXPECT_EQ(BuiltCars(), "3 supra, 4 nemesis, 5 challenger1970, 6 focus");
  EXPECT_EQ(CountVehicles(), 4u);
}

TEST_F(CarRow, ACarCanBeReplaced) {
  const int escortIndex = row->GetIndexOfCar(Car("escort"), /*fallback=*/-1);
  row->SetCarAtIndex(escortIndex, Look("focus"));
  Play(1);
  EXPECT_EQ(BuiltCars(), "0 civic, 1 gtx, 2 focus, 3 supra");
  // No escort is left in the row, so the search returns the fallback.
  EXPECT_EQ(row->GetIndexOfCar(Car("escort"), /*fallback=*/-1), -1);
  const int indexBeyondTheEnd = 40;
  // The row has nine cars, so index 40 doesn't exist. The call has to leave the row as it was.
  row->SetCarAtIndex(indexBeyondTheEnd, Look("gtx"));
  Play(1);
  EXPECT_EQ(BuiltCars(), "0 civic, 1 gtx, 2 focus, 3 supra");
}

TEST_F(CarRow, ASpinnerTurnsWhileACarIsBuilt) {
  // The game has no template for the spinner yet.
  Templates::SetText("test/wait",
      R"({
        "rect": ["center", 0, 0, 90, 90],
        "active": false,
        "GarageCarLoadingSpinner": { "image": "Ring" },
        "children": { "Ring": { "rect": "fill", "Image": {} } }
      })");
  auto spinner = Templates::Make("test/wait", screens->Canvas()->object)->Get<GarageCarLoadingSpinner>();
  int loaded = 0;
  const Callback<> countLoaded(spinner.Get(), [&] { ++loaded; });
  const auto show = [&] { spinner->SetScrollItem(row->GetItem<Car3DScrollerItem>(1), countLoaded); };

  show();
  // The car was built by the fixture, so the callback runs during the call, without a frame in
  // between.
  EXPECT_EQ(loaded, 1);
  EXPECT_FALSE(spinner->object->IsActive()) << "the spinner turns for a car that is already there";

  row->SetCarAtIndex(1, Look("buick"));
  // Called right after the replacement, before any time is played, so that the new car can't be
  // finished yet.
  show();
  EXPECT_EQ(loaded, 1);
  EXPECT_TRUE(spinner->object->IsActive());
  Play(2);
  // The second callback comes when the car is built, and the spinner has to hide by then.
  EXPECT_EQ(loaded, 2);
  EXPECT_FALSE(spinner->object->IsActive());
}
