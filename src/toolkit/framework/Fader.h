#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"
#include "engine/interface/Canvas.h"

namespace UI {

// A single colour over the whole interface, with two uses:
//   fades     between screens, to a colour and back, in interface time (Timers::UITime); they block all touches
//   flashes   in races, in real time; they let touches through, since the race goes on beneath them
// Without a fader, the static functions are no-ops.
class Fader : public MonoSingleton<Fader> {
 public:
  static constexpr engine::Color Black{0, 0, 0, 1};
  static constexpr engine::Color White{1, 1, 1, 1};
  static constexpr engine::Color Clear{0, 0, 0, 0};

  // ---- fades. Durations are in s. A timed fade doesn't end a running flash.
  static void FadeToColor(float duration, engine::Color color);  // duration 0: the colour appears at once
  static void FadeToBlack(float duration) { FadeToColor(duration, Black); }
  static void FadeToClear(float duration) { FadeToColor(duration, Clear); }
  // Hides the beginning of the next fade: with a delay of 0.4 s, a fade of 1 s becomes visible after 0.4 s, at 40 %.
  static void SetFadeDelay(float delay);

  static engine::Routine WaitFadeComplete();
  static engine::Routine WaitFadeToColor(float duration, engine::Color color);
  static engine::Routine WaitFadeToClear(float duration) { return WaitFadeToColor(duration, Clear); }
  static engine::Routine WaitFadeToBlack(float duration) { return WaitFadeToColor(duration, Black); }

  // ---- colours that appear at once, and end a running fade or flash
  static void GotoColor(engine::Color color) {
    SetFadeDelay(0);
    FadeToColor(0, color);
  }
  static void GotoBlack() { GotoColor(Black); }
  static void GotoClear() { GotoColor(Clear); }

  // ---- state
  static bool IsFading();  // true during a timed fade
  // Returns true during a timed fade, and after a colour was shown at once, as by GotoBlack. Ignores the results of timed fades:
  // stays true after a fade has removed that colour, and is false after FadeToBlack, although the screen is black.
  static bool IsFaderOnScreen();
  // Returns true if the colour covers at least nine tenths of the picture.
  static bool HidesAll() { return IsInstantiated() && _Instance()->mFadeCurrentValue.a > .9f; }

  // ---- flashes. strength: the highest opacity, 0 to 1; durations in s. A new flash replaces a running one,
  // even if both durations are 0.
  void Flash(engine::Color color, float strength, float durationIn, float durationOut);
  void FlashFullWhite(float durationOut) { FlashFullWhite(0, durationOut); }
  void FlashFullWhite(float durationIn, float durationOut) { Flash(White, fullFlash, durationIn, durationOut); }
  void FlashWhite(float strength, float durationOut) { FlashWhite(strength, 0, durationOut); }
  void FlashWhite(float strength, float durationIn, float durationOut) { Flash(White, strength, durationIn, durationOut); }
  engine::Routine WaitForFadeInToComplete() { return WaitWhile(FadeState::FadeIn); }  // waits until the flash is at its brightest

  // ---- called by the engine
  void AtEnable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  static void GotoWhite() { GotoColor(White); }
  engine::Routine WaitForFadeToComplete();  // waits for a flash; WaitFadeComplete waits for a fade
  engine::Routine WaitForFadeOutToComplete() { return WaitWhile(FadeState::FadeOut); }

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  enum class FadeState {
    None,
    FadeIn,   // a flash appears
    FadeOut,  // a flash disappears
    OnScreen  // a colour was shown at once, without a fade or flash
  };
  static constexpr float fullFlash = .47f;  // even a "full" flash lets about half of the picture through

  void MoveToFront();
  void RefreshImage();  // shows mFadeCurrentValue

  void StartFade(float duration, engine::Color color);
  void ContinueFade();
  void ShowAtOnce(engine::Color color);
  void RefreshRing();

  engine::Routine FlashRoutine(engine::Color color, float strength, float durationIn, float durationOut);
  engine::Routine FlashPart(FadeState state, engine::Color color, float from, float to, float duration);
  void EndFlash();  // shows mFadeCurrentValue again
  engine::Routine WaitWhile(FadeState state);

  engine::Ref<engine::Image> m_Image;
  engine::Ref<engine::Canvas> mCanvas;       // enabled while any colour shows
  engine::Ref<engine::CanvasGroup> waiting;  // a spinning ring, shown when the screen stays black
  float timeInBlack = 0;                     // s since the screen became black

  // ---- fades
  bool mFading = false;       // a timed fade is in progress
  double mFadeStartTime = 0;  // s of interface time
  float mFadeDuration = 0;    // s
  float mFadeDelay = 0;       // s until the fade becomes visible
  engine::Color mFadeStartValue = Clear;
  engine::Color mFadeCurrentValue = Clear;  // the colour without a flash
  engine::Color mFadeTargetValue = Clear;

  // ---- flashes
  FadeState mFadeState = FadeState::None;  // not changed by timed fades
  engine::Ref<engine::RunningRoutine> mFlashRoutine;
};

}  // namespace UI
