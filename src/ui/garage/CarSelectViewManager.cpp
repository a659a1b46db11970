#include "ui/garage/CarSelectViewManager.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/common/Quality.h"
#include "game/race/effects/ColorGradeManager.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "ui/garage/GarageViewManager.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleBuildOptions;

REGISTER(CarSelectViewManager);

void CarSelectViewManager::Declare(Declaration& d) {
  GarageEnviroBase::Declare(d);
  FIELD(carSpacing);
  FIELD(carRotation);
}

void CarSelectViewManager::AtCreation() {
  GarageEnviroBase::AtCreation();
  carView = object->Get<GarageVehicleLoader>(Reach::Below, true);
  cameraPivotSpinCar = object->Child("CameraPivotSpinCar");
  carNotDriveableIndicator = object->Child("CarNotDriveableIndicator");
  carView->LoadCompleted.Add<&CarSelectViewManager::OnVehicleLoaded>(this);
  if (!carNotDriveableIndicator) return;
  indicatorLook = Material::Create("Sign");
  indicatorLook->SetTexture("_MainTex", Resources::Load<Texture>("Textures/CarNotDriveable"));
  carNotDriveableIndicator->Get<MeshRenderer>()->SetSharedMaterial(indicatorLook.get());
  SetCarNotDriveableIndicatorVisible(false, true);
}

Routine CarSelectViewManager::SetupAsync(ViewSettings settings) {
  if (auto colours = ColorGradeManager::Instance()) colours->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage, false);
  if (settings.BackdropName.empty()) SetLayer(settings.EnvironmentLayer, settings.VehicleLayer);
  else {
    Routine backdrop = LoadBackdropAsync(settings.BackdropName, settings.EnvironmentLayer, settings.VehicleLayer);
    co_await backdrop;
  }
  if (settings.LoadCustomizationEnvironment) {
    const auto load = Resources::LoadAsync<GarageViewManager>(ResourceDirectory::uiGarageEnviros + "ShowroomEnvironment", 100);
    co_await load;
    customizeGarageView = load->Result()->object->Copy()->Get<GarageViewManager>();
    customizeGarageView->object->Transform()->SetPositionAndRotation(
        object->Transform()->Position(), object->Transform()->Rotation());
    customizeGarageView->object->SetActive(false);
  }
  setupComplete = true;
}

void CarSelectViewManager::Setup(const std::string& backdropName, int environmentLayer, int vehicleLayer) {
  if (auto colours = ColorGradeManager::Instance()) colours->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage, false);
  LoadBackdrop(backdropName, environmentLayer, vehicleLayer);
  setupComplete = true;
}

void CarSelectViewManager::SetVehicleLayer() {
  GarageEnviroBase::SetVehicleLayer();
  carView->SetLayer(vehicleLayer);
}

void CarSelectViewManager::AtDisable() { respondToInput = true; }

void CarSelectViewManager::AtDestruction() {
  if (customizationVehicleBuildTask) customizationVehicleBuildTask->Cancel();
  if (customizeGarageView) customizeGarageView->object->Destroy();
  CarLoadStarted.RemoveAll();
  CarLoadCompleted.RemoveAll();
  CarChanged.RemoveAll();
}

// ---- which car

void CarSelectViewManager::SetCars(Looks list, int initialSelectionIndex) {
  vehicleDescriptorList = std::move(list);
  for (Shared<Descriptor>& look : vehicleDescriptorList)
    if (look) look = MakeShared<Descriptor>(*look);  // a copy, since the workshop changes it
  currentIndex = initialSelectionIndex == -1 ? int(vehicleDescriptorList.size()) - 1 : initialSelectionIndex;
  ResetCamera();
  GotoCar(currentIndex, true);
}

void CarSelectViewManager::GotoCar(int index, bool immediate) {
  if (vehicleDescriptorList.empty()) return;
  index = std::clamp(index, 0, int(vehicleDescriptorList.size()) - 1);
  const Shared<Descriptor>& look = vehicleDescriptorList[size_t(index)];
  if (!look || (index == currentIndex && carView->HasBoundData() && *carView->Data() == *look)) return;
  currentIndex = index;
  if (showing) showing->Stop();
  showing = StartRoutine(ShowCar(look, immediate));
  SetScrollButtonVisibleStates(true);
  CarChanged(currentIndex);
}
void CarSelectViewManager::GotoCar(Row<DCar> car, bool immediate) {
  const auto found =
      std::ranges::find_if(vehicleDescriptorList, [car](const Shared<Descriptor>& look) { return look && look->CarData() == car; });
  GotoCar(found == vehicleDescriptorList.end() ? 0 : int(found - vehicleDescriptorList.begin()), immediate);
}
void CarSelectViewManager::ChangeCar(int steps, bool immediate) {
  const int target = currentIndex + steps;
  if (target < 0 || target >= int(vehicleDescriptorList.size())) return;
  ResetCamera();
  GotoCar(target, immediate);
  if (respondToInput) holding = StartRoutine(LockInputWhileMoving());
}

Routine CarSelectViewManager::ShowCar(Shared<Descriptor> look, bool immediate) {
  if (carView->HasBoundData() && *carView->Data() == *look) co_return;
  carView->object->SetActive(true);
  carView->Bind(look);
  ForceCameraChanged();  // the old car is gone
  CarLoadStarted();
  while (carView->IsLoading()) co_await NextFrame();
  if (!carView->Vehicle()) co_return;
  LookAtCar(immediate);
  co_await NextFrame();
  ForceCameraChanged();
  CarLoadCompleted();
}

static constexpr float defaultVisibleWidth = 3.9f;  // m that are visible from the default distance, also in portrait
static float WidthInPicture(const KovraEngine::Vehicles::Vehicle& car, float yaw) {
  const auto& corners = car.Data.collisionCorners;
  const Vector3 size = corners[0] - corners[2];
  return std::abs(size.x * std::cos(yaw * Deg2Rad)) + std::abs(size.z * std::sin(yaw * Deg2Rad));
}

void CarSelectViewManager::LookAtCar(bool immediate) {
  const Ref<KovraEngine::Vehicles::Vehicle> car = carView->Vehicle();
  const Vector3 place = carSpacing * float(currentIndex);
  pivotTarget = pivotTargetCurrent = place + carView->CameraPivotOffset();
  cameraDistanceScale = std::max(1.f, WidthInPicture(*car, carRotation.y) / defaultVisibleWidth);
  ResetCamera();
  if (immediate) {
    pivotPoint = pivotTarget;
    MovePivot();
  }
  if (carNotDriveableIndicator)
    carNotDriveableIndicator->Transform()->SetLocalPosition(place + Vector3(0, car->Data.collisionRoof.y + .32f, 0));
  ForceCameraChanged();
}

// Places the car's centre at its position in the row. Without delay, otherwise the car would appear elsewhere for a frame.
void CarSelectViewManager::OnVehicleLoaded(Ref<KovraEngine::Vehicles::Vehicle> car) {
  if (!car) return;
  const Quaternion turn = Euler(carRotation);
  car->object->Transform()->SetLocalPosition(carSpacing * float(currentIndex) + turn * car->CenterOffset());
  car->object->Transform()->SetLocalRotation(turn);
  Show(car, cam);
}

// Ignores input until the car is loaded and the camera has almost arrived. A finger that is still down turns the car from then on.
Routine CarSelectViewManager::LockInputWhileMoving() {
  respondToInput = false;
  while (carView->IsLoading() || IsScrolling()) co_await NextFrame();
  respondToInput = true;
  if (Input::IsMouseHeld()) OnDragStart();
}

// ---- the workshop

Routine CarSelectViewManager::EnterCustomizationMode() {
  if (inCustomizationMode) co_return;
  if (!customizeGarageView) co_return QuonLog::LogWarning("[CarSelectViewManager] Garage has not been loaded.");
  while (carView->IsLoading()) co_await NextFrame();
  if (!carView->Vehicle()) co_return QuonLog::LogWarning("[CarSelectViewManager] Car is not ready.");
  inCustomizationMode = true;
  ResetCamera();
  VehicleBuildOptions options;
  options.Quality = Data_Common::Quality().High();
  customizationVehicleBuildTask = VehicleBuilder::BuildAsync(Descriptor(*carView->Vehicle()), options);
  while (!customizationVehicleBuildTask->IsCompleted()) co_await NextFrame();
  const VehicleBuilder::Task copy = std::exchange(customizationVehicleBuildTask, nullptr);
  ShowWorkshop(true);
  customizeGarageView->SetPivotY(.1f);
  if (copy->IsSuccess()) customizeGarageView->SetCar(copy->Vehicle());
  SetScrollButtonVisibleStates(false);
  co_await NextFrame();
}

void CarSelectViewManager::ExitCustomizationMode(bool hasNewLook) {
  if (!inCustomizationMode) return;
  if (customizationVehicleBuildTask) std::exchange(customizationVehicleBuildTask, nullptr)->Cancel();
  inCustomizationMode = false;
  if (const auto copy = customizeGarageView->Vehicle(); copy && hasNewLook) carView->ChangeLook(Descriptor(*copy));
  customizeGarageView->DestroyVehicle();
  ShowWorkshop(false);
  SetScrollButtonVisibleStates(true);
  ResetCamera();
  cameraCurrentFOV = cam->fieldOfView = 46;
  cameraTargetFOV = cameraInitialFOV;
}

// Both scenes are rendered into the same texture.
void CarSelectViewManager::ShowWorkshop(bool on) {
  cameraPivot->SetActive(!on);
  carView->object->SetActive(!on);
  customizeGarageView->object->SetActive(on);
  customizeGarageView->Camera()->target = on ? renderTextureTarget : nullptr;
  ForceCameraChanged();
  customizeGarageView->ForceCameraChanged();
}
