#pragma once
#include <any>
#include <array>
#include <functional>
#include <map>
#include <string>
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Pointer.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/framework/UIScreenBase.h"

// Owns the full screens, of which one is current. Every change runs through one routine: the loading screen fades in, the old
// screen closes, the history is updated, popups close, the fader clears, the new screen opens, the loading screen fades out. Also
// locks the interface's input, and creates what all screens share: header, spinner, fader, toasts.
class UIScreenManager : public MonoSingleton<UIScreenManager> {
 public:
  // Static functions without a manager are no-ops, and return None, false or null.

  // ---- changing the screen
  static void SwitchScreen(UIScreenType newScreen, ScreenSwitchOptions options = {});
  // Changes the screen without animations and loading screen. Also interrupts a running change.
  static void SwitchScreenInstant(UIScreenType newScreen, ScreenSwitchOptions options = {});
  static void SwitchToPreviousScreen(ScreenSwitchOptions options = {});
  static void ReloadCurrentScreen(std::any customHistoryTag);
  static bool Transitioning() { return NextScreen() != UIScreenType::None; }
  static engine::Routine WaitForScreenTransitionToComplete();
  static bool IsCovering();  // true while the loading screen fades in over the old screen
  // Shows or hides the loading screen while the screens don't change.
  static void ShowLoadingScreen(bool visible, Transition transition);
  static engine::Static<engine::Event<engine::Ref<UIScreenBase>>> ScreenOpened;  // sent as soon as a screen is open

  // The splash that covers all screens while the game starts; beneath it, screens change without animation. Splash sets these
  // fields.
  struct Cover {
    bool isVisible = false;
    // Null until the splash may disappear. Then the next change of screens runs this routine before it opens the new screen.
    std::function<engine::Routine()> lift;
    bool Stays() const { return isVisible && !lift; }  // the splash can't disappear yet
  };
  static engine::Static<Cover> cover;

  // ---- the history
  static UIScreenType CurrentScreen();
  static UIScreenType NextScreen();     // None unless the screen is changing
  static UIScreenType LastScreen();     // the screen to which the back key leads
  static UIScreenType LastScreenRaw();  // the screen that was open before, even if the back key doesn't lead there
  static std::any LastScreenHistory();  // the state in which LastScreen would open
  static std::string CurrentScreenName() { return NameOf(CurrentScreen()); }
  static std::string NextScreenName() { return NameOf(NextScreen()); }
  static std::string GetActiveScreen();  // name of the current screen; on the home screen, of the selected tab
  static void ClearScreenHistory();

  // ---- the screens that exist
  static engine::Ref<UIScreenBase> GetScreen(UIScreenType type);
  template <class T> static engine::Ref<T> GetScreen(UIScreenType type) { return GetScreen(type).template As<T>(); }
  static engine::Ref<UIScreenBase> GetCurrentScreenInstance() { return GetScreen(CurrentScreen()); }
  template <class T> static engine::Ref<T> GetCurrentScreenInstance() { return GetScreen<T>(CurrentScreen()); }
  static engine::Ref<UIScreenBase> GetLoadingScreen();
  static void CacheScreen(UIScreenType type);  // creates the screen in advance, inactive
  static void DestroyScreen(UIScreenType type);
  static void DestroyScreen(engine::Ref<UIScreenBase> screen);
  static void ForceCloseAllScreens() { ForceCloseAllScreensExcept(UIScreenType::None); }
  static void ForceCloseAllScreensExcept(UIScreenType ignoreType);
  void SetDestroyOnClosed(bool to) { destroyScreenOnClose = to; }  // true: screens are destroyed when the player leaves them
  void SetFirstScreen(UIScreenType to) { firstScreen = to; }       // has to be called before the manager's first frame

  // ---- input. There are three independent locks: UIInputLockScope (below), which suits most callers; LockUIInput, a flag that the
  // caller has to release on every path; and OverrideInputLock, which ignores keys, but not touches, for some seconds of real time.
  static void LockUIInput(bool locked);
  void OverrideInputLock(float seconds);  // despite its name, adds a lock
  bool IsInputLocked() const { return timeInputLocked || inputLocked || lockCount > 0; }

  // ---- canvas and language
  engine::Ref<engine::Canvas> Canvas() const { return canvas; }
  static void ActivateBGCamera(bool enabled);  // despite its name, switches the camera that draws the whole interface
  static engine::Static<engine::Event<>> LanguageChanged;
  void ChangeOfLanguage() { LanguageChanged(); }

  void AtFirstFrame() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  static std::string LastScreenName() { return NameOf(LastScreen()); }
  engine::Ref<engine::Camera> UICamera() const { return uiCamera; }
  bool DestroyOnClosed() const { return destroyScreenOnClose; }

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  friend class UIInputLockScope;
  static std::string NameOf(UIScreenType type) { return std::string(engine::EnumNames<UIScreenType>::Of(type)); }
  template <class T> static T Read(T UIScreenManager::*field, T fallback);  // fallback: returned if there is no manager

  void MakeOverlays();
  void MakeScreens();
  engine::Ref<UIScreenBase> RegisterScreen(UIScreenType type, const std::string& path);
  engine::Ref<UIScreenBase> CreateCurrentScreen();  // null if it has no template

  // Steps of a change of screens (UIScreenSwitch.cpp)
  struct Switch {
    ScreenSwitchOptions options;
    bool isForward = true;   // false: a return to the previous screen
    bool isInstant = false;  // without animations
  };
  void StartSwitch(UIScreenType newScreen, Switch screenSwitch);
  void AbortSwitch();
  engine::Routine SwitchRoutine(Switch screenSwitch);
  engine::Routine CoverOldScreen();
  engine::Routine CloseOldScreen(engine::Ref<UIScreenBase> oldScreen, bool isInstant);
  std::any WriteHistory(const Switch& screenSwitch, std::any oldScreenTag);
  engine::Routine OpenNewScreen(engine::Ref<UIScreenBase> newScreen, std::any tag, bool isInstant);
  void ClearFader();
  bool IsCovered() const;  // true if the loading screen hides everything
  static engine::Routine LiftCover();
  engine::Routine UncoverNewScreen(bool isInstant);
  engine::Ref<engine::RunningRoutine> StartScreenRoutine(
      engine::Ref<UIScreenBase> screen, UIScreenBase::ScreenState state, std::any tag = {});

  void HoldInput(int change) {
    lockCount += change;
    ApplyInputLock();
  }
  void ApplyInputLock();

  engine::Ref<engine::Canvas> canvas;
  engine::Ref<engine::Camera> uiCamera;
  engine::Ref<engine::PointerDispatcher> inputDispatcher;

  std::map<UIScreenType, std::string> screenTemplates;                 // paths
  std::map<UIScreenType, engine::Ref<UIScreenBase>> screenContainers;  // screens that currently exist
  engine::Ref<UIScreenBase> loadingScreen;
  bool destroyScreenOnClose = true;

  engine::Ref<engine::RunningRoutine> switchRoutine;    // changes the screen, see SwitchRoutine
  engine::Ref<engine::RunningRoutine> screenRoutine;    // the step of switchRoutine that opens or closes a screen
  engine::Ref<engine::RunningRoutine> coveringRoutine;  // the loading screen fades in
  engine::Ref<engine::RunningRoutine> loadingRoutine;   // shows or hides the loading screen; started by ShowLoadingScreen

  struct HistoryEntry {
    UIScreenType type = UIScreenType::None;
    std::any tag;
  };
  UIScreenType firstScreen = UIScreenType::Startup;
  UIScreenType currentScreen = UIScreenType::None;
  UIScreenType nextScreen = UIScreenType::None;
  UIScreenType lastScreenRaw = UIScreenType::None;
  std::array<HistoryEntry, 10> previousScreens;  // newest first

  // ---- locks of the interface's input
  bool timeInputLocked = false;  // locked by OverrideInputLock
  double unlockInputTime = 0;    // s of real time
  bool inputLocked = false;      // locked by LockUIInput
  int lockCount = 0;             // number of scopes that lock input, minus those that unlock it
};

// Locks the interface's input during its lifetime; a nested scope can unlock it for a while. Scopes may overlap, and are
// independent of LockUIInput.
class UIInputLockScope {
 public:
  explicit UIInputLockScope(bool lockInput) : manager(UIScreenManager::InstanceOrDefault()), change(lockInput ? 1 : -1) {
    if (manager) manager->HoldInput(change);
  }
  UIInputLockScope(const UIInputLockScope&) = delete;
  UIInputLockScope& operator=(const UIInputLockScope&) = delete;
  ~UIInputLockScope() {
    if (manager) manager->HoldInput(-change);
  }

 private:
  const engine::Ref<UIScreenManager> manager;
  const int change;
};
