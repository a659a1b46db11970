/*
 * Keeps the sky of one camera in step with the colour scheme, by passing the camera to
 * ColorGradeManager at the first frame, on enabling, and when the scheme or the user settings
 * change.
 */
#include "game/race/effects/ColorGradeCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "game/profile/UserSettingsData.h"

REGISTER(ColorGradeCamera);

void ColorGradeCamera::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(weatherParticles);
}
void ColorGradeCamera::AtCreation() {
  camera = object->Get<engine::Camera>();
  ColorGradeManager::ActiveSchemeChanged.Add<&ColorGradeCamera::OnColorGradeSchemeChanged>(this);
  UserSettingsData::OnSettingsChanged.Add<&ColorGradeCamera::OnUserSettingsChanged>(this);
}
void ColorGradeCamera::AtFirstFrame() {
  // AtEnable can run before the first frame, and does nothing until this is set.
  started = true;
  ApplyCurrentColorGradingScheme();
}
void ColorGradeCamera::AtEnable() {
  if (started) ApplyCurrentColorGradingScheme();
}

void ColorGradeCamera::ApplyCurrentColorGradingScheme() {
  if (ColorGradeManager::IsInstantiated()) ColorGradeManager::Instance()->ApplyCameraSettings(camera);
}
void ColorGradeCamera::OnColorGradeSchemeChanged(ColorGradeManager::Scheme scheme) {
  // Uses the scheme from the event, whereas the other paths let the manager find the active one.
  if (camera && camera->object->IsActive()) ColorGradeManager::Instance()->ApplyCameraSettings(camera, scheme);
}
void ColorGradeCamera::OnUserSettingsChanged() {
  if (camera && camera->object->IsActive()) ApplyCurrentColorGradingScheme();
}
