#pragma once
#include <functional>
#include <string>
#include <utility>
#include "engine/animation/Tween.h"

// Counts from one number to another and passes each step on as text. Counting stops when the animator is destroyed.
//   counter.SetSetter([this](const std::string& text) { label->SetText(text); }).To(250);
class NumberCountAnimator {
 public:
  static constexpr float DefaultTimePerInteger = .03f;  // s
  static constexpr float DefaultMaxDuration = 1;        // s
  using Formatter = std::function<std::string(float)>;
  using Setter = std::function<void(const std::string&)>;

  NumberCountAnimator() = default;
  NumberCountAnimator(const NumberCountAnimator&) = delete;
  NumberCountAnimator& operator=(const NumberCountAnimator&) = delete;
  ~NumberCountAnimator() { engine::Kill(tweener); }

  NumberCountAnimator& SetFormatter(Formatter to) {  // the default gives "1,250"
    formatter = std::move(to);
    return *this;
  }
  NumberCountAnimator& SetSetter(Setter to) {
    setter = std::move(to);
    return *this;
  }
  NumberCountAnimator& SetOnUpdate(std::function<void()> to) {  // called after each step
    onUpdate = std::move(to);
    return *this;
  }
  NumberCountAnimator& SetOnComplete(std::function<void()> to) {
    onComplete = std::move(to);
    return *this;
  }

  // Counts on from the current number. Times are in s.
  NumberCountAnimator& To(float end, float timePerInteger = DefaultTimePerInteger, float maxDuration = DefaultMaxDuration) {
    return FromTo(currentValue, end, timePerInteger, maxDuration);
  }
  NumberCountAnimator& FromTo(
      float begin, float end, float timePerInteger = DefaultTimePerInteger, float maxDuration = DefaultMaxDuration);
  NumberCountAnimator& FromToFixedDuration(float begin, float end, float duration);  // a duration of 0 jumps to the end
  enum class StopAt { CurrentValue, End, EndWithoutCallback };  // EndWithoutCallback: without calling onComplete
  void Stop(StopAt where);
  float CurrentValue() const { return currentValue; }

  // ---- not called by the game yet
  bool UseIndependentUpdate() const { return useIndependentUpdate; }
  void SetUseIndependentUpdate(bool to);  // true: in real time instead of game time

 private:
  void UpdateValue(float progress);
  void AtEnd() {
    if (onComplete) onComplete();
  }
  bool useIndependentUpdate = true;
  engine::Ref<engine::Tween> tweener;  // progress from 0 to 1; used for all counts, created with the first
  float startValue = 0;
  float endValue = 0;
  float currentValue = 0;
  Formatter formatter;
  Setter setter;
  std::function<void()> onUpdate;
  std::function<void()> onComplete;
};
