/*
 * Attaches a weather object to a camera and switches its rain and snow to match the current colour
 * scheme. Bind copies the resource, moves its effects to the camera and does the first update.
 * After that, scheme changes and enabling lead to UpdateFromGrading, which combines the weather
 * with the quality setting. The setters for tunnels use the same two conditions, so they can hide
 * an effect but can't force one to show.
 */
#include "game/race/effects/CameraWeatherFx.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/RainController.h"
#include "game/race/effects/SnowController.h"

using engine::Ref, engine::SceneObject;

REGISTER(CameraWeatherFx);

// Returns true if the level or the current piece of road has this scheme, which stands for rain or snow. A piece of road can have a
// colour scheme of its own, but the level's weather continues there.
static bool IsWeather(COLORGRADE_ENVIRONMENT weather) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return ColorGradeManager::CurrentEnvironment() == weather || (race && race->CGEnvironment() == weather);
}
static bool IsRaining() { return IsWeather(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast); }
static bool IsSnowing() { return IsWeather(COLORGRADE_ENVIRONMENT::cgScheme_SIOvercast); }

void CameraWeatherFx::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_CameraDummy);
  FIELD(m_RainController);
  FIELD(m_SnowController);
  OPTIONAL(RainFX);
  OPTIONAL(SnowFX);
}

void CameraWeatherFx::AtCreation() { ColorGradeManager::ActiveSchemeChanged.Add<&CameraWeatherFx::OnSchemeChanged>(this); }
// Before binding there is no camera to show weather on. BindToCameraTransform does the first
// update itself.
void CameraWeatherFx::AtEnable() {
  if (rigRoot) UpdateFromGrading();
}
// The children were moved to the camera, so destroying this object doesn't remove them. Some may
// already be gone, for example together with the camera.
void CameraWeatherFx::AtDestruction() {
  for (auto& child : cameraChildren)
    if (child) child->Destroy();
}
// The argument isn't needed: ApplyScheme stores the new environment before it sends the event, so
// IsWeather already reads it.
void CameraWeatherFx::OnSchemeChanged(Ref<ColorGradeScheme>) { UpdateFromGrading(); }

// ---- binding

Ref<CameraWeatherFx> CameraWeatherFx::Bind(Ref<engine::Transform> cameraRigRoot) {
  const Ref<SceneObject> resource = engine::Resources::Load<SceneObject>("CameraWeatherFx");
  const Ref<CameraWeatherFx> weather = resource ? resource->Copy()->Get<CameraWeatherFx>() : nullptr;
  if (weather) weather->BindToCameraTransform(cameraRigRoot);
  return weather;
}

void CameraWeatherFx::BindToCameraTransform(Ref<engine::Transform> cameraRigRoot) {
  const Ref<engine::Camera> camera = cameraRigRoot->object->Get<engine::Camera>(engine::Scope::Descendants);
  if (!camera) return engine::LogError("[CameraWeatherFx] No camera found on target. Unable to bind");
  rigRoot = cameraRigRoot;
  object->SetParent(rigRoot->object, engine::KeptPose::Local);
  // Collects all children before moving any, since SetParent changes the list that this loop goes
  // through.
  for (auto& child : m_CameraDummy->object->Children()) cameraChildren.push_back(child.get());
  for (auto& child : cameraChildren) child->SetParent(camera->object, engine::KeptPose::Local);

  m_RainController->SetEnabled(false);
  m_SnowController->SetEnabled(false);
  // Rain and snow need the camera even if they are hidden now, since the next colour scheme can show them.
  m_RainController->SetCamera(camera);
  m_SnowController->SetCamera(camera);
  UpdateFromGrading();
}

// ---- the weather

bool CameraWeatherFx::ShowsRain() const { return isAllowedByQuality && IsRaining(); }
bool CameraWeatherFx::ShowsSnow() const { return isAllowedByQuality && IsSnowing(); }

void CameraWeatherFx::UpdateFromGrading() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera()) {
    // Looked up at each update until found, because the race camera may not exist yet when this
    // object is bound. An object set in the resource takes precedence.
    if (!RainFX) RainFX = race->Camera()->object->Child("Camera/RainFx");
    if (!SnowFX) SnowFX = race->Camera()->object->Child("Camera/SnowFx");
  }
  // Must come before the calls of ShowsRain and ShowsSnow, which read it. A changed quality
  // setting takes effect here at the next update, not at once.
  isAllowedByQuality = UserSettingsData::Quality()->levelQuality != eLevelQuality::Low;
  m_RainController->SetEnabled(ShowsRain());
  m_SnowController->SetEnabled(ShowsSnow());
  if (RainFX) RainFX->SetActive(ShowsRain());
  if (SnowFX) SnowFX->SetActive(ShowsSnow());
}

void CameraWeatherFx::SetRainControllerActive(bool active) { m_RainController->SetEnabled(active && ShowsRain()); }
void CameraWeatherFx::SetSnowControllerActive(bool active) { m_SnowController->SetEnabled(active && ShowsSnow()); }
void CameraWeatherFx::SetSnowControllerSetAirParticlesActive(bool active) {
  m_SnowController->SetEmittersActive(active && ShowsSnow());
}
