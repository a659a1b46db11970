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
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/GarageViewManager.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleBuildOptions;

REGISTER(CarSelectViewManager);

void CarSelectViewManager::Declare(Declaration& d) {
  OrbitCameraScene::Declare(d);
  FIELD(carSpacing);
  FIELD(carRotation);
}

void CarSelectViewManager::AtCreation() {
  OrbitCameraScene::AtCreation();
  carView = object->Get<GarageVehicleLoader>(Scope::Descendants, Inactive::Include);
  carView->LoadCompleted.Add<&CarSelectViewManager::OnVehicleLoaded>(this);

  indicatorMaterial = Material::Create("Sign");
  indicatorMaterial->SetTexture("_MainTex", Resources::Load<Texture>("Textures/CarNotDriveable"));
  carNotDriveableIndicator = object->Child("CarNotDriveableIndicator");
  carNotDriveableIndicator->Get<MeshRenderer>()->SetSharedMaterial(indicatorMaterial.get());
  SetCarNotDriveableIndicatorVisible(false, Transition::Instant);
}

static void ApplyGarageColors() {
  if (auto colorGrading = ColorGradeManager::Instance()) colorGrading->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
}

// Routines are created on lines of their own, to avoid faults of the compiler: see docs/engine.md.
Routine CarSelectViewManager::SetupAsync(ViewSettings settings) {
  ApplyGarageColors();
  if (settings.BackdropName.empty()) {
    SetLayer(settings.EnvironmentLayer, settings.VehicleLayer);
  } else {
    Routine loadBackdrop = LoadBackdropAsync(settings.BackdropName, settings.EnvironmentLayer, settings.VehicleLayer);
    co_await loadBackdrop;
  }
  if (!settings.LoadCustomizationEnvironment) co_return;
  Routine loadWorkshop = LoadWorkshop();
  co_await loadWorkshop;
}

void CarSelectViewManager::SetRenderTextureTarget(Ref<RenderTexture> texture) {
  renderTextureTarget = texture;
  cam->target = texture;
  if (inCustomizationMode) customizeGarageView->Camera()->target = texture;
  ForceCameraChanged();
  if (customizeGarageView) customizeGarageView->ForceCameraChanged();
}

// Replaces GarageEnviroBase::EachFrame, so FadeIn and FadeOut aren't animated in this scene.
void CarSelectViewManager::EachFrame() {
  if (!autoUpdate || inCustomizationMode) return;
  StepCamera();
  carNotDriveableIndicator->Transform()->SetRotation(cam->object->Transform()->Rotation());  // the sign always faces the camera
}

// The showroom's car belongs to carView, not to the base class.
void CarSelectViewManager::SetVehicleLayer() {
  if (vehicleLayer) carView->SetLayer(*vehicleLayer);
}

void CarSelectViewManager::AtDisable() { respondToInput = true; }  // LockInputWhileMoving stops before it can unlock the input

void CarSelectViewManager::AtDestruction() {
  if (customizationVehicleBuildTask) customizationVehicleBuildTask->Cancel();
  if (customizeGarageView) customizeGarageView->object->Destroy();
}

// ---- the selected car

void CarSelectViewManager::SetCarPositioning(Vector3 spacing, Vector3 angles) {
  carSpacing = spacing;
  carRotation = angles;
}

void CarSelectViewManager::SetCars(Descriptors looks, int initialSelectionIndex) {
  vehicleDescriptorList = std::move(looks);
  for (auto& look : vehicleDescriptorList) look = MakeShared<Descriptor>(*look);  // a copy, since the workshop changes it
  currentIndex = initialSelectionIndex == -1 ? int(vehicleDescriptorList.size()) - 1 : initialSelectionIndex;
  ResetCamera();
  GotoCar(currentIndex, Transition::Instant);
}

void CarSelectViewManager::GotoCar(int index, Transition transition) {
  if (vehicleDescriptorList.empty()) return;
  index = std::clamp(index, 0, int(vehicleDescriptorList.size()) - 1);
  const Shared<Descriptor>& look = vehicleDescriptorList[size_t(index)];
  if (index == currentIndex && IsBoundTo(*look)) return;

  currentIndex = index;
  if (showRoutine) showRoutine->Stop();
  showRoutine = StartRoutine(ShowCar(look, transition));
  SetScrollButtonVisibleStates(true);
  CarChanged(currentIndex);
}

void CarSelectViewManager::ChangeCar(int steps, Transition transition) {
  const int target = currentIndex + steps;
  if (target < 0 || target >= int(vehicleDescriptorList.size())) return;
  ResetCamera();
  GotoCar(target, transition);
  if (respondToInput) StartRoutine(LockInputWhileMoving());  // otherwise the routine of an earlier change is still running
}

Routine CarSelectViewManager::ShowCar(Shared<Descriptor> look, Transition transition) {
  if (IsBoundTo(*look)) co_return;  // the previous car looked the same, so it stays
  carView->object->SetActive(true);
  carView->Bind(look);
  ForceCameraChanged();  // the old car is gone
  CarLoadStarted();

  while (carView->IsLoading()) co_await NextFrame();
  if (!carView->Vehicle()) co_return;
  LookAtCar(transition);

  co_await NextFrame();  // waits until the car is visible, since listeners then hide the loading graphic
  ForceCameraChanged();
  CarLoadCompleted();
}

// Places the car's centre at its position in the row. ShowCar couldn't do this: it continues a frame later, when the car would
// already be visible in the wrong place.
void CarSelectViewManager::OnVehicleLoaded(Ref<KovraEngine::Vehicles::Vehicle> car) {
  if (!car) return;
  const Quaternion rotation = Euler(carRotation);
  car->object->Transform()->SetLocalPosition(CurrentCarPosition() + rotation * car->CenterOffset());
  car->object->Transform()->SetLocalRotation(rotation);
  SetUpCar(car);
}

// Returns how wide a car appears if it is turned by this angle, in m. Its width and its length both contribute to that.
static float WidthInPicture(const KovraEngine::Vehicles::Vehicle& car, float yaw) {
  return std::abs(car.Data.Width() * std::cos(yaw * Deg2Rad)) + std::abs(car.Data.Length() * std::sin(yaw * Deg2Rad));
}

// Points the camera at the car, and places the sign above it.
void CarSelectViewManager::LookAtCar(Transition transition) {
  constexpr float defaultVisibleWidth = 3.9f;  // width in m that the camera shows from its default distance, also in portrait
  constexpr float signHeight = .32f;           // m above the roof
  const Ref<KovraEngine::Vehicles::Vehicle> car = carView->Vehicle();
  const float distanceScale = std::max(1.f, WidthInPicture(*car, carRotation.y) / defaultVisibleWidth);
  LookAt(CurrentCarPosition() + carView->CameraPivotOffset(), distanceScale, transition);

  const Vector3 signOffset(0, car->Data.collisionRoof.y + signHeight, 0);
  carNotDriveableIndicator->Transform()->SetLocalPosition(CurrentCarPosition() + signOffset);
  ForceCameraChanged();
}

Vector3 CarSelectViewManager::GetCurrentVehicleScreenPosition(Vector3 worldOffset) const {
  const auto car = GetCurrentVehicle();
  return car ? cam->WorldToScreen(car->CenterWorld() + worldOffset) : Vector3Zero;
}

// ---- the player's fingers

// Ignores input until the car is loaded and the camera has almost arrived. Afterwards, a finger that is still on the screen turns
// the car.
Routine CarSelectViewManager::LockInputWhileMoving() {
  respondToInput = false;
  while (carView->IsLoading() || IsScrolling()) co_await NextFrame();
  respondToInput = true;
  if (Input::IsMouseHeld()) OnDragStart();
}

void CarSelectViewManager::OnDragStart() {
  if (!AcceptsInput()) return;
  if (inCustomizationMode) return customizeGarageView->OnDragStart();
  const bool isFirstFinger = !IsDragged();
  if (isFirstFinger) {
    isIndicatorHiddenByDrag = isIndicatorVisible;
    if (isIndicatorVisible) SetCarNotDriveableIndicatorVisible(false, Transition::Animated);
  }
  StartDrag(GetCurrentVehicle());
}

void CarSelectViewManager::OnDrag() {
  if (!AcceptsInput()) return;
  if (inCustomizationMode) return customizeGarageView->OnDrag();
  Drag();
}

void CarSelectViewManager::OnDragStop() {
  if (!AcceptsInput()) return;  // the selection of another car has already ended the drag
  if (inCustomizationMode) return customizeGarageView->OnDragStop();
  if (isIndicatorHiddenByDrag) SetCarNotDriveableIndicatorVisible(true, Transition::Animated);
  isIndicatorHiddenByDrag = false;
  if (StopDrag()) OnDragStart();  // the drag continues with the other finger
}

// ---- what lies over the car

void CarSelectViewManager::SetScrollButtons(Ref<KovraButton> left, Ref<KovraButton> right) {
  arrowLeft = left;
  arrowRight = right;
  SetScrollButtonVisibleStates(true);
}

void CarSelectViewManager::SetScrollButtonVisibleStates(bool visible) {
  if (!arrowLeft) return;
  arrowLeft->object->SetActive(visible && currentIndex > 0);
  arrowRight->object->SetActive(visible && currentIndex < int(vehicleDescriptorList.size()) - 1);
}

void CarSelectViewManager::SetCarNotDriveableIndicatorVisible(bool visible, Transition transition) {
  isIndicatorVisible = visible;
  Kill(indicatorFade);
  const float targetAlpha = visible ? 1 : 0;
  if (transition == Transition::Instant) return SetIndicatorAlpha(targetAlpha);
  indicatorFade = Tween::Value(this, indicatorAlpha, targetAlpha, .15f, [this](float alpha) { SetIndicatorAlpha(alpha); });
  indicatorFade->SetEase(Ease::Linear)->SetUnscaled();
}

void CarSelectViewManager::SetIndicatorAlpha(float alpha) {
  indicatorAlpha = alpha;
  const Color red(.96f, .02f, .27f, alpha);
  indicatorMaterial->SetColor("_Color", red);
  carNotDriveableIndicator->SetActive(alpha > 0);
  ForceCameraChanged();
}

// ---- the workshop

Routine CarSelectViewManager::LoadWorkshop() {
  const auto request = Resources::LoadAsync<GarageViewManager>(
      ResourceDirectory::uiGarageEnviros + "ShowroomEnvironment", engine::LoadPriority::Highest);
  co_await request;
  customizeGarageView = request->Result()->object->Copy()->Get<GarageViewManager>();
  customizeGarageView->object->Transform()->SetPositionAndRotation(
      object->Transform()->Position(), object->Transform()->Rotation());
  customizeGarageView->object->SetActive(false);
}

Routine CarSelectViewManager::EnterCustomizationMode() {
  if (inCustomizationMode) co_return;
  if (!customizeGarageView) co_return QuonLog::LogWarning("[CarSelectViewManager] Garage has not been loaded.");
  while (carView->IsLoading()) co_await NextFrame();
  if (!carView->Vehicle()) co_return QuonLog::LogWarning("[CarSelectViewManager] Car is not ready.");
  inCustomizationMode = true;
  ResetCamera();

  VehicleBuildOptions options;
  options.Quality = Data_Common::Quality().High();
  const VehicleBuilder::Task buildTask = VehicleBuilder::BuildAsync(Descriptor(*carView->Vehicle()), options);
  customizationVehicleBuildTask = buildTask;
  while (!buildTask->IsCompleted()) co_await NextFrame();
  // The player may have left the workshop meanwhile, and even returned. Then customizationVehicleBuildTask is null or a newer task.
  const bool hasLeftMeanwhile = customizationVehicleBuildTask != buildTask;
  if (hasLeftMeanwhile) co_return;
  customizationVehicleBuildTask = nullptr;

  constexpr float cameraHeight = .1f;  // m
  ShowWorkshop(true);
  customizeGarageView->SetPivotY(cameraHeight);
  if (buildTask->IsSuccess()) customizeGarageView->SetCar(buildTask->Vehicle());  // otherwise the workshop stays empty
  SetScrollButtonVisibleStates(false);
  co_await NextFrame();  // waits until the car is visible
}

void CarSelectViewManager::ExitCustomizationMode(bool hasNewLook) {
  if (!inCustomizationMode) return;
  if (customizationVehicleBuildTask) customizationVehicleBuildTask->Cancel();
  customizationVehicleBuildTask = nullptr;
  inCustomizationMode = false;

  if (const auto editedCar = customizeGarageView->Vehicle(); editedCar && hasNewLook) carView->ChangeLook(Descriptor(*editedCar));
  customizeGarageView->DestroyVehicle();
  ShowWorkshop(false);
  SetScrollButtonVisibleStates(true);
  constexpr float wideFov = 46;  // degrees; the car first appears smaller than usual, and then comes closer
  ZoomInFrom(wideFov);
}

// Switches between the row of cars and the workshop. Both scenes are rendered into the same texture.
void CarSelectViewManager::ShowWorkshop(bool visible) {
  cameraPivot->SetActive(!visible);
  carView->object->SetActive(!visible);
  customizeGarageView->object->SetActive(visible);
  customizeGarageView->Camera()->target = visible ? renderTextureTarget : nullptr;
  ForceCameraChanged();
  customizeGarageView->ForceCameraChanged();
}

// ---- not called by the game yet

void CarSelectViewManager::Setup(const std::string& backdropName, int environmentLayer, int vehicleLayer) {
  ApplyGarageColors();
  LoadBackdrop(backdropName, environmentLayer, vehicleLayer);
}

void CarSelectViewManager::GotoCar(Row<DCar> car, Transition transition) {
  const auto found =
      std::ranges::find_if(vehicleDescriptorList, [car](const Shared<Descriptor>& look) { return look->CarData() == car; });
  GotoCar(found == vehicleDescriptorList.end() ? 0 : int(found - vehicleDescriptorList.begin()), transition);
}
