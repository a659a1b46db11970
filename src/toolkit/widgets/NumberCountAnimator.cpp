#include "toolkit/widgets/NumberCountAnimator.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

void NumberCountAnimator::SetUseIndependentUpdate(bool to) {
  useIndependentUpdate = to;
  if (tweener) tweener->SetUnscaled(to);
}

NumberCountAnimator& NumberCountAnimator::FromTo(float from, float to, float timePerInteger, float maxDuration) {
  return FromToFixedDuration(from, to, std::min(std::abs(to - from) * timePerInteger, maxDuration));
}

NumberCountAnimator& NumberCountAnimator::FromToFixedDuration(float begin, float end, float duration) {
  from = begin;
  to = end;
  if (duration <= 0) {
    if (tweener) tweener->Pause();
    UpdateValue(1);
    End();
    return *this;
  }
  if (!tweener)
    tweener = Tween::Value<float>(
        nullptr, [] { return 0.f; }, [this](float progress) { UpdateValue(progress); }, 1, 1)
                  ->SetEase(Ease::Linear)
                  ->SetAutoKill(false)
                  ->SetUnscaled(useIndependentUpdate)
                  ->OnComplete(engine::To<&NumberCountAnimator::End>(this));
  tweener->SetTimeScale(1 / duration);
  tweener->Restart();
  return *this;
}

void NumberCountAnimator::Stop(bool complete, bool executeCallback) {
  if (!tweener || tweener->IsDone()) return;
  if (!complete) {
    tweener->Pause();
    return;
  }
  if (!executeCallback) tweener->OnComplete({});
  tweener->Complete();
  if (tweener) tweener->OnComplete(engine::To<&NumberCountAnimator::End>(this));
}

void NumberCountAnimator::UpdateValue(float progress) {
  currentValue = Lerp(from, to, progress);
  if (setter) setter(formatter ? formatter(currentValue) : StringHelpers::FormatValueCommas(currentValue));
  if (onUpdate) onUpdate();
}
