#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// A highlight that sweeps over a panel at regular intervals, in real time.
class Sheen : public engine::RectPart {
 public:
  void Animate(bool active);  // true starts one sweep, false stops the running one
  void AtCreation() override;
  void EachFrame() override;
  void AtDestruction() override { Animate(false); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetAnimationActive(bool active) { SetEnabled(active); }  // enables the periodic sweeps

 private:
  bool IsDistanceOverriden() const { return overrideDistance != 0; }
  void ResetPosition();
  float ComputeDistance() const;  // for a whole sweep, in units

  engine::Ref<engine::Graphic> sheenImage;
  engine::Vector2 direction{1, 0};
  bool animateAtCreation = true;                                 // sweeps at regular intervals
  bool immediatelyStartAnimating = false;                        // sweeps once as soon as it exists
  AnimationDefinition anim = AnimationDefinition::Get("sheen");  // its duration is a speed in units/s, its delay the period

  // These replace values of `anim`, and the computed distance, unless they are 0.
  float overridePeriod = 0;    // s
  float overrideSpeed = 0;     // units/s
  float overrideDistance = 0;  // units

  engine::Vector2 startingAnchorPosition{0};
};
