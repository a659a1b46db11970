#include "toolkit/widgets/DynamicHeadline.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(DynamicHeadline);
REGISTER(DynamicHeadlineGroup);

void DynamicHeadline::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(isAnimated);
  OPTIONAL(background);
  FIELD(label);
  FIELD(mask);
  FIELD(imagesToMask);
  FIELD(animateInOverride);
  FIELD(animateOutOverride);
}

// The default timings are the two entries of "headline" in the shared animations.
KovraCurve DynamicHeadline::TimingOfCovering() const {
  return animateInOverride ? animateInOverride->ToKovraCurve() : AnimationDefinitionMulticurves::Get("headline").animations.at(0);
}
KovraCurve DynamicHeadline::TimingOfUncovering() const {
  return animateOutOverride ? animateOutOverride->ToKovraCurve() : AnimationDefinitionMulticurves::Get("headline").animations.at(1);
}

void DynamicHeadline::AtCreation() {
  GrowBarFrom(Edge::Start);
  mask->SetFillAmount(0);
  if (isAnimated) SetContentVisible(false);
  _animatedIn = !isAnimated;
}

void DynamicHeadline::SetContentVisible(bool isVisible) {
  if (background) background->SetEnabled(isVisible);
  label->SetAlpha(isVisible ? 1 : 0);
  for (auto& image : imagesToMask)
    if (image) image->SetAlpha(isVisible ? 1 : 0);
}

void DynamicHeadline::GrowBarFrom(Edge edge) {
  mask->SetFill({.direction = eFill::Horizontal, .amount = mask->FillAmount(), .backwards = edge == Edge::End});
}

// The bar grows from one edge and shrinks towards the other, so its fixed edge changes while it covers the headline.
void DynamicHeadline::ShowBehindBar() {
  _animatedIn = true;
  SetContentVisible(true);
  GrowBarFrom(Edge::End);
}
void DynamicHeadline::HideBehindBar() {
  _animatedIn = false;
  SetContentVisible(false);
  GrowBarFrom(Edge::Start);
}

// Extends the bar until it covers the headline, then shrinks it towards the other edge.
Ref<Sequence> DynamicHeadline::Sweep(float delay, float speed, Callback<> onCovered) {
  mask->SetFillAmount(0);
  const KovraCurve covering = TimingOfCovering(), uncovering = TimingOfUncovering();
  Ref<Sequence> sweep = Sequence::Create();
  if (delay > 0) sweep->AppendInterval(delay);
  sweep->Append(Tween::Fill(mask, 1, covering.duration / speed)->SetEase(covering.curve));
  sweep->AppendCallback(std::move(onCovered));
  sweep->Append(Tween::Fill(mask, 0, uncovering.duration / speed)->SetEase(uncovering.curve));
  sweep->SetUnscaled();
  return sweep;
}

void DynamicHeadline::Animate(HeadlineAppearance options) {
  const bool isAlreadyShown = label->Text() == _previousText;
  if (isAlreadyShown && !options.force) return;
  KillAnimations();  // a disappearance that is still running would hide the new text
  SetContentVisible(false);
  GrowBarFrom(Edge::Start);
  _animatedIn = true;
  _sequenceAnimate = Sweep(options.delay, /*speed=*/1, To<&DynamicHeadline::ShowBehindBar>(this));
  _previousText = label->Text();
}

void DynamicHeadline::AnimateDisappear(HeadlineDisappearance options) {
  _previousText = "";  // the next call of Animate shows the headline again, even if its text is the same
  if (!options.allowAnimateInFollowOn) Kill(_sequenceAnimate);
  if (!_animatedIn) return;

  Kill(_sequenceAnimateDisappear);
  GrowBarFrom(Edge::End);
  // If the headline is about to appear again, its appearance runs from the beginning once the headline is hidden, and stays in
  // _sequenceAnimate, so that it can be stopped.
  if (_sequenceAnimate) _sequenceAnimate->Rewind();
  _sequenceAnimateDisappear = Sweep(options.delay, options.speedMultiplier, To<&DynamicHeadline::HideBehindBar>(this));
  if (_sequenceAnimate) _sequenceAnimateDisappear->Append(_sequenceAnimate);
}

void DynamicHeadline::KillAnimations() {
  Kill(_sequenceAnimate);
  Kill(_sequenceAnimateDisappear);
  _sequenceAnimate = nullptr;
  _sequenceAnimateDisappear = nullptr;
}

// ---- a group of headlines

void DynamicHeadlineGroup::AnimateSettings::Declare(Declaration& d) {
  FIELD(Enabled);
  FIELD(ForceAnimate);
  FIELD(Delay);
}
void DynamicHeadlineGroup::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(headlines);
  FIELD(animateOnEnable);
}

void DynamicHeadlineGroup::Animate(HeadlineAppearance options) {
  constexpr float interval = .1f;  // s between two headlines
  options.delay = std::max(options.delay, 0.f);
  for (auto& headline : headlines) {
    if (!headline || headline->Label()->Text().empty()) continue;
    headline->Animate(options);
    options.delay += interval;
  }
}
void DynamicHeadlineGroup::AnimateDisappear(HeadlineDisappearance options) {
  for (auto& headline : headlines)
    if (headline) headline->AnimateDisappear(options);
}
void DynamicHeadlineGroup::KillAnimations() {
  for (auto& headline : headlines)
    if (headline) headline->KillAnimations();
}
