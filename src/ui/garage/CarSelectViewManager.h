#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "toolkit/framework/Transition.h"
#include "ui/garage/CameraGesture.h"
#include "ui/garage/GarageEnviroBase.h"
#include "ui/garage/GarageVehicleLoader.h"

class GarageViewManager;
class KovraButton;

// The showroom: cars in a long row, of which only the selected one is loaded. The camera moves to it, and circles it while the
// player drags. The workshop lies behind it, where a copy of the car is edited.
//   CarSelectViewManager.cpp          selection of cars, and the workshop
//   CarSelectViewManagerCamera.cpp    the camera, and what lies over the picture
class CarSelectViewManager : public GarageEnviroBase {
 public:
  struct ViewSettings {
    std::string BackdropName;   // "" keeps the present one
    int EnvironmentLayer = -1;  // -1 for the default
    int VehicleLayer = -1;      // -1 for the default
    bool LoadCustomizationEnvironment = false;
  };
  engine::Routine SetupAsync(ViewSettings settings);
  void Setup(const std::string& backdropName, int environmentLayer, int vehicleLayer);  // synchronous, without the workshop
  void SetAutoUpdate(bool to) { autoUpdate = to; }                                      // false: the camera stands still
  void SetRenderTextureTarget(engine::Ref<engine::RenderTexture> texture);              // null stops the drawing

  // ---- selection
  using Descriptors = std::vector<engine::Shared<Descriptor>>;
  void SetCars(Descriptors list, int initialSelectionIndex);  // initialSelectionIndex: -1 for the last car
  void GotoCar(int index, Transition transition);             // clamped to the list
  void GotoCar(Row<DCar> car, Transition transition);         // selects the first one if the car isn't in the list
  void ChangeCar(int steps, Transition transition);           // no-op beyond the ends of the list
  int CurrentIndex() const { return currentIndex; }
  engine::Ref<GarageVehicleLoader> CarView() const { return carView; }
  engine::Ref<KovraEngine::Vehicles::Vehicle> GetCurrentVehicle() const { return carView->Vehicle(); }
  bool IsCurrentCarLoaded() const { return !carView->IsLoading() && carView->Vehicle(); }
  engine::Event<> CarLoadStarted;
  engine::Event<> CarLoadCompleted;  // not sent after a failure
  engine::Event<int> CarChanged;     // index of the selected car

  // spacing: m from one car to the next. angles: degrees. Both apply from the next car on.
  void SetCarPositioning(engine::Vector3 spacing, engine::Vector3 angles);
  void SetCameraPositionAndRotation(engine::Vector3 localPosition, engine::Vector3 localAngles);
  void SetCameraFOV(float fov);
  void ResetCamera();
  bool IsScrolling() const;  // true while the camera moves to another car
  // Returns the centre of the car, in pixels of the render texture.
  engine::Vector3 GetCurrentVehicleScreenPosition(engine::Vector3 worldOffset) const;
  void SetScrollButtons(engine::Ref<KovraButton> left, engine::Ref<KovraButton> right);
  void SetScrollButtonVisibleStates(bool visible);  // true: shows those that lead to another car
  void SetCarNotDriveableIndicatorVisible(bool visible, Transition transition);

  // ---- pointers, passed on by the interface
  void OnDragStart();
  void OnDrag();
  void OnDragStop();

  // ---- the workshop
  // Returns null if cars can't be customised here.
  engine::Ref<GarageViewManager> CustomizeGarageView() const { return customizeGarageView; }
  bool IsInCustomizationMode() const { return inCustomizationMode; }
  engine::Routine EnterCustomizationMode();     // stays in the showroom if there is no car to edit
  void ExitCustomizationMode(bool hasNewLook);  // hasNewLook: applies the edited look to the car at once

  void SetVehicleLayer() override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine ShowCar(engine::Shared<Descriptor> descriptor, Transition transition);
  void OnVehicleLoaded(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  void LookAtCar(Transition transition);
  engine::Routine LockInputWhileMoving();
  void ShowWorkshop(bool visible);

  void MovePivot();
  void UpdateSpin();
  void Zoom();
  void Turn();
  void AttachCameraTo(engine::Ref<engine::SceneObject> pivot);
  void SetIndicatorAlpha(float alpha);

  engine::Ref<GarageVehicleLoader> carView;
  engine::Ref<engine::SceneObject> cameraPivotSpinCar;        // the player turns the camera about it
  engine::Ref<engine::SceneObject> carNotDriveableIndicator;  // the sign over the car; optional
  engine::Ref<KovraButton> arrowLeft;
  engine::Ref<KovraButton> arrowRight;
  engine::Ref<engine::RenderTexture> renderTextureTarget;

  Descriptors vehicleDescriptorList;           // the cars' looks
  int currentIndex = 0;                        // of the selected car
  engine::Vector3 carSpacing{-4.5f, 0, 0};     // m from one car to the next
  engine::Vector3 carRotation{0, -29.57f, 0};  // degrees, of each car
  engine::Ref<engine::RunningRoutine> showRoutine;
  bool autoUpdate = false;  // false: the camera stands still
  bool setupComplete = false;
  bool respondToInput = true;  // false while the camera moves to another car

  // ---- the camera. Positions in m, angles in degrees
  engine::Vector3 pivotTarget{0};         // the point at which the camera shall look
  engine::Vector3 pivotTargetCurrent{0};  // eases towards pivotTarget; a new car sets both
  engine::Vector3 pivotPoint{0};          // the point at which the camera looks; follows pivotTargetCurrent
  engine::Vector3 cameraInitialLocalPosition{0};
  float cameraDistanceScale = 1;  // factor of the distance, for a car that would exceed the picture
  float cameraInitialFOV = 40;
  float cameraCurrentFOV = 40;
  float cameraTargetFOV = 40;
  engine::Vector3 cameraSpinPivotAngle{0};  // by which the player has turned the camera
  engine::Vector3 cameraSpinPivotAngleTarget{0};
  engine::Vector3 dragStartAngle{0};
  CameraGesture gesture;

  // ---- the sign over a car that can't be driven
  bool indicatorVisible = false;
  bool indicatorWasVisible = false;  // when the drag began
  float indicatorAlpha = 0;
  engine::Owned<engine::Material> indicatorMaterial;
  engine::Ref<engine::Tween> indicatorFade;

  // ---- the workshop
  engine::Ref<GarageViewManager> customizeGarageView;
  KovraEngine::Vehicles::VehicleBuilder::Task customizationVehicleBuildTask;
  bool inCustomizationMode = false;
};
