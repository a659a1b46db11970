#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "ui/garage/GarageVehicleLoader.h"
#include "ui/garage/OrbitCameraScene.h"

class GarageViewManager;
class KovraButton;

// The showroom: cars in a long row, of which only the selected one is loaded. The workshop lies behind it, where a copy of the car
// is edited.
class CarSelectViewManager : public OrbitCameraScene {
 public:
  struct ViewSettings {
    std::string BackdropName;             // name of the backdrop to load; "" keeps the present one, as the game always does
    std::optional<int> EnvironmentLayer;  // none for the usual layer: see SetLayer
    std::optional<int> VehicleLayer;
    bool LoadCustomizationEnvironment = false;  // the workshop
  };
  engine::Routine SetupAsync(ViewSettings settings);
  void SetAutoUpdate(bool to) { autoUpdate = to; }                          // true lets the camera move; needs SetCars first
  void SetRenderTextureTarget(engine::Ref<engine::RenderTexture> texture);  // null stops the drawing

  // ---- the selected car
  using Descriptors = std::vector<engine::Shared<Descriptor>>;
  void SetCars(Descriptors list, int initialSelectionIndex);  // initialSelectionIndex: -1 for the last car
  void GotoCar(int index, Transition transition);             // clamped to the list
  void GotoCar(Row<DCar> car, Transition transition);         // selects the first car if `car` isn't in the list
  void ChangeCar(int steps, Transition transition);           // no-op beyond the ends of the list
  // spacing: m from one car to the next. angles: degrees. Applied to each car when it is loaded.
  void SetCarPositioning(engine::Vector3 spacing, engine::Vector3 angles);
  int CurrentIndex() const { return currentIndex; }
  engine::Ref<GarageVehicleLoader> CarView() const { return carView; }  // not a view: builds the selected car, and holds it
  engine::Ref<KovraEngine::Vehicles::Vehicle> GetCurrentVehicle() const { return carView->Vehicle(); }
  bool IsCurrentCarLoaded() const { return !carView->IsLoading() && carView->Vehicle(); }
  // Returns the position of the car's centre plus the offset (m), in pixels of the render texture.
  engine::Vector3 GetCurrentVehicleScreenPosition(engine::Vector3 worldOffset) const;
  engine::Event<> CarLoadStarted;
  engine::Event<> CarLoadCompleted;  // not sent after a failure, unlike LoadCompleted of CarView
  engine::Event<int> CarChanged;     // index of the selected car
  void SetCarNotDriveableIndicatorVisible(bool visible, Transition transition);  // a sign over a car that can't be driven

  // ---- what lies over the picture
  void SetScrollButtons(engine::Ref<KovraButton> left, engine::Ref<KovraButton> right);
  void SetScrollButtonVisibleStates(bool visible);  // true: shows the buttons that lead to another car

  // ---- pointers, passed on by the interface
  void OnDragStart();
  void OnDrag();
  void OnDragStop();

  // ---- the workshop
  engine::Ref<GarageViewManager> CustomizeGarageView() const { return customizeGarageView; }  // null if it isn't loaded
  bool IsInCustomizationMode() const { return inCustomizationMode; }
  engine::Routine EnterCustomizationMode();     // stays in the showroom if no car is loaded
  void ExitCustomizationMode(bool hasNewLook);  // hasNewLook: applies the edited look to the car at once

  void SetVehicleLayer() override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void Setup(const std::string& backdropName, int environmentLayer, int vehicleLayer);  // synchronous, without the workshop

 private:
  engine::Routine ShowCar(engine::Shared<Descriptor> descriptor, Transition transition);
  void OnVehicleLoaded(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  void LookAtCar(Transition transition);
  engine::Routine LockInputWhileMoving();
  void ShowWorkshop(bool visible);
  void SetIndicatorAlpha(float alpha);

  // The camera stands still until both are true.
  bool setupComplete = false;
  bool autoUpdate = false;
  engine::Ref<engine::RenderTexture> renderTextureTarget;

  // ---- the selected car
  Descriptors vehicleDescriptorList;  // the cars' looks
  int currentIndex = 0;
  engine::Ref<GarageVehicleLoader> carView;
  engine::Ref<engine::RunningRoutine> showRoutine;
  bool respondToInput = true;                  // false: ignores the player's fingers, while the camera moves to another car
  engine::Vector3 carSpacing{-4.5f, 0, 0};     // m from one car to the next
  engine::Vector3 carRotation{0, -29.57f, 0};  // degrees, of each car
  engine::Ref<KovraButton> arrowLeft;
  engine::Ref<KovraButton> arrowRight;

  // ---- the sign over a car that can't be driven, called an indicator in names
  engine::Ref<engine::SceneObject> carNotDriveableIndicator;  // optional
  bool indicatorVisible = false;
  bool indicatorWasVisible = false;  // value of indicatorVisible when the drag began
  float indicatorAlpha = 0;
  engine::Owned<engine::Material> indicatorMaterial;
  engine::Ref<engine::Tween> indicatorFade;

  // ---- the workshop
  engine::Ref<GarageViewManager> customizeGarageView;
  KovraEngine::Vehicles::VehicleBuilder::Task customizationVehicleBuildTask;
  bool inCustomizationMode = false;
};
