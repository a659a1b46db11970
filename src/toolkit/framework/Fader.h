#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"
#include "engine/interface/Canvas.h"

namespace UI {

// A single colour over the whole interface. Between screens, it fades to a colour and back, in interface time (Timers::UITime). In
// races, it flashes, in real time. A fade blocks all touches; a flash lets them through, since the race goes on beneath it. Without
// a fader, the static functions are no-ops.
class Fader : public MonoSingleton<Fader> {
 public:
  // State of the flashes, which timed fades don't change. FadeIn: a flash appears. FadeOut: it disappears. OnScreen: there is no
  // flash, but a visible colour, for example after GotoBlack.
  ENUM_IN_CLASS(FadeState, None, FadeIn, FadeOut, OnScreen)
  static constexpr engine::Color Black{0, 0, 0, 1};
  static constexpr engine::Color White{1, 1, 1, 1};
  static constexpr engine::Color Clear{0, 0, 0, 0};

  static bool IsFading();  // true during a timed fade
  // Returns true during a timed fade, and after GotoBlack or GotoWhite, but not after a timed fade to black has ended.
  static bool IsFaderOnScreen();
  // Returns true if the colour covers at least nine tenths of the picture.
  static bool HidesAll() { return IsInstantiated() && _Instance()->mFadeCurrentValue.a > .9f; }
  // Hides the beginning of the next fade: with a delay of 0.4 s, a fade of 1 s becomes visible after 0.4 s, at 40 %.
  static void SetFadeDelay(float delay);
  static void FadeToColor(float duration, engine::Color color);  // duration in s; 0 switches at once
  static void FadeToBlack(float duration) { FadeToColor(duration, Black); }
  static void FadeToClear(float duration) { FadeToColor(duration, Clear); }
  static void GotoColor(engine::Color color) {
    SetFadeDelay(0);
    FadeToColor(0, color);
  }
  static void GotoBlack() { GotoColor(Black); }
  static void GotoWhite() { GotoColor(White); }
  static void GotoClear() { GotoColor(Clear); }
  // Fades and flashes have their own functions to wait for them: WaitFadeComplete for fades, WaitForFadeToComplete for flashes.
  static engine::Routine WaitFadeComplete();
  static engine::Routine WaitFadeToColor(float duration, engine::Color color);
  static engine::Routine WaitFadeToClear(float duration) { return WaitFadeToColor(duration, Clear); }
  static engine::Routine WaitFadeToBlack(float duration) { return WaitFadeToColor(duration, Black); }

  // Flashes. strength: the highest opacity, 0 to 1; durations in s.
  void Flash(engine::Color color, float strength, float durationIn, float durationOut);
  void FlashFullWhite(float durationOut) { FlashFullWhite(0, durationOut); }
  void FlashFullWhite(float durationIn, float durationOut) { Flash(White, fullFlash, durationIn, durationOut); }
  void FlashWhite(float strength, float durationOut) { FlashWhite(strength, 0, durationOut); }
  void FlashWhite(float strength, float durationIn, float durationOut) { Flash(White, strength, durationIn, durationOut); }
  engine::Routine WaitForFadeToComplete();  // waits for the whole flash; the next two for one half of it
  engine::Routine WaitForFadeInToComplete() { return WaitWhile(FadeState::FadeIn); }
  engine::Routine WaitForFadeOutToComplete() { return WaitWhile(FadeState::FadeOut); }

  void AtEnable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  static constexpr float fullFlash = .47f;  // even a "full" flash lets about half of the picture through
  void StartFade(float duration, engine::Color color);
  void RefreshImage();
  FadeState StateWithoutFlash() const { return mCanvas->IsEnabled() ? FadeState::OnScreen : FadeState::None; }
  void RefreshRing();  // shows or hides `waiting`
  engine::Routine FlashRoutine(engine::Color color, float strength, float durationIn, float durationOut);
  engine::Routine FlashPart(FadeState state, engine::Color color, float from, float to, float duration);
  engine::Routine WaitWhile(FadeState state);

  engine::Ref<engine::Image> m_Image;
  engine::Ref<engine::Canvas> mCanvas;       // enabled while any colour shows
  engine::Ref<engine::CanvasGroup> waiting;  // a spinning ring, shown when the screen stays black
  float timeInBlack = 0;                     // s since the screen became black

  // ---- the last fade
  bool mFading = false;       // a fade is in progress
  double mFadeStartTime = 0;  // s of interface time
  float mFadeDuration = 0;    // s
  float mFadeDelay = 0;       // s until the fade becomes visible
  engine::Color mFadeStartValue = Clear;
  engine::Color mFadeCurrentValue = Clear;
  engine::Color mFadeTargetValue = Clear;

  // ---- the last flash, or the last colour that was set at once
  FadeState mFadeState = FadeState::None;
  engine::Ref<engine::RunningRoutine> mFlashRoutine;
};

}  // namespace UI
