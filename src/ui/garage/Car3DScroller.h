#pragma once
#include "toolkit/lists/InfiniteScrollers.h"
#include "ui/garage/GarageVehicleLoader.h"

namespace engine {
class Camera;
}

// A car in a row of cars: that of the look which is its entry, built beside the game.
class Car3DScrollerItem : public BaseScrollerItem {
 public:
  using Look = engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>;
  void SetCarVisualsImmediately(Look look);  // the one that it has already changes nothing
  void SetLockedVisualsBasedOnLevel();       // from now on, cars that the player can't have yet look so
  void SetReflections(bool isVisible);
  void SetLayerAndCamera(int layer, engine::Ref<engine::Camera> camera);  // -1: that of vehicles; whom its lamps face

  bool IsLoadingCar() const { return loader && loader->IsLoading(); }
  Row<DCar> CarData() const { return loader ? loader->CarData() : nullptr; }
  // none until it is built
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const { return loader ? loader->Vehicle() : nullptr; }
  engine::Vector3 CameraPivotOffset() const { return loader ? loader->CameraPivotOffset() : engine::Vector3Zero; }

 protected:
  void InitData() override { SetCarVisualsImmediately(Data<Look>()); }
  void UnloadData() override {
    if (loader) loader->Unbind();
  }

 private:
  void OnVehicleLoaded(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  void LockIfRequired();
  GarageVehicleLoader& Loader();  // made with the first need: an item gets its look before it is switched on
  engine::Ref<GarageVehicleLoader> loader;
  engine::Ref<engine::Camera> carCamera;
  bool showReflections = false, canLockVisuals = false;
};

// The row: cars side by side, of which a few are built at a time.
class CarInfiniteScroller : public InfiniteSwipeScroller {
 public:
  void SetReflections(bool isVisible);
  void SetLockedVisualsBasedOnLevel();
  void SetLayerAndCamera(int layer, engine::Ref<engine::Camera> camera);
  int GetIndexOfCar(Row<DCar> wantedCar, int fallback) const;
  void SetCarAtIndex(int index, Car3DScrollerItem::Look look);
  void Declare(engine::Declaration& d) override;

 protected:
  void SetPosition(engine::Ref<BaseScrollerItem> item, int index) override;

 private:
  template <class F> void Each(F call) {
    for (auto& item : items)
      if (const auto car = item.template As<Car3DScrollerItem>()) call(*car);
  }
  engine::Vector3 scrollOffsetPosition{-3.5f, 0, 0}, objectRotation{0, -25, 0};  // m from one to the next; degrees
  bool showCarReflections = false;
};

// Turns while a car of the row is being built, and fades once it is there.
class GarageCarLoadingSpinner : public engine::Component {
 public:
  void SetScrollItem(engine::Ref<Car3DScrollerItem> item, engine::Callback<> carLoaded);  // at once if it isn't loading
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Graphic> image;
  engine::Ref<Car3DScrollerItem> scrollItem;
  engine::Callback<> onCarLoaded;
  float alpha = 0;
};
