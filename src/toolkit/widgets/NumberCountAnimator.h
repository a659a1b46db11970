#pragma once
#include <functional>
#include "engine/animation/Tween.h"

// Counts from one number to another and hands each step on as text. Its owner keeps it; gone, it counts no more.
//   counter.SetSetter([this](const std::string& text) { label->SetText(text); }).To(250, DefaultTimePerInteger, DefaultMaxDuration);
class NumberCountAnimator {
 public:
  static constexpr float DefaultTimePerInteger = .03f, DefaultMaxDuration = 1;  // s
  using Formatter = std::function<std::string(float)>;
  using Setter = std::function<void(const std::string&)>;

  NumberCountAnimator() = default;
  NumberCountAnimator(const NumberCountAnimator&) = delete;
  NumberCountAnimator& operator=(const NumberCountAnimator&) = delete;
  ~NumberCountAnimator() { Dispose(); }

  NumberCountAnimator& SetFormatter(Formatter to) {  // none: 1,250
    formatter = std::move(to);
    return *this;
  }
  NumberCountAnimator& SetSetter(Setter to) {
    setter = std::move(to);
    return *this;
  }
  NumberCountAnimator& SetOnUpdate(std::function<void()> to) {
    onUpdate = std::move(to);
    return *this;
  }
  NumberCountAnimator& SetOnComplete(std::function<void()> to) {
    onComplete = std::move(to);
    return *this;
  }
  bool UseIndependentUpdate() const { return useIndependentUpdate; }
  void SetUseIndependentUpdate(bool to);  // real time instead of the game's

  NumberCountAnimator& To(float to, float timePerInteger, float maxDuration) {
    return FromTo(currentValue, to, timePerInteger, maxDuration);
  }
  NumberCountAnimator& FromTo(float from, float to, float timePerInteger, float maxDuration);
  NumberCountAnimator& FromToFixedDuration(float from, float to, float duration);  // 0: at its end at once
  void Stop(bool complete, bool executeCallback);  // where it is, or at its end, and then with onComplete or without
  void Dispose() { engine::Kill(std::exchange(tweener, nullptr)); }
  float CurrentValue() const { return currentValue; }

 private:
  void Produce(float progress);
  void End() {
    if (onComplete) onComplete();
  }
  bool useIndependentUpdate = true;
  engine::Ref<engine::Tween> tweener;  // one for all counts, made with the first
  float from = 0, to = 0, currentValue = 0;
  Formatter formatter;
  Setter setter;
  std::function<void()> onUpdate, onComplete;
};
