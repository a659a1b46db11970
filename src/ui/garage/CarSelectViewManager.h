#pragma once
#include "engine/animation/Tween.h"
#include "ui/garage/GarageEnviroBase.h"
#include "ui/garage/GarageVehicleLoader.h"

class GarageViewManager;
class KovraButton;

// The showroom: cars in a long row, of which only the chosen one is there. The camera glides to it, and circles it while it is
// dragged. Behind it stands the workshop, where a copy of the car is worked on.
//   CarSelectViewManager.cpp          the cars
//   CarSelectViewManagerCamera.cpp    how they are seen
class CarSelectViewManager : public GarageEnviroBase {
 public:
  struct ViewSettings {
    std::string BackdropName;                      // "": what stands there
    int EnvironmentLayer = -1, VehicleLayer = -1;  // -1: the usual ones
    bool LoadCustomizationEnvironment = false;
  };
  engine::Routine SetupAsync(ViewSettings settings);
  void Setup(const std::string& backdropName, int environmentLayer, int vehicleLayer);  // at once, without the workshop
  void SetAutoUpdate(bool to) { autoUpdate = to; }                                      // it moves, and can be moved
  void SetRenderTextureTarget(engine::Ref<engine::RenderTexture> texture);              // none: it isn't drawn

  // ---- which car
  using Looks = std::vector<engine::Shared<Descriptor>>;
  void SetCars(Looks list, int initialSelectionIndex);  // -1: the last one
  void GotoCar(int index, bool immediate);              // beyond the list: its end
  void GotoCar(Row<DCar> car, bool immediate);          // not in the list: its first one
  void ChangeCar(int steps, bool immediate);            // not beyond its ends
  int CurrentIndex() const { return currentIndex; }
  engine::Ref<GarageVehicleLoader> CarView() const { return carView; }
  engine::Ref<KovraEngine::Vehicles::Vehicle> GetCurrentVehicle() const { return carView->Vehicle(); }
  bool IsCurrentCarLoaded() const { return !carView->IsLoading() && carView->Vehicle(); }
  engine::Event<> CarLoadStarted, CarLoadCompleted;  // the second doesn't come when it failed
  engine::Event<int> CarChanged;                     // its index

  // ---- how it is seen
  void SetCarPositioning(engine::Vector3 spacing, engine::Vector3 angles);  // m between two; degrees. For the next one that comes
  void SetCameraPositionAndRotation(engine::Vector3 localPosition, engine::Vector3 localAngles);
  void SetCameraFOV(float fov);
  void ResetCamera();
  bool IsScrolling() const;                                                            // it glides to another car
  engine::Vector3 GetCurrentVehicleScreenPosition(engine::Vector3 worldOffset) const;  // pixels of the picture, of the car's middle
  void SetScrollButtons(engine::Ref<KovraButton> left, engine::Ref<KovraButton> right);
  void SetScrollButtonVisibleStates(bool visible);  // those that lead somewhere
  void SetCarNotDriveableIndicatorVisible(bool visible, bool immediate);

  // ---- pointers, passed on by the interface
  void OnDragStart();
  void OnDrag();
  void OnDragStop();

  // ---- the workshop
  engine::Ref<GarageViewManager> CustomizeGarageView() const { return customizeGarageView; }  // none: cars can't be changed here
  bool IsInCustomizationMode() const { return inCustomizationMode; }
  engine::Routine EnterCustomizationMode();     // stays here when there is no car to work on
  void ExitCustomizationMode(bool hasNewLook);  // the car gets it, and stands there at once

  void SetVehicleLayer() override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine ShowCar(engine::Shared<Descriptor> look, bool immediate);
  void LookAtCar(bool immediate);
  void OnVehicleLoaded(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  engine::Routine HoldInput();
  void GlidePivot();
  void ShowIndicator(float alpha);
  void EaseSpin();
  void HangCameraOn(engine::Ref<engine::SceneObject> pivot);
  void ShowWorkshop(bool on);

  engine::Ref<GarageVehicleLoader> carView;
  engine::Ref<engine::SceneObject> cameraPivotSpinCar, carNotDriveableIndicator;  // the second may be absent
  engine::Ref<KovraButton> arrowLeft, arrowRight;
  engine::Ref<engine::RenderTexture> renderTextureTarget;

  Looks vehicleDescriptorList;
  int currentIndex = 0;
  engine::Vector3 carSpacing{-4.5f, 0, 0}, carRotation{0, -29.57f, 0};  // m; degrees
  engine::Ref<engine::RunningRoutine> showing, holding;
  bool autoUpdate = false, setupComplete = false, respondToInput = true;

  engine::Vector3 pivotTarget{0}, pivotTargetCurrent{0}, pivotPoint{0};  // where it goes, with a soft start; where it is
  engine::Vector3 cameraInitialLocalPosition{0};                         // m
  float cameraBack = 1;  // times its distance, for a car that would leave the picture
  float cameraInitialFOV = 40, cameraCurrentFOV = 40, cameraTargetFOV = 40;                   // degrees
  engine::Vector3 cameraSpinPivotAngle{0}, cameraSpinPivotAngleTarget{0}, dragStartAngle{0};  // degrees
  engine::Vector2 dragStartPos{0};                                                            // pixels
  float lastPinchDelta = 0;
  bool isDragging = false, isPinching = false;
  bool indicatorVisible = false, indicatorWasVisible = false;  // the second: when the drag began
  float indicatorAlpha = 0;
  engine::Owned<engine::Material> indicatorLook;
  engine::Ref<engine::Tween> indicatorFade;

  engine::Ref<GarageViewManager> customizeGarageView;
  KovraEngine::Vehicles::VehicleBuilder::Task customizationVehicleBuildTask;
  bool inCustomizationMode = false;
};
