#pragma once
#include "engine/core/Color.h"
#include "engine/render/Renderer.h"
#include "game/race/effects/FxBase.h"

// The visible part of a lamp, from the template "Vehicle/FX/fx_lightFront" or "fx_lightRear".
class FXLightFlareLight : public engine::Component {
 public:
  engine::Ref<engine::MeshRenderer> meshRenderer;
  engine::Color color;  // colour of the flare at full light
  void Declare(engine::Declaration& d) override;
};

// The glare of a lamp, shown by a FXLightFlareLight. It faces the viewer, is smaller from the side, and fades out where the car's
// body hides it.
class FxLightFlare : public engine::Component, public IFxCar {
 public:
  bool isFrontLight = false;
  bool isGameLight = false;                     // only marks the place of a brake light, which cars have in races
  float intensity = 1;                          // brightness; set by the front and rear parts of the car
  float intensityMultiplier = 1;                // lower on the reflection of a car
  engine::Ref<engine::Camera> billboardCamera;  // null: the main camera

  void Setup(engine::Vector3 forward);  // forward direction of the car

  // For thumbnails, which are drawn at once.
  void HeadlightsOnForThumbnail();  // switches front lights on, and rear lights off
  // Adapts the flare to the camera. angleScale: 1 is the full size, from any angle
  void ValidateToCamera(engine::Ref<engine::Camera> camera, float angleScale);

  void TriggerCrash() override;  // breaks the lamp for good, also after a respawn
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  void CreateLight();
  engine::MeshRenderer* Renderer() const { return lightInfo ? lightInfo->meshRenderer.Get() : nullptr; }
  float AngleTo(const engine::Transform& viewer) const;    // degrees between the lamp's axis and the line of sight
  void CheckLineOfSight(const engine::Transform& viewer);  // starts to fade if the viewer begins or ceases to see the lamp
  void BillBoardTowards(const engine::Transform& viewer);  // turns the flare to the viewer, and sets its size
  bool IsHiddenByBody(engine::Vector3 from, engine::Vector3 direction, float distance);
  void SetVisiblity(bool state);  // starts to fade
  void VisibilityUpdate();        // continues to fade
  void ApplyColor(float visibility);

  engine::Ref<FXLightFlareLight> lightInfo;
  // In spite of its name, a direction: from a viewer who stands right in front of the lamp to the lamp, in the parent object's
  // space.
  engine::Vector3 initialRotation{0, 0, 1};
  float angleScale = 0;  // size seen from the current angle, 0 to 1
  float scaleMultiplier = 1;
  float visibilityCurrent = 0;  // 0 to 1
  bool isFading = false;
  bool isVisible = false;
};
