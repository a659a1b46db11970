#pragma once
#include <functional>
#include <string>
#include <utility>
#include "engine/animation/Tween.h"

// Counts from one number to another and passes each step on as text. Counting stops when the animator is destroyed.
//   counter.SetSetter([this](const std::string& text) { label->SetText(text); }).To(250, DefaultTimePerInteger, DefaultMaxDuration);
class NumberCountAnimator {
 public:
  static constexpr float DefaultTimePerInteger = .03f;  // s
  static constexpr float DefaultMaxDuration = 1;        // s
  using Formatter = std::function<std::string(float)>;
  using Setter = std::function<void(const std::string&)>;

  NumberCountAnimator() = default;
  NumberCountAnimator(const NumberCountAnimator&) = delete;
  NumberCountAnimator& operator=(const NumberCountAnimator&) = delete;
  ~NumberCountAnimator() { Dispose(); }

  NumberCountAnimator& SetFormatter(Formatter to) {  // the default gives "1,250"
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

  NumberCountAnimator& To(float to, float timePerInteger, float maxDuration) {
    return FromTo(currentValue, to, timePerInteger, maxDuration);
  }
  NumberCountAnimator& FromTo(float from, float to, float timePerInteger, float maxDuration);
  NumberCountAnimator& FromToFixedDuration(float from, float to, float duration);  // a duration of 0 jumps to the end
  // complete: jumps to the end, else stops where it is; executeCallback: calls onComplete then.
  void Stop(bool complete, bool executeCallback);
  void Dispose() {
    engine::Kill(tweener);
    tweener = nullptr;
  }
  float CurrentValue() const { return currentValue; }

  // ---- not called by the game yet
  bool UseIndependentUpdate() const { return useIndependentUpdate; }
  void SetUseIndependentUpdate(bool to);  // true: in real time instead of game time

 private:
  void UpdateValue(float progress);
  void End() {
    if (onComplete) onComplete();
  }
  bool useIndependentUpdate = true;
  engine::Ref<engine::Tween> tweener;  // used for all counts, created with the first
  float from = 0;
  float to = 0;
  float currentValue = 0;
  Formatter formatter;
  Setter setter;
  std::function<void()> onUpdate;
  std::function<void()> onComplete;
};
