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
// holds the lock of the interface's input, and creates what all screens share: header, spinner, fader, toasts.
class UIScreenManager : public MonoSingleton<UIScreenManager> {
 public:
  // Without a manager these are no-ops, and return None, false or null.
  static void SwitchScreen(UIScreenType newState, ScreenSwitchOptions options = {});
  static void SwitchScreenInstant(UIScreenType newState, ScreenSwitchOptions options = {});  // without animations or loading screen
  static void SwitchToPreviousScreen(ScreenSwitchOptions options = {});
  static void ReloadCurrentScreen(std::any customHistoryTag);
  static void ClearScreenHistory();
  static engine::Routine WaitForScreenTransitionToComplete();
  static void ShowLoadingScreen(bool visible, Transition transition);  // for use outside a switch
  static void CacheScreen(UIScreenType type);                          // creates it in advance, inactive
  static void DestroyScreen(UIScreenType type);
  static void DestroyScreen(engine::Ref<UIScreenBase> screen);
  static void ForceCloseAllScreens() { ForceCloseAllScreensExcept(UIScreenType::None); }
  static void ForceCloseAllScreensExcept(UIScreenType ignoreType);
  static void LockUIInput(bool locked);        // a flag, not a counter: the caller has to release it on every path
  static void ActivateBGCamera(bool enabled);  // switches the camera that draws the interface

  static UIScreenType CurrentScreen();
  static UIScreenType NextScreen();
  static UIScreenType LastScreenRaw();  // the screen before the last switch, regardless of the history
  static UIScreenType LastScreen();     // the screen to which the back key leads
  static std::any LastScreenHistory();  // the state in which that screen would open
  static std::string CurrentScreenName() { return NameOf(CurrentScreen()); }
  static std::string NextScreenName() { return NameOf(NextScreen()); }
  static bool Transitioning() { return NextScreen() != UIScreenType::None; }
  static bool IsCovering();  // true while the loading screen fades in over the old screen
  static engine::Ref<UIScreenBase> GetScreen(UIScreenType type);
  template <class T> static engine::Ref<T> GetScreen(UIScreenType type) { return GetScreen(type).template As<T>(); }
  static engine::Ref<UIScreenBase> GetCurrentScreenInstance() { return GetScreen(CurrentScreen()); }
  template <class T> static engine::Ref<T> GetCurrentScreenInstance() { return GetScreen<T>(CurrentScreen()); }
  static engine::Ref<UIScreenBase> GetLoadingScreen();
  static std::string GetActiveScreen();  // name of the current screen; on the home screen, of the selected tab

  // The splash that covers all screens while the game starts; beneath it, screens change without animation. Once it may disappear
  // it sets `lift`: the next switch runs that routine, and waits for its end before it opens the new screen.
  struct Cover {
    bool isVisible = false;
    std::function<engine::Routine()> lift;
    bool Stays() const { return isVisible && !lift; }
  };
  static engine::Static<Cover> cover;

  static engine::Static<engine::Event<engine::Ref<UIScreenBase>>> ScreenOpened;  // sent as soon as a screen is open
  static engine::Static<engine::Event<>> LanguageChanged;
  void ChangeOfLanguage() { LanguageChanged(); }
  void OverrideInputLock(float seconds);  // s of real time, in which keys are ignored; touches aren't
  bool IsInputLocked() const { return timeInputLocked || inputLocked || lockCount > 0; }
  engine::Ref<engine::Canvas> Canvas() const { return canvas; }
  void SetDestroyOnClosed(bool to) { destroyScreenOnClose = to; }
  void SetFirstScreen(UIScreenType to) { firstScreen = to; }  // has to be called before the manager's first frame

  void AtFirstFrame() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  static std::string LastScreenName() { return NameOf(LastScreen()); }
  engine::Ref<engine::Camera> UICamera() const { return uiCamera; }
  bool DestroyOnClosed() const { return destroyScreenOnClose; }  // screens are destroyed when the player leaves them

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  struct Switch {
    ScreenSwitchOptions options;
    bool isForward = true;   // false: a return to the previous screen
    bool isInstant = false;  // without animations
  };
  static std::string NameOf(UIScreenType type) { return std::string(engine::EnumNames<UIScreenType>::Of(type)); }
  void MakeOverlays();
  void MakeScreens();
  engine::Ref<UIScreenBase> RegisterScreen(UIScreenType type, const std::string& path);
  void StartSwitch(UIScreenType newScreen, Switch screenSwitch);
  void AbortSwitch();
  engine::Routine SwitchRoutine(Switch screenSwitch);
  engine::Ref<UIScreenBase> CreateCurrentScreen();  // null if it has no template
  void ClearFader();
  bool IsCovered() const;  // true if the loading screen hides everything
  void WriteHistory(const Switch& screenSwitch, std::any& screenTag);
  engine::Ref<engine::RunningRoutine> StartScreenRoutine(
      engine::Ref<UIScreenBase> screen, UIScreenBase::ScreenState state, std::any tag = {});

  struct HistoryEntry {
    UIScreenType type = UIScreenType::None;
    std::any tag;
  };
  std::map<UIScreenType, std::string> screenTemplates;                 // paths
  std::map<UIScreenType, engine::Ref<UIScreenBase>> screenContainers;  // screens that currently exist
  engine::Ref<engine::Canvas> canvas;
  engine::Ref<engine::Camera> uiCamera;
  engine::Ref<engine::PointerDispatcher> inputDispatcher;
  engine::Ref<UIScreenBase> loadingScreen;
  engine::Ref<engine::RunningRoutine> switchRoutine;
  engine::Ref<engine::RunningRoutine> screenRoutine;
  engine::Ref<engine::RunningRoutine> loadingRoutine;
  engine::Ref<engine::RunningRoutine> coveringRoutine;
  UIScreenType firstScreen = UIScreenType::Startup;
  UIScreenType currentScreen = UIScreenType::None;
  UIScreenType nextScreen = UIScreenType::None;
  UIScreenType lastScreenRaw = UIScreenType::None;
  std::array<HistoryEntry, 10> previousScreens;  // newest first
  friend class UIInputLockScope;
  void HoldInput(int change) {
    lockCount += change;
    ApplyInputLock();
  }
  void ApplyInputLock();
  bool destroyScreenOnClose = true;
  bool timeInputLocked = false;  // by OverrideInputLock
  bool inputLocked = false;      // by LockUIInput
  int lockCount = 0;             // number of scopes that lock input, minus those that unlock it
  double unlockInputTime = 0;    // s of real time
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
