#pragma once
#include "engine/core/Colour.h"
#include "engine/render/Renderer.h"
#include "game/race/effects/FxBase.h"

// What is seen of a lamp: the template "Vehicle/FX/fx_lightFront" or "fx_lightRear".
class FXLightFlareLight : public engine::Component {
 public:
  engine::Ref<engine::MeshRenderer> meshRenderer;
  engine::Colour colour;  // at full light
  void Declare(engine::Declaration& d) override;
};

// A lamp's glare. It faces the viewer, is smaller from the side, and fades where the car's own body hides it.
class FxLightFlare : public engine::Component, public IFxCar {
 public:
  bool isFrontLight = false;
  bool isGameLight = false;  // for races; the others are for the garage
  float intensity = 1, intensityMultiplier = 1;
  engine::Ref<engine::Camera> billboardCamera;  // none: the main one

  void Setup(engine::Vector3 forward);  // of the car
  void SetVisiblity(bool state);
  void HeadlightsOnForThumbnail();                                              // and the rear ones off
  void ValidateToCamera(engine::Ref<engine::Camera> camera, float angleScale);  // as that one sees it, at once

  void TriggerCrash() override;  // it is broken for good
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  engine::MeshRenderer* Renderer() const { return lightInfo ? lightInfo->meshRenderer.Get() : nullptr; }
  void SeeFrom(const engine::Transform& eye);  // whether, and how large
  void BillBoardTowards(const engine::Transform& eye);
  bool IsBehindTheBody(engine::Vector3 from, engine::Vector3 way, float distance);
  void VisibilityUpdate();
  void ShowColour(float share);

  engine::Ref<FXLightFlareLight> lightInfo;
  engine::Vector3 initialRotation{0, 0, 1};  // the way that one looks who sees it head-on, in the car's space
  float angleScale = 0, scaleMultiplier = 1, visibilityCurrent = 0;
  bool isFading = false, isVisible = false;
};
