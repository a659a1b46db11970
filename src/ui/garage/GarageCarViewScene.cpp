#include "engine/animation/Tween.h"
#include "engine/core/Transform.h"
#include "engine/interface/Canvas.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/UserCarData.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/GarageLevelUpAnimation.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;

// ---- the showroom

Routine GarageCarView::LoadAndSetupResources() {
  const auto request = Resources::LoadAsync<CarSelectViewManager>(
      ResourceDirectory::uiGarageEnviros + "CarSelectEnvironment", engine::LoadPriority::Highest);
  co_await request;
  mCarSelectView = request->Result()->object->Copy()->Get<CarSelectViewManager>();
  // Far away from all other objects, and rotated so that the showroom's light comes from behind the camera.
  mCarSelectView->object->Transform()->SetPositionAndRotation({-2000, 0, -2000}, Euler(0, 180, 0));

  CarSelectViewManager::ViewSettings settings;
  settings.LoadCustomizationEnvironment = Data()->AllowCustomize;
  Routine setup = mCarSelectView->SetupAsync(settings);
  co_await setup;

  mCarSelectView->SetScrollButtons(m_ScrollArrowLeft, m_ScrollArrowRight);
  mCarSelectView->SetScrollButtonVisibleStates(false);
  mCarSelectView->Drawn.Add<&GarageCarView::OnDrawn>(this);
  if (const auto workshop = mCarSelectView->CustomizeGarageView()) workshop->Drawn.Add<&GarageCarView::OnDrawn>(this);
  mCarSelectView->CarChanged.Add<&GarageCarView::OnCarChanged>(this);
  mCarSelectView->CarLoadStarted.Add<&GarageCarView::OnCarLoadStarted>(this);
  mCarSelectView->CarLoadCompleted.Add<&GarageCarView::OnCarLoadCompleted>(this);
  mCarSelectView->CarView()->LoadCompleted.Add<&GarageCarView::OnCarBuilt>(this);
  ReloadRT();
}

void GarageCarView::OnDestroyed() {
  if (mCarSelectView) mCarSelectView->object->Destroy();
}

void GarageCarView::PopulateCarSelectView() {
  CarSelectViewManager::Descriptors descriptors;
  int selected = 0;
  for (const Row<DCar> car : mCarList) {
    if (car == mActiveCarData) selected = int(descriptors.size());
    const Shared<VehicleDescriptor> prescribedLook = Data()->GetCarOverrides(car).Descriptor;
    const Shared<UserCarData> userCar = FindUserCar(car);
    if (prescribedLook) descriptors.push_back(prescribedLook);
    else if (userCar) descriptors.push_back(MakeShared<VehicleDescriptor>(userCar->CarCustomiseData()));
    else descriptors.push_back(car->GetDefaultDescriptor());
  }
  mCarSelectView->SetCars(std::move(descriptors), selected);
}

// ---- the render texture

Vector2 GarageCarView::TextureSize() const {
  const Vector2 sizeOnScreen = m_GarageViewTexture->rect.Size() * CanvasOf(*object)->ScaleFactor();
  return glm::floor(glm::max(sizeOnScreen, Vector2(1)));
}

void GarageCarView::EachFrame() {
  if (!mGarageViewRenderTexture) return;  // the showroom isn't loaded yet
  const Vector2 currentSize(mGarageViewRenderTexture->Width(), mGarageViewRenderTexture->Height());
  if (currentSize != TextureSize()) ReloadRT();  // the device was rotated
}

void GarageCarView::ReloadRT() {
  const Vector2 size = TextureSize();
  mGarageViewRenderTexture = RenderTexture::Create(int(size.x), int(size.y), {.samples = 4});
  m_GarageViewTexture->SetTexture(mGarageViewRenderTexture.get());
  mCarSelectView->SetRenderTextureTarget(mGarageViewRenderTexture.get());
  UpdateCarSelectViewSettings();
  MoveRT();
}

// Returns the vertical field of view in degrees. It is larger if there is little width, so that the whole car is visible.
static float FieldOfViewFor(float freeWidth, float height) {
  const bool isPortrait = IsPortrait();
  const float usualHalfAngle = (isPortrait ? 20 : 12) * Deg2Rad;
  const float minWidthToHeight = isPortrait ? 9 / 16.f : 1.15f;     // in narrower areas, the usual angle would cut off long cars
  const float lackOfWidth = minWidthToHeight * height / freeWidth;  // 2: the area has half the width that the car needs
  return 2 * std::atan(std::tan(usualHalfAngle) * std::max(1.f, lackOfWidth)) * Rad2Deg;
}

void GarageCarView::UpdateCarSelectViewSettings() {
  mCarSelectView->SetCarPositioning(m_CarScrollerSpacing, m_CarScrollerRotation);
  mCarSelectView->SetCameraPositionAndRotation(m_CameraPosition, m_CameraRotation);
  const Vector2 size = m_GarageViewTexture->rect.Size();
  const float freeWidth = IsPortrait() ? size.x : m_CarInfoRoom->Size().x;  // in portrait, no panel stands beside the car
  mCarSelectView->SetCameraFOV(FieldOfViewFor(freeWidth, size.y));
  mCarSelectView->ResetCamera();  // also turns the car back if the device was rotated
}

void GarageCarView::MoveRT(Transition transition) {
  const Ref<RectTransform> carArea = mViewMode == ViewMode::Customize ? m_CustomizeView->CarArea() : m_CarInfoRoom;
  const RectTransform& viewRect = m_GarageViewTexture->rect;
  const Vector2 areaCenter = viewRect.FromScreen(carArea->ToScreen()(carArea->Rect().Center()));
  // From the centre of the view, as a fraction of the way to its edges: -1 to 1
  const Vector2 carOffset = (areaCenter - viewRect.Rect().Center()) / (viewRect.Size() / 2.f);
  mCarSelectView->SetCarOffset(carOffset);
  if (const auto workshop = mCarSelectView->CustomizeGarageView()) workshop->MoveCarTo(carOffset, transition);
}

Vector2 GarageCarView::CarScreenPosition(float heightOffset) const {
  const RectTransform& viewRect = m_GarageViewTexture->rect;
  const Vector2 pixel(mCarSelectView->GetCurrentVehicleScreenPosition({0, heightOffset, 0}));
  const Vector2 textureSize(mGarageViewRenderTexture->Width(), mGarageViewRenderTexture->Height());
  const Vector2 fraction = pixel / textureSize;
  return viewRect.ToScreen()(viewRect.Rect().min + fraction * viewRect.Size());
}

void GarageCarView::SetNotifyUpdate() { mCarSelectView->ForceCameraChanged(); }

// ---- changes of the car

void GarageCarView::ChangeCar(int steps) {
  if (mLoadingComplete) mCarSelectView->ChangeCar(steps, Transition::Animated);
}

void GarageCarView::OnCarChanged(int) {
  m_LevelUpAnimation->TrySkip();
  const Row<DCar> car = mCarSelectView->CarView()->CarData();
  if (!car || car == mActiveCarData) return;
  Data_Audio::sounds().UIGarageSwipe()->Play();
  SetActiveCar(car);
}

void GarageCarView::OnCarLoadStarted() {
  const bool isGraphicVisible = m_LoadingGraphic->object->IsSwitchedOn();
  if (mLoadingComplete && !isGraphicVisible) FadeInLoadingGraphic(/*delay=*/0);
}

void GarageCarView::OnCarLoadCompleted() {
  if (!mLoadingComplete) return;  // while the first car loads, Initialize takes care of the graphic
  Tween::KillAll(m_LoadingGraphic);
  m_LoadingGraphic->object->SetActive(false);
}

// Hides the loading graphic if the car can't be built: the showroom then stays empty, and doesn't send CarLoadCompleted.
void GarageCarView::OnCarBuilt(Ref<KovraEngine::Vehicles::Vehicle> car) {
  if (!car) OnCarLoadCompleted();
}

// ---- touch input

void GarageCarView::AtPointerDown(PointerEvent& event) {
  if (!mLoadingComplete || event.hovered != m_GarageViewTexture->object) return;
  fingers.insert(event.id);
  mCarSelectView->OnDragStart();
  // The sound tells the player that the car can be turned.
  if (mViewMode == ViewMode::Customize) Data_Audio::sounds().UIGarageCarClick()->Play();
}

void GarageCarView::AtPointerUp(PointerEvent& event) {
  const bool wasOnCar = fingers.erase(event.id) > 0;
  if (!wasOnCar) return;
  mCarSelectView->OnDragStop();
  // The panels return with the last finger, whichever one that is. AtEndDrag isn't called for a finger that hasn't moved.
  if (!fingers.empty() || !arePanelsHidden) return;
  arePanelsHidden = false;
  ShowPanels(true);
}

void GarageCarView::AtDrag(PointerEvent& event) {
  if (fingers.contains(event.id)) mCarSelectView->OnDrag();
}

void GarageCarView::AtBeginDrag(PointerEvent& event) {
  if (!fingers.contains(event.id)) return;
  arePanelsHidden = true;
  ShowPanels(false);
}

void GarageCarView::ShowPanels(bool visible) {
  if (mViewMode != ViewMode::CarInfo) return;
  m_CarInfoView->SetHideableGroupsVisible(visible, Transition::Animated);
  mCarSelectView->SetScrollButtonVisibleStates(visible);
}
