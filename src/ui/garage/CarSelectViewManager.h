#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "ui/garage/GarageVehicleLoader.h"
#include "ui/garage/OrbitCameraScene.h"

class GarageViewManager;
class KovraButton;

// The showroom: cars in a long row, of which only the selected one is loaded. It owns a second scene, the workshop, in which the
// player edits a copy of the selected car. The scenes are never visible together.
class CarSelectViewManager : public OrbitCameraScene {
 public:
  struct ViewSettings {
    bool LoadCustomizationEnvironment = false;  // the workshop

    // ---- not set by the game yet
    std::string BackdropName;             // "" keeps the present backdrop
    std::optional<int> EnvironmentLayer;  // nullopt: the usual layer, see SetLayer
    std::optional<int> VehicleLayer;
  };
  engine::Routine SetupAsync(ViewSettings settings);
  void SetRenderTextureTarget(engine::Ref<engine::RenderTexture> texture);  // for both scenes; null stops the drawing
  void SetAutoUpdate(bool to) { autoUpdate = to; }                          // false (the default): the camera stands still

  // ---- the selected car

  using Descriptors = std::vector<engine::Shared<Descriptor>>;              // the cars' looks
  void SetCars(Descriptors looks, int initialSelectionIndex);               // initialSelectionIndex: -1 for the last car
  void SetCarPositioning(engine::Vector3 spacing, engine::Vector3 angles);  // takes effect when the next car is loaded
  void GotoCar(int index, Transition transition);                           // clamped to the list
  void ChangeCar(int steps, Transition transition);                         // no-op beyond the ends of the list
  int CurrentIndex() const { return currentIndex; }
  engine::Ref<GarageVehicleLoader> CarView() const { return carView; }  // not a view: builds the selected car, and holds it
  engine::Ref<KovraEngine::Vehicles::Vehicle> GetCurrentVehicle() const { return carView->Vehicle(); }
  bool IsCurrentCarLoaded() const { return !carView->IsLoading() && carView->Vehicle(); }
  // Returns the position of the car's centre plus the offset (m), in pixels of the render texture.
  engine::Vector3 GetCurrentVehicleScreenPosition(engine::Vector3 worldOffset) const;

  engine::Event<int> CarChanged;  // another car was selected; passes its index
  engine::Event<> CarLoadStarted;
  engine::Event<> CarLoadCompleted;  // not sent after a failure, unlike LoadCompleted of CarView

  // ---- the player's fingers, passed on by the interface

  void OnDragStart();
  void OnDrag();
  void OnDragStop();

  // ---- what lies over the car

  // The buttons that lead to the previous and the next car. They are only shown if there is such a car.
  void SetScrollButtons(engine::Ref<KovraButton> left, engine::Ref<KovraButton> right);
  void SetScrollButtonVisibleStates(bool visible);
  void SetCarNotDriveableIndicatorVisible(bool visible, Transition transition);  // a sign over a car that can't be driven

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
  void GotoCar(Row<DCar> car, Transition transition);  // selects the first car if `car` isn't in the list

 private:
  bool autoUpdate = false;
  engine::Ref<engine::RenderTexture> renderTextureTarget;

  // ---- the selected car
  bool IsBoundTo(const Descriptor& look) const { return carView->HasBoundData() && *carView->Data() == look; }
  engine::Routine ShowCar(engine::Shared<Descriptor> look, Transition transition);
  void OnVehicleLoaded(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  void LookAtCar(Transition transition);
  engine::Vector3 CurrentCarPosition() const { return carSpacing * float(currentIndex); }  // in the row

  Descriptors vehicleDescriptorList;
  int currentIndex = 0;
  engine::Ref<GarageVehicleLoader> carView;
  engine::Ref<engine::RunningRoutine> showRoutine;  // runs ShowCar
  engine::Vector3 carSpacing{-4.5f, 0, 0};          // m from one car to the next
  engine::Vector3 carRotation{0, -29.57f, 0};       // degrees, of each car

  // ---- the player's fingers
  bool AcceptsInput() const { return object->IsActive() && respondToInput; }
  engine::Routine LockInputWhileMoving();
  bool respondToInput = true;  // false while the camera moves to another car

  // ---- what lies over the car. Names call the sign over a car that can't be driven an indicator.
  void SetIndicatorAlpha(float alpha);
  engine::Ref<KovraButton> arrowLeft;  // null until SetScrollButtons is called
  engine::Ref<KovraButton> arrowRight;
  engine::Ref<engine::SceneObject> carNotDriveableIndicator;
  engine::Owned<engine::Material> indicatorMaterial;
  engine::Ref<engine::Tween> indicatorFade;
  float indicatorAlpha = 0;
  bool isIndicatorVisible = false;       // once indicatorFade has ended
  bool isIndicatorHiddenByDrag = false;  // the sign appears again when the drag ends

  // ---- the workshop
  engine::Routine LoadWorkshop();
  void ShowWorkshop(bool visible);
  engine::Ref<GarageViewManager> customizeGarageView;
  KovraEngine::Vehicles::VehicleBuilder::Task customizationVehicleBuildTask;  // builds the copy of the car; null if none is built
  bool inCustomizationMode = false;
};
