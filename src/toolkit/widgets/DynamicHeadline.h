#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/animation/Sequence.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

struct HeadlineAppearance {
  float delay = 0;     // s
  bool force = false;  // animates the headline even if the same text is already visible
};
struct HeadlineDisappearance {
  float delay = 0;  // s
  float speedMultiplier = 1;
  // true: if Animate was called before, the headline appears again after it has disappeared. false: that appearance is cancelled.
  bool allowAnimateInFollowOn = false;
};

// A headline that a bar reveals by sweeping over it, and hides in the same way. Runs in real time.
class DynamicHeadline : public engine::RectPart {
 public:
  void Animate(HeadlineAppearance options = {});
  void AnimateDisappear(HeadlineDisappearance options = {});
  void KillAnimations();  // stops at once; the bar may stay half-way
  engine::Ref<engine::TextLabel> Label() const { return label; }

  void AtCreation() override;
  void AtDestruction() override { KillAnimations(); }
  void Declare(engine::Declaration& d) override;

 private:
  KovraCurve TimingOfCovering() const;    // the bar grows over the headline
  KovraCurve TimingOfUncovering() const;  // the bar shrinks, and uncovers the headline
  void SetContentVisible(bool isVisible);
  // Called while the bar covers everything: the headline appears or disappears behind it.
  void ShowBehindBar();
  void HideBehindBar();
  enum class Edge { Start, End };
  void GrowBarFrom(Edge edge);
  engine::Ref<engine::Sequence> Sweep(float delay, float speed, engine::Callback<> onCovered);

  bool isAnimated = true;  // hidden until Animate is called
  engine::Ref<engine::Graphic> background;
  engine::Ref<engine::TextLabel> label;
  engine::Ref<engine::Image> mask;                         // the bar, which covers the headline
  std::vector<engine::Ref<engine::Graphic>> imagesToMask;  // pictures that appear with the headline
  std::optional<AnimationDefinition> animateInOverride;
  std::optional<AnimationDefinition> animateOutOverride;
  engine::Ref<engine::Sequence> _sequenceAnimate;
  engine::Ref<engine::Sequence> _sequenceAnimateDisappear;
  std::string _previousText = "init";  // text at the last appearance; initially a text that no headline has
  bool _animatedIn = false;            // visible, or about to appear: AnimateDisappear has something to do
};

// Several headlines, one after another.
class DynamicHeadlineGroup : public engine::Component {
 public:
  void Animate(HeadlineAppearance options = {});
  void AnimateDisappear(HeadlineDisappearance options = {});  // hides all headlines at once
  void KillAnimations();
  void AtEnable() override {
    if (animateOnEnable.Enabled) Animate({.delay = animateOnEnable.Delay, .force = animateOnEnable.ForceAnimate});
  }
  void Declare(engine::Declaration& d) override;

 private:
  struct AnimateSettings {
    bool Enabled = false;
    bool ForceAnimate = false;
    float Delay = 0;  // s
    void Declare(engine::Declaration& d);
  };
  AnimateSettings animateOnEnable;
  std::vector<engine::Ref<DynamicHeadline>> headlines;
};
