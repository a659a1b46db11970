#pragma once
#include "engine/core/Color.h"
#include "engine/render/Renderer.h"
#include "game/race/effects/FxBase.h"

// The visible part of a lamp, from the template "Vehicle/FX/fx_lightFront" or "fx_lightRear".
class FXLightFlareLight : public engine::Component {
 public:
  engine::Ref<engine::MeshRenderer> meshRenderer;
  engine::Color color;  // at full light
  void Declare(engine::Declaration& d) override;
};

// The glare of a lamp. It faces the viewer, is smaller from the side, and fades out where the car's body hides it.
class FxLightFlare : public engine::Component, public IFxCar {
 public:
  bool isFrontLight = false;
  bool isGameLight = false;  // true in races, false in the garage
  float intensity = 1;
  float intensityMultiplier = 1;
  engine::Ref<engine::Camera> billboardCamera;  // null: the main camera

  void Setup(engine::Vector3 forward);  // forward direction of the car
  void SetVisiblity(bool state);
  void HeadlightsOnForThumbnail();                                              // switches front lights on, and rear lights off
  void ValidateToCamera(engine::Ref<engine::Camera> camera, float angleScale);  // adapts the flare to this camera at once

  void TriggerCrash() override;  // the lamp is broken for good
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  engine::MeshRenderer* Renderer() const { return lightInfo ? lightInfo->meshRenderer.Get() : nullptr; }
  void UpdateForViewer(const engine::Transform& viewer);  // updates visibility and size
  void BillBoardTowards(const engine::Transform& viewer);
  bool IsHiddenByBody(engine::Vector3 from, engine::Vector3 direction, float distance);
  void VisibilityUpdate();
  void ApplyColor(float visibility);

  engine::Ref<FXLightFlareLight> lightInfo;
  engine::Vector3 initialRotation{0, 0, 1};  // viewing direction from directly in front of the lamp, in the car's space
  float angleScale = 0;                      // size seen from the current angle, 0 to 1
  float scaleMultiplier = 1;
  float visibilityCurrent = 0;
  bool isFading = false;
  bool isVisible = false;
};
