#pragma once
#include "engine/interface/RectTransform.h"
#include "ui/framework/AnimationDefinition.h"

namespace UI::Animations {

// Turns what it is on, in real time.
class Rotate : public engine::Component {
 public:
  void AtEnable() override { mEulerAngles = object->Transform()->LocalEulerAngles(); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector3 mEulerAngles{0};
  float m_DegreesPerSecond = 5;
  engine::Vector3 m_AxisScale{0, 0, 1};
};

}  // namespace UI::Animations

// Turns a picture once round every five seconds.
class PerpetualRotation : public engine::Component {
 public:
  engine::Ref<engine::RectTransform> RectTransformToRotate() const { return rectTransformToRotate; }
  void AtCreation() override;
  void AtDestruction() override { engine::Tween::KillAll(rectTransformToRotate); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RectTransform> rectTransformToRotate;
};

// The needle of a clock, that goes on by a quarter turn again and again.
class AnimateClockNeedle : public engine::RectPart {
 public:
  void AtFirstFrame() override { Tick(); }
  void AtDestruction() override { engine::Tween::KillAll(&rect); }
  void Declare(engine::Declaration& d) override;

 private:
  void Tick();
  void AtTickEnd();
  float newAngle = 0;                                  // degrees, against the clock
  AnimationDefinition needleAnimation = AnimationDefinition::Get("needle");
};
