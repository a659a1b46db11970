#include "game/race/effects/FxLightFlare.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/vehicle/assembly/Vehicle.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

REGISTER(FXLightFlareLight);
REGISTER(FxLightFlare);

// The car's body doesn't hide a lamp that is less than this distance in m behind its surface.
static constexpr float rayDistanceTollerance = .1f;
static constexpr float fadeInDuration = .45f;  // s
static constexpr float fadeOutDuration = .1f;  // s

// Degrees between the lamp's axis and the line of sight. The flare shrinks from its full size at 46.9 degrees to nothing at 91.4.
// Beyond cutoffAngle it is off, and has to fade in again.
static constexpr float startAngle = 18.6f;
static constexpr float maxAngle = 110;
static constexpr float zeroSizeAngle = maxAngle - startAngle;  // 91.4
static constexpr float divideAngle = 44.5f;                    // degrees in which the flare shrinks
static constexpr float cutoffAngle = 140;

void FXLightFlareLight::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(meshRenderer);
  FIELD(color);
}
void FxLightFlare::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isFrontLight);
  FIELD(isGameLight);
}

void FxLightFlare::Setup(Vector3 forward) {
  initialRotation = object->Transform()->Parent()->InverseTransformDirection(isFrontLight ? -forward : forward);
  const auto globals = Data_Cars::Settings().Globals();
  scaleMultiplier = isFrontLight ? globals->headlightScale : globals->tailLightScale;
  if (!lightInfo) CreateLight();
  Clear();
}
void FxLightFlare::CreateLight() {
  const char* path = isFrontLight ? "Vehicle/FX/fx_lightFront" : "Vehicle/FX/fx_lightRear";
  const Ref<FXLightFlareLight> flareTemplate = engine::Resources::Load<FXLightFlareLight>(path);
  if (!flareTemplate) return;
  lightInfo = flareTemplate->object->Copy(object)->Get<FXLightFlareLight>();
  lightInfo->object->layer = object->layer;
}

void FxLightFlare::Clear() {
  if (Renderer()) Renderer()->SetEnabled(false);
  isVisible = isFading = false;  // the flare reappears when it is visible again
}
void FxLightFlare::TriggerCrash() {
  if (Renderer()) Renderer()->Destroy();
}

void FxLightFlare::SetVisiblity(bool state) {
  if (state == isVisible) return;
  isVisible = state;
  isFading = true;
}

void FxLightFlare::AfterFrame() {
  if (!billboardCamera) billboardCamera = engine::Camera::Main();
  if (!billboardCamera || !billboardCamera->object->IsActive()) return;
  const engine::Transform& viewer = *billboardCamera->object->Transform();
  CheckLineOfSight(viewer);
  angleScale = Clamp01((zeroSizeAngle - AngleTo(viewer)) / divideAngle);
  BillBoardTowards(viewer);
  VisibilityUpdate();
}

float FxLightFlare::AngleTo(const engine::Transform& viewer) const {
  const Vector3 direction = object->Transform()->Position() - viewer.Position();
  return engine::Angle(engine::Normalized(direction), object->Transform()->Parent()->TransformDirection(initialRotation));
}

void FxLightFlare::CheckLineOfSight(const engine::Transform& viewer) {
  const Vector3 position = object->Transform()->Position();
  const Vector3 direction = engine::Normalized(position - viewer.Position());
  const float distance = engine::Distance(position, viewer.Position());
  const bool isFacingViewer = AngleTo(viewer) <= cutoffAngle;
  SetVisiblity(isFacingViewer && !IsHiddenByBody(viewer.Position(), direction, distance));
}

void FxLightFlare::BillBoardTowards(const engine::Transform& viewer) {
  engine::Transform& transform = *object->Transform();
  transform.SetRotation(engine::LookRotation(viewer.Forward(), viewer.Up()));
  // The flare shrinks as the viewer comes nearer than 6 m, so that it doesn't fill the picture.
  constexpr float sizePerMeter = .5f, minSize = .2f, fullSize = 3;  // the full size is reached at 3 / .5 = 6 m
  const float distance = engine::Dot(transform.Position() - viewer.Position(), viewer.Forward());
  const float size = engine::Clamp(distance * sizePerMeter, minSize, fullSize);
  transform.SetLocalScale(Vector3(size / fullSize * angleScale * scaleMultiplier));
}

bool FxLightFlare::IsHiddenByBody(Vector3 from, Vector3 direction, float distance) {
  Ref<KovraEngine::Vehicles::Vehicle> car =
      object->Get<KovraEngine::Vehicles::Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  if (!car || !car->MeshCollider) return false;
  constexpr float rayLength = 100;  // m; farther lamps are too small for this to matter
  const engine::RaycastHit hit = car->MeshCollider->Raycast(from, direction, rayLength);
  return hit && hit.distance <= distance - rayDistanceTollerance;
}

// Continues to fade. Switches the flare on before it fades in, and off when it has faded out.
void FxLightFlare::VisibilityUpdate() {
  if (!Renderer() || !isFading) return;
  if (isVisible && !Renderer()->IsEnabled()) {
    visibilityCurrent = 0;
    Renderer()->SetEnabled(true);
  }

  const float target = isVisible ? 1.f : 0.f;
  const float fadeDuration = isVisible ? fadeInDuration : fadeOutDuration;
  // A disabled camera renders only after changes, so a fade would get stuck.
  const bool canFade = billboardCamera && billboardCamera->IsEnabled();
  if (canFade) visibilityCurrent = engine::MoveTowards(visibilityCurrent, target, engine::Clock::delta / fadeDuration);
  else visibilityCurrent = target;
  if (visibilityCurrent == target) {
    isFading = false;
    Renderer()->SetEnabled(isVisible);
  }
  ApplyColor(visibilityCurrent);
}
void FxLightFlare::ApplyColor(float visibility) {
  static const engine::PropertyId color = "_Color";
  const float brightness = visibility * intensity * intensityMultiplier;
  engine::PropertyBlock block;
  block.SetVector(color, {lightInfo->color.r * brightness, lightInfo->color.g * brightness, lightInfo->color.b * brightness, 1});
  Renderer()->SetPropertyBlock(block);
}

// ---- thumbnails

void FxLightFlare::ValidateToCamera(Ref<engine::Camera> camera, float toAngleScale) {
  angleScale = toAngleScale;
  if (camera) {
    CheckLineOfSight(*camera->object->Transform());
    BillBoardTowards(*camera->object->Transform());
  }
  if (Renderer()) Renderer()->SetEnabled(isVisible);
}
void FxLightFlare::HeadlightsOnForThumbnail() {
  constexpr float thumbnailScale = 2;  // large enough for a small picture
  if (!lightInfo) Setup(engine::Vector3Forward);
  if (!Renderer()) return;
  Renderer()->SetEnabled(isFrontLight);
  // Only the thumbnail shows this state. Afterwards, the flare fades in again if it is visible.
  isVisible = false;
  isFading = true;
  if (!isFrontLight) return;
  object->Transform()->SetLocalEulerAngles({0, 180, 0});  // towards a viewer in front of the car
  object->Transform()->SetLocalScale(Vector3(thumbnailScale));
  ApplyColor(1);
}
