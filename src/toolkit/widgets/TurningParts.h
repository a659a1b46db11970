#pragma once
#include "engine/interface/RectTransform.h"
#include "toolkit/framework/AnimationDefinition.h"

// Rotates a picture clockwise by a full turn every five seconds.
class PerpetualRotation : public engine::Component {
 public:
  void AtCreation() override;
  void AtDestruction() override { engine::Tween::KillAll(rectTransformToRotate); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<engine::RectTransform> RectTransformToRotate() const { return rectTransformToRotate; }

 private:
  engine::Ref<engine::RectTransform> rectTransformToRotate;
};

// A clock's needle, which advances by a quarter turn again and again.
class AnimateClockNeedle : public engine::RectPart {
 public:
  void AtFirstFrame() override { Tick(); }
  void Declare(engine::Declaration& d) override;

 private:
  void Tick();  // turns the needle to newAngle
  void AtTickEnd();
  float newAngle = 0;  // degrees; negative, since the needle turns clockwise
  AnimationDefinition needleAnimation = AnimationDefinition::Get("needle");
};

namespace UI::Animations {

// Rotates a part of the interface at a constant speed, even while the game is paused. No template uses this class yet. Templates
// have to call it "UIRotate", since "Rotate" is another component.
class Rotate : public engine::Component {
 public:
  void AtEnable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector3 mEulerAngles{0};       // degrees
  engine::Vector3 m_AxisScale{0, 0, 1};  // factor of the speed for each axis
  float m_DegreesPerSecond = 5;
};

}  // namespace UI::Animations
