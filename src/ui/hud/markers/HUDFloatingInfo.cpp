#include "ui/hud/markers/HUDFloatingInfo.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"

using namespace engine;

namespace UI {

static Ref<CarCamera> RaceCamera() { return GameEngine::IsInstantiated() ? GameEngine::Instance()->Camera() : nullptr; }

void HUDFloatingInfo::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_HealthBar);
  FIELD(m_ScaleRange);
}

void HUDFloatingInfo::AtCreation() {
  mGroup = object->Get<CanvasGroup>();
  mGroup->SetBlocksTouches(false);
  mGroup->SetInteractable(false);
}

void HUDFloatingInfo::AtEnable() {
  if (HasBoundData()) OnCameraLateUpdate();
}

void HUDFloatingInfo::Initialize() {
  if (Ref<CarCamera> camera = RaceCamera()) {
    camera->OnCameraLateUpdate.Remove<&HUDFloatingInfo::OnCameraLateUpdate>(this);  // added for an earlier car
    camera->OnCameraLateUpdate.Add<&HUDFloatingInfo::OnCameraLateUpdate>(this);
  }
  OnInitialize();
  if (m_HealthBar) m_HealthBar->UpdateImmediately();
  mFadeInTimer = 0;
  mCanvasAlpha = 1;
  mGroup->SetAlpha(0);  // hidden until the next camera update has positioned it
}

void HUDFloatingInfo::OnBinding(Car car) {
  if (m_HealthBar) m_HealthBar->Bind(car);
}

void HUDFloatingInfo::OnUnbinding(Car) {
  if (m_HealthBar) m_HealthBar->Unbind();
  if (Ref<CarCamera> camera = RaceCamera()) camera->OnCameraLateUpdate.Remove<&HUDFloatingInfo::OnCameraLateUpdate>(this);
}

void HUDFloatingInfo::OnCameraLateUpdate() {
  if (!object->IsActive()) return;
  OnCameraUpdated();
  UpdateCanvasFade();
}

// ---- position of the car

Ref<Camera> HUDFloatingInfo::GetGameCamera() { return RaceCamera() ? RaceCamera()->Camera() : nullptr; }

Vector3 HUDFloatingInfo::GetCarRoofScreenPosition() const {
  if (!HasBoundData()) return Vector3Zero;
  const KovraEngine::Vehicles::Vehicle& vehicle = *Data()->vehicle;
  return GetGameCamera()->WorldToScreen(vehicle.object->Transform()->TransformPoint(vehicle.Data.collisionRoof));
}

Vector3 HUDFloatingInfo::GetCarCenterScreenPosition() const {
  if (!HasBoundData()) return Vector3Zero;
  const KovraEngine::Vehicles::Vehicle& vehicle = *Data()->vehicle;
  constexpr float roofToCenter = 2.85f;  // the point is at about a third of the roof's height
  return GetGameCamera()->WorldToScreen(vehicle.TransformCollider->Position() + vehicle.Data.collisionRoof / roofToCenter);
}

bool HUDFloatingInfo::IsCarAheadOfCamera() const {
  const Ref<Camera> camera = GetGameCamera();
  if (!camera) return false;
  const Transform& cameraTransform = *camera->object->Transform();
  return Dot(cameraTransform.Forward(), Data()->object->Transform()->Position() - cameraTransform.Position()) > 0;
}

// ---- position, scale and opacity

void HUDFloatingInfo::FollowCar() {
  const Vector3 roofOnScreen = IsCarAheadOfCamera() ? GetCarRoofScreenPosition() : Vector3Zero;
  // The roof of a car right ahead may still be behind the camera, and would be projected mirrored.
  if (roofOnScreen.z <= 0) return MoveOffScreen();
  MoveTo(roofOnScreen);
  ScaleWithDistance();
  FadeWithDistance();
  mCanvasAlpha *= AlphaNearPlayer(roofOnScreen);
}

// The opacity changes gradually with the distance, since cars bounce.
float HUDFloatingInfo::AlphaNearPlayer(Vector3 roofOnScreen) const {
  constexpr float halfCarWidth = 1;      // m
  constexpr float carHeight = 1.3f;      // m
  constexpr float halfMarkerWidth = 60;  // units
  constexpr float fadeDistance = 40;     // units
  const Car player = GameEngine::PlayerCar();
  if (!player || player == Data()) return 1;

  const Camera& camera = *GetGameCamera();
  const Vector3 playerRoof = PositionOf(*player) + Vector3Up * carHeight;
  const Vector3 playerSide = playerRoof + camera.object->Transform()->Right() * halfCarWidth;
  const Vector3 playerOnScreen = camera.WorldToScreen(playerRoof);
  const float halfCarPixels = camera.WorldToScreen(playerSide).x - playerOnScreen.x;
  const float pixelsPerUnit = rect.LossyScale().x;  // of the panel's contents, including its own scale
  const float halfMarkerPixels = halfMarkerWidth * pixelsPerUnit;
  const float fadePixels = fadeDistance * pixelsPerUnit;

  // Each value is 0 or less if the panel would cover the player's car, and 1 or more if there is enough distance in that direction.
  const float clearBeside = (std::abs(roofOnScreen.x - playerOnScreen.x) - halfCarPixels - halfMarkerPixels) / fadePixels;
  const float clearAbove = (roofOnScreen.y - playerOnScreen.y) / fadePixels;
  const float clearAhead = roofOnScreen.z - playerOnScreen.z;  // fades over one metre
  return Clamp01(std::max({clearBeside, clearAbove, clearAhead}));
}

void HUDFloatingInfo::ScaleWithDistance() {
  const float scale = m_ScaleRange.Clamp(fullScaleDistance / Data()->DistanceToPlayer());
  rect.SetLocalScale({scale, scale, 1});
}

void HUDFloatingInfo::FadeWithDistance() { mCanvasAlpha = Clamp01(distanceStartToFade / Data()->DistanceToPlayer()); }

void HUDFloatingInfo::UpdateCanvasFade() {
  constexpr float fadeInDuration = 1;  // s
  mFadeInTimer += Clock::realDelta;
  const float fadeIn = Clamp01(mFadeInTimer / fadeInDuration);
  mGroup->SetAlpha(fadeIn * mCanvasAlpha);
}

}  // namespace UI
