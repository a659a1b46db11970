#include "toolkit/framework/AnimationHelper.h"
#include <climits>
#include "core/QuonLog.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/animation/Animator.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/FloatingText.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

// ---- panels

// Moves the panel to a point `distance` above its place, and lets it slide back. If other code moves the panel meanwhile, for
// example because the device was rotated, the panel slides to the new place.
static Ref<Tween> SlideIn(Ref<RectTransform> panel, float distance, float duration) {
  float placeY = panel->AnchoredPosition().y;
  float lastSetY = placeY;
  auto moveAbovePlace = [panel, placeY, lastSetY](float offset) mutable {
    const Vector2 position = panel->AnchoredPosition();
    const bool wasMoved = position.y != lastSetY;
    if (wasMoved) placeY = position.y;
    lastSetY = placeY + offset;
    panel->SetAnchoredPosition({position.x, lastSetY});
  };
  moveAbovePlace(distance);
  return Tween::Value(panel, /*from=*/distance, /*to=*/0, duration, moveAbovePlace);
}

AnimationHelper::SequenceRef AnimationHelper::AnimateInPanel(Rect panel, PanelOptions options) {
  const auto& timings = AnimationDefinitionMulticurves::Get("panelSlideIn").animations;
  const KovraCurve& move = timings.at(0);
  const KovraCurve& fade = timings.at(1);
  const Ref<CanvasGroup> group = SceneObjectExtensions::GetOrAddComponent<CanvasGroup>(panel->object);
  group->SetAlpha(0);
  SequenceRef sequence = Sequence::Create();
  sequence->AppendInterval(move.delay * float(options.panelIndex));
  sequence->Append(SlideIn(panel, float(options.verticalDistance), move.duration)->SetEase(move.curve));
  sequence->Join(Tween::Fade(group, 1, fade.duration)->SetEase(fade.curve));
  sequence->AppendCallback(std::move(options.callback));
  return sequence;
}

void AnimationHelper::RotateReveal(Rect rect, const AnimationDefinition& timing, float delay, Callback<> onComplete) {
  const Vector3 edgeOn(0, -90, 0);  // degrees
  Tween::LocalRotate(rect, edgeOn, timing.duration)
      ->SetEase(timing.curve)
      ->From()
      ->SetDelay(delay)
      ->OnStart(To(rect.Get(), [rect] { rect->object->SetActive(true); }))
      ->OnComplete(std::move(onComplete));
}

void AnimationHelper::DisableLayoutWorkAround(Rect layout) {
  const Ref<LayoutGroup> group = layout->object->Get<LayoutGroup>();
  if (!group) return;

  group->SetEnabled(true);
  LayOutAll(*layout);
  std::vector<Placement> placements;
  for (auto& child : layout->object->Children()) placements.push_back(RectOf(*child).Place());

  group->SetEnabled(false);  // moves the children back to their places in the template
  LayOutAll(*layout);
  for (size_t i = 0; i < placements.size(); ++i) RectOf(*layout->object->Children()[i]).SetPlace(placements[i]);
}

// ---- attention

AnimationHelper::TweenRef AnimationHelper::AnimateScale(Rect rect, float scale, float speed) {
  if (!rect) return nullptr;
  if (TweenRef running = Tween::Find(tweenScaleId, rect)) return running;
  const AnimationDefinition& pulse = AnimationDefinition::Get("scalePulse");
  return Tween::Scale(rect, scale, pulse.duration / speed)->SetEase(pulse.curve)->SetLoops(-1, LoopType::Yoyo)->SetId(tweenScaleId);
}

template <class Faded> static void RiseAndFade(RectTransform& rect, Ref<Faded> fadedPart, Callback<> onComplete) {
  constexpr float delay = .75f;         // s
  constexpr float duration = 1;         // s
  constexpr float relativeRise = 1.2f;  // distance by which the text rises, relative to its own height
  // The id of this animation, with which it is ended without ending other tweens of the rectangle.
  const std::string id = "gain" + std::to_string(rect.Id().slot) + "." + std::to_string(rect.Id().generation);
  Tween::CompleteAndKillAll(id);  // returns the rectangle to its place if an earlier animation is still running

  rect.object->SetActive(true);
  const Vector2 startPosition = rect.AnchoredPosition();
  auto finish = [&rect, startPosition, onComplete] {
    rect.SetAnchoredPosition(startPosition);
    rect.object->SetActive(false);
    onComplete();
  };
  Tween::AnchorMoveY(&rect, startPosition.y + rect.SizeDelta().y * relativeRise, duration)
      ->SetDelay(delay)
      ->SetId(id)
      ->OnComplete({&rect, finish});

  if (!fadedPart) return;
  Tween::KillAll(fadedPart);
  fadedPart->SetAlpha(1);
  Tween::Fade(fadedPart, 0, duration)->SetDelay(delay)->SetEase(Ease::Linear);
}
void AnimationHelper::AnimateGain(Label label, Callback<> onComplete) {
  RiseAndFade(label->rect, Ref<Graphic>(label), std::move(onComplete));
}
void AnimationHelper::AnimateGain(Rect rect, Callback<> onComplete) {
  RiseAndFade(*rect, rect->object->Get<CanvasGroup>(), std::move(onComplete));
}

Ref<FloatingText> AnimationHelper::AnimateFloatingText(
    const std::string& id, const std::string& text, Vector2 position, Rect parent) {
  return FloatingTextManager::Create(id, text, position, parent);
}

// ---- texts and numbers

AnimationHelper::TweenRef AnimationHelper::RevealText(Label label, Callback<> endCallback, float delay) {
  const int count = label->CharacterCount();
  label->SetVisibleCount(0);
  auto show = [label, count](float characters) {
    constexpr int allCharacters = INT_MAX;  // shows the whole text, even if it is replaced by a longer one
    label->SetVisibleCount(characters < float(count) ? int(characters) : allCharacters);
  };
  return Tween::Value(label, /*from=*/0, /*to=*/float(count), float(count) / REVEAL_TEXT_SPEED, show)
      ->SetEase(Ease::Linear)
      ->SetUnscaled()
      ->SetDelay(delay)
      ->OnComplete(std::move(endCallback));
}

AnimationHelper::SequenceRef AnimationHelper::AnimateNumber(Label label, int startAmount, int newAmount, NumberOptions options) {
  constexpr float largeScale = 1.2f;
  constexpr float scalingTime = .1f;  // s
  const SequenceRef sequence = options.sequence ? options.sequence : Sequence::Create();
  const auto scaleTo = [&](float scale) {
    if (options.scaleUp) sequence->Append(Tween::Scale(&label->rect, scale, scalingTime)->SetDelay(options.delay));
  };
  auto setText = [label, suffix = options.appendString](int amount) {
    const std::string number = StringHelpers::FormatValueCommas(amount);
    label->SetText(number + suffix);
  };

  scaleTo(largeScale);
  const auto getStart = [startAmount] { return startAmount; };  // tweens of whole numbers take their start value from a function
  const Ref<Tween> count = Tween::Value<int>(label, getStart, setText, newAmount, options.duration);
  sequence->Append(count->SetDelay(options.delay));
  if (options.completeCallback) sequence->AppendCallback(std::move(options.completeCallback));
  scaleTo(1);
  sequence->SetUnscaled();
  return sequence;
}

// ---- not called by the game yet

float AnimationHelper::mainCanvasWidth() {
  const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault();
  return screens ? screens->Canvas()->Pixels().x : 0;
}

bool AnimationHelper::SafeKill(TweenRef tween) {
  if (!tween) return false;
  tween->Kill();
  return true;
}
void AnimationHelper::SafeComplete(TweenRef tween) {
  if (tween) tween->Complete();
}

void AnimationHelper::AnimateOutPanel(Rect panel, PanelOptions options) {
  const auto& timings = AnimationDefinitionMulticurves::Get("panelSlideOut").animations;
  const KovraCurve& move = timings.at(0);
  const KovraCurve& fade = timings.at(1);
  Tween::LocalMoveY(panel, float(options.verticalDistance), move.duration)
      ->SetEase(move.curve)
      ->SetRelative()
      ->SetDelay(move.delay * float(options.panelIndex))
      ->SetId(panelAnimTweenId)
      ->OnComplete(std::move(options.callback));
  const Ref<CanvasGroup> group = panel->object->Get<CanvasGroup>();
  if (!group) return QuonLog::LogWarning("Could not find a canvasGroup on " + panel->object->name);
  group->SetAlpha(1);
  Tween::Fade(group, 0, fade.duration)
      ->SetEase(fade.curve)
      ->SetDelay(fade.delay * float(options.panelIndex))
      ->SetId(panelAnimTweenId);
}

void AnimationHelper::AnimateDistance(Label label, float startAmount, float newAmount) {
  constexpr float largeScale = 1.5f;
  constexpr float scalingTime = 7 / 30.f;  // s
  auto setText = [label](float meters) { label->SetText(StringHelpers::FormatDistance(meters, {.includeUnits = false})); };
  Tween::Scale(&label->rect, largeScale, scalingTime);  // enlarges the label while the number begins to change
  SequenceRef sequence = Sequence::Create();
  sequence->Append(Tween::Value(label, startAmount, newAmount, /*duration=*/1, setText));
  sequence->Append(Tween::Scale(&label->rect, 1, scalingTime)->SetEase(Ease::OutBounce));
}

Routine AnimationHelper::ScaleAndFlash(
    Rect rect, Ref<Graphic> glow, int flashCount, float flashDuration, float flashScale, float originalScale, float delay) {
  if (rect && delay > 0) co_await Seconds(delay);
  for (int i = 0; i < flashCount && rect; ++i) {
    Flash(glow, flashDuration);
    Tween::KillAll(rect);
    rect->SetLocalScale(flashScale);
    const Ref<Tween> shrinking = Tween::Scale(rect, originalScale, flashDuration);
    co_await shrinking;
  }
}

void AnimationHelper::Flash(Ref<Graphic> glow, float flashDuration) {
  if (!glow) return;
  glow->object->SetActive(true);
  Tween::KillAll(glow);
  glow->SetColor({1, 1, 1, .7f});
  Tween::Fade(glow, 0, flashDuration)->OnComplete(To(glow.Get(), [glow] { glow->object->SetActive(false); }));
}

Routine AnimationHelper::Play(Ref<Animator> animation, std::string clipName, bool useTimeScale, Callback<> onComplete) {
  animation->SetUnscaled(!useTimeScale);
  animation->Play(clipName);
  if (useTimeScale) co_return;  // the clip continues, but onComplete isn't called

  co_await NextFrame();
  const auto isPlaying = [&] { return animation && animation->CurrentState() == clipName && animation->NormalizedTime() < 1; };
  while (isPlaying()) co_await NextFrame();
  co_await NextFrame();
  onComplete();
}
