#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

// What a timer updates, and whom it notifies.
struct CountdownOptions {
  engine::Ref<engine::TextLabel> label;             // shows the remaining time
  engine::Callback<float, int64_t> onTimerUpdated;  // remaining seconds, and ticks of 100 ns
  engine::Callback<> onTimerExpired;
  std::string prefix;         // text before the remaining time
  std::string suffix;         // text after it
  bool showFullTime = false;  // hours, minutes and seconds instead of the two largest units
};

// Counts down to a moment of the server's clock: updates a label, notifies listeners, and calls back at the end. Its owner may set
// it again at any time.
class CountdownTimer {
 public:
  // Sets the end and the label, and adds the callbacks to those of earlier calls. A member function that is given several times is
  // called only once; two lambdas are always different. timeThatExpires: in ticks of the server's clock.
  void SetData(int64_t timeThatExpires, const CountdownOptions& options);
  void Update(int64_t currentTime);  // ticks
  void Dispose();                    // removes all callbacks
  void SetUseBold(bool to);          // whether the digits of the short format are bold

  float TimeRemaining() const;  // s, at the last update
  bool IsExpired() const { return ticksRemaining <= 0; }

  // ---- not called by the game yet
  int64_t ExpireTime() const { return expireTime; }
  int64_t TicksRemaining() const { return ticksRemaining; }

 private:
  void UpdateLabel();
  int64_t expireTime = 0;  // ticks of the server's clock
  int64_t ticksRemaining = 0;
  std::vector<engine::Callback<float, int64_t>> timerUpdated;
  std::vector<engine::Callback<>> timerExpired;
  engine::Ref<engine::TextLabel> label;
  std::string prefix;
  std::string suffix;
  bool showFullTime = false;
  bool useBold = true;
};

// Updates all countdowns three times a second, once the server's time is known. They stand still during races.
class CountdownTimersManager : public MonoSingleton<CountdownTimersManager>::Default {
 public:
  using Timer = engine::Shared<CountdownTimer>;
  static constexpr float TimeBetweenUpdates = .333333f;  // s

  // Creates the timer if it is null. If its time is over, onTimerExpired is called at once, and the manager doesn't keep it.
  static void SetTimer(Timer& timer, int64_t timeThatExpires, const CountdownOptions& options = {});
  static void RemoveTimer(const Timer& timer) {
    if (timer) RemoveTimer(*timer);
  }
  static void RemoveTimer(CountdownTimer& timer);
  // Despite its name, only returns whether the timers are paused.
  static bool PauseAllTimers() { return !IsInstantiated() || !_Instance()->IsEnabled(); }
  static void SetPauseAllTimers(bool pause) {
    if (IsInstantiated()) _Instance()->SetEnabled(!pause);
  }

  void AfterFrame() override;

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  std::vector<Timer> timers;  // in the order of their registration
  float updateTimer = 0;      // s since the timers were last updated
};
