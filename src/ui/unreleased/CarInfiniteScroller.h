#pragma once
#include "toolkit/lists/InfiniteScrollers.h"
#include "ui/garage/GarageVehicleLoader.h"

namespace engine {
class Camera;
}

// A car in a CarInfiniteScroller. Its data in the list is the car's look, from which the vehicle is built in the background.
class Car3DScrollerItem : public BaseScrollerItem {
 public:
  using SharedDescriptor = engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>;
  // Despite its name, only begins to build the car. No-op if the look is unchanged.
  void SetCarVisualsImmediately(SharedDescriptor descriptor);
  // Makes the car look locked if the player can't drive it yet. Also applies to cars that the item shows later.
  void SetLockedVisualsBasedOnLevel();
  void SetReflections(bool isVisible);  // a reflection appears with the next car that is built
  // layer: the render layer; negative for the default of vehicles. camera: the one that the car's lights face
  void SetLayerAndCamera(int layer, engine::Ref<engine::Camera> camera);

  bool IsLoadingCar() const { return loader && loader->IsLoading(); }
  Row<DCar> CarData() const { return loader ? loader->CarData() : nullptr; }
  // Returns null until the car is built.
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const { return loader ? loader->Vehicle() : nullptr; }
  engine::Vector3 CameraPivotOffset() const { return loader ? loader->CameraPivotOffset() : engine::Vector3Zero; }

 protected:
  void InitData() override { SetCarVisualsImmediately(Data<SharedDescriptor>()); }
  void UnloadData() override {
    if (loader) loader->Unbind();
  }

 private:
  void OnVehicleLoaded(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  void LockIfRequired();
  GarageVehicleLoader& Loader();  // creates the loader if necessary, since an item gets its look before it is active

  engine::Ref<GarageVehicleLoader> loader;
  engine::Ref<engine::Camera> carCamera;
  bool showReflections = false;
  bool canLockVisuals = false;  // see SetLockedVisualsBasedOnLevel
};

// Not used by the game yet. A row of cars side by side, of which only a few exist at a time.
class CarInfiniteScroller : public InfiniteSwipeScroller {
 public:
  // ---- for all cars, see Car3DScrollerItem
  void SetReflections(bool isVisible);
  void SetLockedVisualsBasedOnLevel();
  void SetLayerAndCamera(int layer, engine::Ref<engine::Camera> camera);

  // ---- single cars
  int GetIndexOfCar(Row<DCar> wantedCar, int fallback) const;  // fallback: returned if the car isn't in the row
  void SetCarAtIndex(int index, Car3DScrollerItem::SharedDescriptor descriptor);
  void Declare(engine::Declaration& d) override;

 protected:
  void SetPosition(engine::Ref<BaseScrollerItem> item, int index) override;

 private:
  template <class F> void ForEachCar(F action) {
    for (auto& item : items)
      if (const auto car = item.template As<Car3DScrollerItem>()) action(*car);
  }

  engine::Vector3 scrollOffsetPosition{-3.5f, 0, 0};  // m from one car to the next
  engine::Vector3 objectRotation{0, -25, 0};          // degrees, of each car
  bool showCarReflections = false;
};
