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
  GarageEnviroBase::Declare(d);
  FIELD(carSpacing);
  FIELD(carRotation);
}

void CarSelectViewManager::AtCreation() {
  OrbitCameraScene::AtCreation();
  carView = object->Get<GarageVehicleLoader>(Scope::Descendants, Inactive::Include);
  carNotDriveableIndicator = object->Child("CarNotDriveableIndicator");
  carView->LoadCompleted.Add<&CarSelectViewManager::OnVehicleLoaded>(this);
  if (!carNotDriveableIndicator) return;
  indicatorMaterial = Material::Create("Sign");
  indicatorMaterial->SetTexture("_MainTex", Resources::Load<Texture>("Textures/CarNotDriveable"));
  carNotDriveableIndicator->Get<MeshRenderer>()->SetSharedMaterial(indicatorMaterial.get());
  SetCarNotDriveableIndicatorVisible(false, Transition::Instant);
}

static void ApplyGarageColors() {
  if (auto colorGrading = ColorGradeManager::Instance()) colorGrading->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
}

Routine CarSelectViewManager::SetupAsync(ViewSettings settings) {
  ApplyGarageColors();
  if (settings.BackdropName.empty()) SetLayer(settings.EnvironmentLayer, settings.VehicleLayer);
  else {
    // The routine is created on a line of its own, to avoid faults of the compiler (see docs/engine.md).
    Routine backdrop = LoadBackdropAsync(settings.BackdropName, settings.EnvironmentLayer, settings.VehicleLayer);
    co_await backdrop;
  }
  if (settings.LoadCustomizationEnvironment) {
    const auto request = Resources::LoadAsync<GarageViewManager>(
        ResourceDirectory::uiGarageEnviros + "ShowroomEnvironment", engine::LoadPriority::Highest);
    co_await request;
    customizeGarageView = request->Result()->object->Copy()->Get<GarageViewManager>();
    customizeGarageView->object->Transform()->SetPositionAndRotation(
        object->Transform()->Position(), object->Transform()->Rotation());
    customizeGarageView->object->SetActive(false);
  }
  setupComplete = true;
}

void CarSelectViewManager::Setup(const std::string& backdropName, int environmentLayer, int vehicleLayer) {
  ApplyGarageColors();
  LoadBackdrop(backdropName, environmentLayer, vehicleLayer);
  setupComplete = true;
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
  if (!autoUpdate || !setupComplete || inCustomizationMode) return;
  StepCamera();
  if (indicatorAlpha > 0)  // the sign always faces the camera
    carNotDriveableIndicator->Transform()->SetRotation(cam->object->Transform()->Rotation());
}

void CarSelectViewManager::SetVehicleLayer() {
  GarageEnviroBase::SetVehicleLayer();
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

void CarSelectViewManager::SetCars(Descriptors list, int initialSelectionIndex) {
  vehicleDescriptorList = std::move(list);
  for (Shared<Descriptor>& descriptor : vehicleDescriptorList)
    if (descriptor) descriptor = MakeShared<Descriptor>(*descriptor);  // a copy, since the workshop changes it
  currentIndex = initialSelectionIndex == -1 ? int(vehicleDescriptorList.size()) - 1 : initialSelectionIndex;
  ResetCamera();
  GotoCar(currentIndex, Transition::Instant);
}

void CarSelectViewManager::GotoCar(int index, Transition transition) {
  if (vehicleDescriptorList.empty()) return;
  index = std::clamp(index, 0, int(vehicleDescriptorList.size()) - 1);
  const Shared<Descriptor>& descriptor = vehicleDescriptorList[size_t(index)];
  if (!descriptor) return;
  const bool isShownAlready = index == currentIndex && carView->HasBoundData() && *carView->Data() == *descriptor;
  if (isShownAlready) return;
  currentIndex = index;
  if (showRoutine) showRoutine->Stop();
  showRoutine = StartRoutine(ShowCar(descriptor, transition));
  SetScrollButtonVisibleStates(true);
  CarChanged(currentIndex);
}

void CarSelectViewManager::GotoCar(Row<DCar> car, Transition transition) {
  const auto found = std::ranges::find_if(
      vehicleDescriptorList, [car](const Shared<Descriptor>& descriptor) { return descriptor && descriptor->CarData() == car; });
  GotoCar(found == vehicleDescriptorList.end() ? 0 : int(found - vehicleDescriptorList.begin()), transition);
}

void CarSelectViewManager::ChangeCar(int steps, Transition transition) {
  const int target = currentIndex + steps;
  if (target < 0 || target >= int(vehicleDescriptorList.size())) return;
  ResetCamera();
  GotoCar(target, transition);
  if (respondToInput) StartRoutine(LockInputWhileMoving());  // otherwise an earlier change still locks it
}

Routine CarSelectViewManager::ShowCar(Shared<Descriptor> descriptor, Transition transition) {
  if (carView->HasBoundData() && *carView->Data() == *descriptor) co_return;
  carView->object->SetActive(true);
  carView->Bind(descriptor);
  ForceCameraChanged();  // the old car is gone
  CarLoadStarted();
  while (carView->IsLoading()) co_await NextFrame();
  if (!carView->Vehicle()) co_return;
  LookAtCar(transition);
  co_await NextFrame();  // waits until the car is visible, since listeners then hide the loading graphic
  ForceCameraChanged();
  CarLoadCompleted();
}

// Returns how wide a car appears if it is turned by this angle, in m. Its width and its length both contribute to that.
static float WidthInPicture(const KovraEngine::Vehicles::Vehicle& car, float yaw) {
  const auto& corners = car.Data.collisionCorners;  // 0 and 2 lie diagonally opposite
  const Vector3 size = corners[0] - corners[2];
  return std::abs(size.x * std::cos(yaw * Deg2Rad)) + std::abs(size.z * std::sin(yaw * Deg2Rad));
}

void CarSelectViewManager::LookAtCar(Transition transition) {
  constexpr float defaultVisibleWidth = 3.9f;  // width in m that the camera shows from its default distance, also in portrait
  constexpr float signHeight = .32f;           // m above the roof
  const Ref<KovraEngine::Vehicles::Vehicle> car = carView->Vehicle();
  const Vector3 carPosition = carSpacing * float(currentIndex);
  const float distanceScale = std::max(1.f, WidthInPicture(*car, carRotation.y) / defaultVisibleWidth);
  LookAt(carPosition + carView->CameraPivotOffset(), distanceScale, transition);
  if (carNotDriveableIndicator)
    carNotDriveableIndicator->Transform()->SetLocalPosition(carPosition + Vector3(0, car->Data.collisionRoof.y + signHeight, 0));
  ForceCameraChanged();
}

// Places the car's centre at its position in the row. ShowCar couldn't do this: it continues a frame later, when the car would
// already be visible in the wrong place.
void CarSelectViewManager::OnVehicleLoaded(Ref<KovraEngine::Vehicles::Vehicle> car) {
  if (!car) return;
  const Quaternion rotation = Euler(carRotation);
  car->object->Transform()->SetLocalPosition(carSpacing * float(currentIndex) + rotation * car->CenterOffset());
  car->object->Transform()->SetLocalRotation(rotation);
  SetUpCar(car);
}

// Ignores input until the car is loaded and the camera has almost arrived. Afterwards, a finger that is still on the screen turns
// the car.
Routine CarSelectViewManager::LockInputWhileMoving() {
  respondToInput = false;
  while (carView->IsLoading() || IsScrolling()) co_await NextFrame();
  respondToInput = true;
  if (Input::IsMouseHeld()) OnDragStart();
}

Vector3 CarSelectViewManager::GetCurrentVehicleScreenPosition(Vector3 worldOffset) const {
  const auto car = GetCurrentVehicle();
  return car ? cam->WorldToScreen(car->CenterWorld() + worldOffset) : Vector3Zero;
}

// ---- pointers

void CarSelectViewManager::OnDragStart() {
  if (!object->IsActive() || !respondToInput) return;
  if (inCustomizationMode) return customizeGarageView->OnDragStart();
  if (!IsDragged()) {
    indicatorWasVisible = indicatorVisible;
    if (indicatorWasVisible) SetCarNotDriveableIndicatorVisible(false, Transition::Animated);
  }
  StartDrag(GetCurrentVehicle());
}

void CarSelectViewManager::OnDrag() {
  if (!object->IsActive() || !respondToInput) return;
  if (inCustomizationMode) return customizeGarageView->OnDrag();
  Drag();
}

void CarSelectViewManager::OnDragStop() {
  if (!object->IsActive() || !respondToInput) return;  // the selection of another car has already ended the drag
  if (inCustomizationMode) return customizeGarageView->OnDragStop();
  if (indicatorWasVisible) SetCarNotDriveableIndicatorVisible(true, Transition::Animated);
  indicatorWasVisible = false;
  if (StopDrag()) OnDragStart();  // the drag continues with the other finger
}

// ---- what lies over the picture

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
  indicatorVisible = visible;
  if (!carNotDriveableIndicator) return;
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

Routine CarSelectViewManager::EnterCustomizationMode() {
  if (inCustomizationMode) co_return;
  if (!customizeGarageView) co_return QuonLog::LogWarning("[CarSelectViewManager] Garage has not been loaded.");
  while (carView->IsLoading()) co_await NextFrame();
  if (!carView->Vehicle()) co_return QuonLog::LogWarning("[CarSelectViewManager] Car is not ready.");
  inCustomizationMode = true;
  ResetCamera();

  VehicleBuildOptions options;
  options.Quality = Data_Common::Quality().High();
  // The player may leave the workshop, and even return, while the copy of the car is built. Then customizationVehicleBuildTask is
  // null or a newer task.
  const VehicleBuilder::Task buildTask = VehicleBuilder::BuildAsync(Descriptor(*carView->Vehicle()), options);
  customizationVehicleBuildTask = buildTask;
  while (!buildTask->IsCompleted()) co_await NextFrame();
  const bool hasLeftMeanwhile = customizationVehicleBuildTask != buildTask;
  if (hasLeftMeanwhile) co_return;
  customizationVehicleBuildTask = nullptr;

  constexpr float cameraHeight = .1f;  // m
  ShowWorkshop(true);
  customizeGarageView->SetPivotY(cameraHeight);
  // If the copy can't be built, the workshop stays empty.
  if (buildTask->IsSuccess()) customizeGarageView->SetCar(buildTask->Vehicle());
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
  ZoomInFrom(/*fov=*/46);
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
