#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// A headline that a bar reveals by sweeping over it, and hides in the same way. Runs in real time.
class DynamicHeadline : public engine::RectPart {
 public:
  void Animate(float delay = 0, bool force = false);  // an unchanged text needs force, unless it has disappeared meanwhile
  // allowAnimateInFollowOn: an appearance that is still pending follows afterwards, instead of being cancelled.
  void AnimateDisappear(float delay = 0, float speedMultiplier = 1, bool allowAnimateInFollowOn = false);
  void KillAnimations();
  engine::Ref<engine::TextLabel> Label() const { return label; }

  void AtCreation() override;
  void AtDestruction() override { KillAnimations(); }
  void Declare(engine::Declaration& d) override;

 private:
  KovraCurve SweepIn() const;
  KovraCurve SweepOut() const;
  void ShowContent(bool isVisible);
  // Called while the bar covers everything: the headline appears or disappears behind it.
  void Cover() {
    ShowContent(true);
    MaskFrom(/*fromEnd=*/true);
  }
  void Clear() {
    ShowContent(false);
    MaskFrom(/*fromEnd=*/false);
  }
  void MaskFrom(bool fromEnd);  // the edge from which the bar grows
  engine::Ref<engine::Sequence> Sweep(float delay, float speed, engine::Callback<> onCovered);

  bool isAnimated = true;  // hidden until Animate is called
  engine::Ref<engine::Graphic> background;
  engine::Ref<engine::TextLabel> label;
  engine::Ref<engine::Image> mask;  // the bar
  std::vector<engine::Ref<engine::Graphic>> imagesToMask;
  std::optional<AnimationDefinition> animateInOverride, animateOutOverride;
  engine::Ref<engine::Sequence> _sequenceAnimate, _sequenceAnimateDisappear;
  std::string _previousText = "init";
  bool _animatedIn = false;  // visible, or about to appear
};

// Several headlines, one after another.
class DynamicHeadlineGroup : public engine::Component {
 public:
  void Animate(float delay = 0, bool force = false);
  void AnimateDisappear(float delay = 0, float speedMultiplier = 1, bool allowAnimateInFollowOn = false);  // all at once
  void KillAnimations();
  void AtEnable() override {
    if (animateOnEnable.Enabled) Animate(animateOnEnable.Delay, animateOnEnable.ForceAnimate);
  }
  void Declare(engine::Declaration& d) override;

 private:
  struct AnimateSettings {
    bool Enabled = false, ForceAnimate = false;
    float Delay = 0;  // s
    void Declare(engine::Declaration& d);
  };
  AnimateSettings animateOnEnable;
  std::vector<engine::Ref<DynamicHeadline>> headlines;
};
