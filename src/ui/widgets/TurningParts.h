#pragma once
#include "engine/interface/RectTransform.h"
#include "ui/framework/AnimationDefinition.h"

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
  float newAngle = 0;  // degrees, against the clock
  AnimationDefinition needleAnimation = AnimationDefinition::Get("needle");
};
