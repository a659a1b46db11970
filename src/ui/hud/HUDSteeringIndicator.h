#pragma once
#include "engine/interface/Fields.h"
#include "engine/interface/RectTransform.h"
#include "ui/hud/ThumbPulse.h"

namespace KovraEngine {
class DriftCar;
class PlayerCarInput;
}  // namespace KovraEngine

namespace UI {

// Shows where the thumb steers: a dial follows the finger, and its arrow turns with the wheels. Without a touch, the dial
// disappears, and the thumb icon returns to its rest position. Only reads the car's input.
class HUDSteeringIndicator : public engine::RectPart {
 public:
  static constexpr float ANGLE_MAX = 45;             // angle of the arrow at full steering, in degrees
  static constexpr float SteeringAreaHeight = .75f;  // share of the screen; touches above it don't steer

  void Initialize(engine::Ref<KovraEngine::DriftCar> car);
  void ResetIndicator();                    // returns to the rest position without animation
  void SetLock(bool to) { isLocked = to; }  // while locked, dial and thumb stay as they are

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void StartPulse();  // the ring pulses until the player touches the screen
  void StopPulse();
  void SetTutorialThumbFocus(bool isTutorial);  // true: shows the thumb without the dial
  void PositionContainerForBrakeTutorial();

 private:
  static constexpr float FadeDuration = .5f;  // s
  void TriggerResponse(bool isPortrait);      // called after a rotation of the device
  void OnFingerDown();
  void OnFingerUp();
  void UpdateTouchPosition(const KovraEngine::PlayerCarInput& input);
  void FollowFinger(bool isTouched);
  void MoveToRest(float height);  // units from the lower edge
  void KillFades();

  engine::Ref<KovraEngine::DriftCar> car;
  engine::Ref<engine::CanvasGroup> dialContainerGroup;  // null until AtCreation
  engine::Ref<engine::Tween> dialTween;
  engine::Ref<engine::Tween> fadeThumbTween;
  ThumbPulse pulse;
  engine::Vector2 touchPosition{0};  // units, from the lower left
  float angleRotation = 0;           // degrees
  bool isFingerDown = false;
  bool isTutorialThumbOnly = false;
  bool isLocked = false;

  // ---- set by the template
  engine::Ref<engine::RectTransform> container;  // anchored to the lower left
  engine::Ref<engine::RectTransform> dialContainer;
  engine::Ref<engine::Image> angleArrow;
  engine::Ref<engine::Image> thumbIcon;
  engine::Ref<engine::Image> thumbPulse;  // the ring that pulses around the thumb
  engine::SpriteName thumbActiveSprite = "control/thumb-down";
  engine::SpriteName thumbInactiveSprite = "control/thumb";
};

}  // namespace UI
