/*
 * Builds the cars of a swipeable row and applies the row's settings to them. A look goes from the
 * list's data to an item and on to its loader, and OnVehicleLoaded() applies wheels, camera,
 * lights, reflection and lock once the vehicle exists. Since building takes time, an item
 * remembers camera, reflection and lock, so that they can be set before its car is there.
 */
#include "ui/unreleased/CarInfiniteScroller.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace engine;

REGISTER(Car3DScrollerItem);
REGISTER(CarInfiniteScroller);

// ---- a car

GarageVehicleLoader& Car3DScrollerItem::Loader() {
  // The callback is registered together with the creation of the loader, so a built car is
  // reported once, however often Loader() is called.
  if (!loader) {
    loader = object->Add<GarageVehicleLoader>();
    loader->LoadCompleted.Add<&Car3DScrollerItem::OnVehicleLoaded>(this);
  }
  return *loader;
}

void Car3DScrollerItem::SetCarVisualsImmediately(SharedDescriptor descriptor) {
  // Looks are compared by value, so an equal copy doesn't cause a rebuild. HasBoundData() has to
  // come first, since the bound look is dereferenced. A null descriptor doesn't count as shown and
  // goes on to Bind().
  const bool isShownAlready = descriptor && Loader().HasBoundData() && *Loader().Data() == *descriptor;
  if (!isShownAlready) Loader().Bind(descriptor);
}

void Car3DScrollerItem::OnVehicleLoaded(Ref<KovraEngine::Vehicles::Vehicle> car) {
  if (!car) return;
  car->Visuals()->SetStyledFrontWheelsAngle(KovraEngine::Vehicles::WheelPose::Right);
  car->SetLightsCamera(carCamera);
  car->SetLightsEnabled(true);
  if (showReflections) car->CreateReflection();
  LockIfRequired();
}

void Car3DScrollerItem::SetReflections(bool isVisible) {
  showReflections = isVisible;
  if (Vehicle() && !isVisible) Vehicle()->DestroyReflection();  // a reflection only appears with the next car that is built
}

void Car3DScrollerItem::SetLayerAndCamera(int layer, Ref<Camera> camera) {
  carCamera = camera;
  Loader().SetLayer(layer < 0 ? Layers::Vehicle : layer);
  if (Vehicle()) Vehicle()->SetLightsCamera(camera);
}

void Car3DScrollerItem::SetLockedVisualsBasedOnLevel() {
  canLockVisuals = true;
  LockIfRequired();
}

// One of three reasons is enough. The mission's car isn't compared with this one, so during a
// mission that lends a car, every car counts as drivable.
static bool CanDriveCar(Row<DCar> car) {
  const Shared<MissionData> mission = Storage::User().ProgressData().currentMission;
  const bool isLentByMission = mission && mission->LoansCar();
  const bool isInGarage = Storage::User().GarageData().IsCarInGarage(car, LoanedCars::Include);
  return car->HasUserLevelUnlockBeenMet() || isInGarage || isLentByMission;
}

void Car3DScrollerItem::LockIfRequired() {
  // Runs both when the lock is requested and when a car is built; whichever comes second does the
  // work.
  if (!canLockVisuals || !Vehicle()) return;
  if (!CanDriveCar(CarData())) Vehicle()->Visuals()->SetLockedVisuals();  // lasts until the car is built again
}

// ---- the row

void CarInfiniteScroller::Declare(Declaration& d) {
  InfiniteSwipeScroller::Declare(d);
  FIELD(scrollOffsetPosition);
  FIELD(objectRotation);
  FIELD(showCarReflections);
}

void CarInfiniteScroller::SetPosition(Ref<BaseScrollerItem> item, int index) {
  // With the default offset, index 2 lies at x = -7 m and index -1 at x = 3.5 m.
  item->object->Transform()->SetLocalPosition(scrollOffsetPosition * float(index));
  item->object->Transform()->SetLocalEulerAngles(objectRotation);
  // Passed on at each placement, so that items created after SetReflections() get the setting too.
  if (const auto car = item.As<Car3DScrollerItem>()) car->SetReflections(showCarReflections);
}

void CarInfiniteScroller::SetReflections(bool isVisible) {
  showCarReflections = isVisible;
  ForEachCar([isVisible](Car3DScrollerItem& car) { car.SetReflections(isVisible); });
}

void CarInfiniteScroller::SetLockedVisualsBasedOnLevel() {
  ForEachCar([](Car3DScrollerItem& car) { car.SetLockedVisualsBasedOnLevel(); });
}

void CarInfiniteScroller::SetLayerAndCamera(int layer, Ref<Camera> camera) {
  if (items.empty()) ManualStart();  // otherwise the items would only be created in the first frame
  ForEachCar([&](Car3DScrollerItem& car) { car.SetLayerAndCamera(layer, camera); });
}

// Entries without a look are skipped, and the first of several equal cars is found.
int CarInfiniteScroller::GetIndexOfCar(Row<DCar> wantedCar, int fallback) const {
  const auto found = std::ranges::find_if(data, [wantedCar](const ScrollerData& entry) {
    const auto descriptor = entry.As<Car3DScrollerItem::SharedDescriptor>();
    return descriptor && descriptor->CarData() == wantedCar;
  });
  return found == data.end() ? fallback : int(found - data.begin());
}

void CarInfiniteScroller::SetCarAtIndex(int index, Car3DScrollerItem::SharedDescriptor descriptor) {
  // Also ignores a negative fallback from GetIndexOfCar(), such as -1.
  if (index < 0 || size_t(index) >= data.size()) return;
  data[size_t(index)] = descriptor;
  // An item may not exist for this index at the moment; the list then still holds the new look.
  if (const Ref<BaseScrollerItem> item = GetItem(index)) item->SetData(descriptor);
}
