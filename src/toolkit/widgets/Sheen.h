#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// A highlight that sweeps over a panel at regular intervals, in real time.
class Sheen : public engine::RectPart {
 public:
  void Animate(bool active);  // true: starts a single sweep; false: stops the running one
  void AtCreation() override;
  void EachFrame() override;
  void AtDestruction() override { Animate(false); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetAnimationActive(bool active) { SetEnabled(active); }  // enables the periodic sweeps

 private:
  bool IsDistanceOverriden() const { return overrideDistance != 0; }
  void ResetPosition();
  float ComputeDistance() const;                                                      // length of a whole sweep in units
  float Period() const { return overridePeriod != 0 ? overridePeriod : anim.delay; }  // s; 0: sweeps only on request

  // The moving highlight. The template has to put its pivot on the right edge: ResetPosition relies on that.
  engine::Ref<engine::Graphic> sheenImage;
  engine::Vector2 direction{1, 0};
  bool animateAtCreation = true;                                 // sweeps periodically
  bool immediatelyStartAnimating = false;                        // also sweeps once as soon as the panel exists
  AnimationDefinition anim = AnimationDefinition::Get("sheen");  // its duration is a speed in units/s, its delay the period

  // Templates can replace the values of `anim`, and the distance that ComputeDistance returns. 0: not replaced.
  float overridePeriod = 0;    // s
  float overrideSpeed = 0;     // units/s
  float overrideDistance = 0;  // units

  engine::Vector2 startingAnchorPosition{0};
};
