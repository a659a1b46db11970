#include "toolkit/widgets/NumberCountAnimator.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

void NumberCountAnimator::SetUseIndependentUpdate(bool to) {
  useIndependentUpdate = to;
  if (tweener) tweener->SetUnscaled(to);
}

NumberCountAnimator& NumberCountAnimator::FromTo(float begin, float end, float timePerInteger, float maxDuration) {
  return FromToFixedDuration(begin, end, std::min(std::abs(end - begin) * timePerInteger, maxDuration));
}

NumberCountAnimator& NumberCountAnimator::FromToFixedDuration(float begin, float end, float duration) {
  startValue = begin;
  endValue = end;
  if (duration <= 0) {
    Kill(tweener);
    tweener = nullptr;  // otherwise Stop would complete the earlier count
    UpdateValue(1);
    AtEnd();
    return *this;
  }
  // One tween serves all counts. It runs from 0 to 1 in a second; its time scale sets the duration.
  if (!tweener)
    tweener = Tween::Value(nullptr, /*from=*/0, /*to=*/1, /*duration=*/1, [this](float progress) { UpdateValue(progress); })
                  ->SetEase(Ease::Linear)
                  ->SetAutoKill(false)
                  ->SetUnscaled(useIndependentUpdate)
                  ->OnComplete(engine::To<&NumberCountAnimator::AtEnd>(this));
  tweener->SetTimeScale(1 / duration);
  tweener->Restart();
  return *this;
}

void NumberCountAnimator::Stop(StopAt where) {
  if (!tweener || tweener->IsDone()) return;
  if (where == StopAt::CurrentValue) {
    tweener->Pause();
    return;
  }
  if (where == StopAt::EndWithoutCallback) tweener->OnComplete({});  // restored below
  tweener->Complete();
  const bool isStillUsed = bool(tweener);  // the callback may have started a count without duration, which removes the tween
  if (isStillUsed) tweener->OnComplete(engine::To<&NumberCountAnimator::AtEnd>(this));
}

void NumberCountAnimator::UpdateValue(float progress) {
  currentValue = Lerp(startValue, endValue, progress);
  if (setter) setter(formatter ? formatter(currentValue) : StringHelpers::FormatValueCommas(currentValue));
  if (onUpdate) onUpdate();
}
