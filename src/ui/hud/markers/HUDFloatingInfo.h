#pragma once
#include "core/Ranges.h"
#include "engine/interface/Graphics.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

namespace engine {
class Camera;
}
namespace KovraEngine {
class DriftCar;
}

namespace UI {

class HUDFloatingInfoHealthBar;

// A small panel above the roof of a car. It follows the car after each camera update, shrinks and fades with the distance from the
// player, and fades in when it appears. HUDFloatingInfoManager provides the panels; subclasses define content and position.
class HUDFloatingInfo : public DataBinderBehaviour<engine::Ref<KovraEngine::DriftCar>> {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  engine::RectTransform& rect = engine::RectOf(*object);
  engine::Ref<engine::CanvasGroup> Group() const { return mGroup; }

  void Initialize();                                   // begins to follow the bound car; the panel has to be active
  static engine::Ref<engine::Camera> GetGameCamera();  // null outside a race

  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override {
    if (HasBoundData()) OnUpdate();
  }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Vector3 GetCarCenterScreenPosition() const;

 protected:
  virtual void OnInitialize() {}
  virtual void OnUpdate() {}           // called in each frame
  virtual void OnCameraUpdated() = 0;  // positions the panel
  void OnBinding(Car car) override;
  void OnUnbinding(Car car) override;

  // Places, scales and fades the panel above the roof; off the screen while the car is behind the camera.
  void FollowCar();

  // The steps of FollowCar, and alternatives to them, for panels that are placed differently
  virtual engine::Vector3 GetCarRoofScreenPosition() const;  // pixels; z: m in front of the camera
  bool IsCarAheadOfCamera() const;
  void MoveTo(engine::Vector3 screenPosition) { rect.SetPosition({screenPosition.x, screenPosition.y, 0}); }
  void MoveOffScreen() { MoveTo(engine::Vector3(9999)); }
  void ScaleWithDistance();
  void FadeWithDistance();
  void ShowOpaque() { mCanvasAlpha = 1; }
  float PixelsPerUnit() const { return rect.LossyScale().x / rect.LocalScale().x; }  // on the screen, without the panel's own scale

  engine::Ref<HUDFloatingInfoHealthBar> m_HealthBar;  // may be absent

 private:
  static constexpr float fullScaleDistance = 35;    // distance from the player in m at which the panel's scale is 1
  static constexpr float distanceStartToFade = 40;  // m
  void OnCameraLateUpdate();
  void UpdateCanvasFade();
  // Returns the opacity: 0 where the panel would cover the player's car. roofOnScreen: as from GetCarRoofScreenPosition
  float AlphaNearPlayer(engine::Vector3 roofOnScreen) const;
  engine::Ref<engine::CanvasGroup> mGroup;
  float mFadeInTimer = 0;             // s since the panel appeared
  float mCanvasAlpha = 1;             // opacity for the car's present position
  FloatRange m_ScaleRange{.35f, 20};  // limits for the scale
};

}  // namespace UI
