#pragma once
#include <array>
#include <map>
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Pointer.h"
#include "toolkit/framework/UIScreenBase.h"

// Owns the full screens, of which one is current. Every change goes through one routine: the loading screen covers, the old
// screen closes, the history is written, popups close, the fader clears, the new screen opens, the loading screen goes.
// It also keeps the lock of the interface's input, and makes what all screens share: header, spinner, fader, toasts.
class UIScreenManager : public MonoSingleton<UIScreenManager> {
 public:
  // Without a manager these do nothing, and answer None, false or none.
  static void SwitchScreen(UIScreenType newState, bool forceIfTransitioning, bool recordScreenHistory,
      std::any customHistoryTag = {}, bool showLoadingScreen = true, bool closePopUps = true);
  static void SwitchScreenInstant(UIScreenType newState, bool recordScreenHistory, std::any customHistoryTag, bool closePopUps);
  static void SwitchToPreviousScreen(bool forceIfTransitioning, std::any customHistoryTag, bool closePopUps);
  static void ReloadCurrentScreen(std::any customHistoryTag);
  static void ClearScreenHistory();
  static engine::Routine WaitForScreenTransitionToComplete();
  static void ShowLoadingScreen(bool visible, bool instant);  // outside a switch
  static void CacheScreen(UIScreenType type);                 // makes it now, inactive
  static void DestroyScreen(UIScreenType type);
  static void DestroyScreen(engine::Ref<UIScreenBase> screen);
  static void ForceCloseAllScreens() { ForceCloseAllScreensExcept(UIScreenType::None); }
  static void ForceCloseAllScreensExcept(UIScreenType ignoreType);
  static void LockUIInput(bool locked);  // a flag, not a counter: whoever sets it releases it on each way out
  static void ActivateBGCamera(bool enabled);

  static UIScreenType CurrentScreen();
  static UIScreenType NextScreen();
  static UIScreenType LastScreenRaw();  // before the last switch, whatever the history says
  static UIScreenType LastScreen();     // to which a way back leads
  static std::any LastScreenHistory();
  static std::string CurrentScreenName() { return NameOf(CurrentScreen()); }
  static std::string NextScreenName() { return NameOf(NextScreen()); }
  static std::string LastScreenName() { return NameOf(LastScreen()); }
  static bool Transitioning() { return NextScreen() != UIScreenType::None; }
  static bool IsCovering();  // a switch has begun, and the loading screen fades in over what is there
  static engine::Ref<UIScreenBase> GetScreen(UIScreenType type);
  template <class T> static engine::Ref<T> GetScreen(UIScreenType type) { return GetScreen(type).template As<T>(); }
  static engine::Ref<UIScreenBase> GetCurrentScreenInstance() { return GetScreen(CurrentScreen()); }
  template <class T> static engine::Ref<T> GetCurrentScreenInstance() { return GetScreen<T>(CurrentScreen()); }
  static engine::Ref<UIScreenBase> GetLoadingScreen();
  static std::string GetActiveScreen();  // its name; at home that of the selected tab

  // What lies over all screens while the game starts: the splash. Beneath it they change at once. When it may go, it says how: the
  // next change lifts it, and waits for that before it opens its screen.
  struct Cover {
    bool isThere = false;
    std::function<engine::Routine()> lift;
    bool Stays() const { return isThere && !lift; }
  };
  static engine::Static<Cover> cover;

  static engine::Static<engine::Event<engine::Ref<UIScreenBase>>> ScreenOpened;  // as soon as it is there
  static engine::Static<engine::Event<>> LanguageChanged;
  void ChangeOfLanguage() { LanguageChanged(); }
  void OverrideInputLock(float seconds);  // of unscaled time; apart from LockUIInput
  bool IsInputLocked() const { return timeInputLocked || inputLocked || holds > 0; }
  engine::Ref<engine::Canvas> Canvas() const { return canvas; }
  engine::Ref<engine::Camera> UICamera() const { return uiCamera; }
  bool DestroyOnClosed() const { return destroyScreenOnClose; }  // a screen that is left is destroyed
  void SetDestroyOnClosed(bool to) { destroyScreenOnClose = to; }
  void SetFirstScreen(UIScreenType to) { firstScreen = to; }  // before its first frame

  void AtFirstFrame() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  struct Switch {
    bool record, forward, instant, showLoadingScreen, closePopUps;
    std::any customHistoryTag;
  };
  static std::string NameOf(UIScreenType type) { return std::string(engine::EnumNames<UIScreenType>::Of(type)); }
  void MakeOverlays();
  void MakeScreens();
  engine::Ref<UIScreenBase> RegisterScreen(UIScreenType type, const std::string& path);
  void Begin(UIScreenType to, Switch how);
  void Abort();
  engine::Routine SwitchRoutine(Switch how);
  bool IsCovered() const;  // by the loading screen, wholly
  void WriteHistory(const Switch& how, std::any& screenTag);
  engine::Ref<engine::RunningRoutine> StartScreenRoutine(
      engine::Ref<UIScreenBase> screen, UIScreenBase::ScreenState state, std::any tag = {});

  struct Entry {
    UIScreenType type = UIScreenType::None;
    std::any tag;
  };
  std::map<UIScreenType, std::string> screenTemplates;                 // paths
  std::map<UIScreenType, engine::Ref<UIScreenBase>> screenContainers;  // that live
  engine::Ref<engine::Canvas> canvas;
  engine::Ref<engine::Camera> uiCamera;
  engine::Ref<engine::PointerDispatcher> inputDispatcher;
  engine::Ref<UIScreenBase> loadingScreen;
  engine::Ref<engine::RunningRoutine> switchRoutine, screenRoutine, loadingRoutine, covering;
  UIScreenType firstScreen = UIScreenType::Startup;
  UIScreenType currentScreen = UIScreenType::None, nextScreen = UIScreenType::None, lastScreenRaw = UIScreenType::None;
  std::array<Entry, 10> previousScreens;  // the newest first
  friend class UIInputLockScope;
  void HoldInput(int by) {
    holds += by;
    ApplyInputLock();
  }
  void ApplyInputLock();
  bool destroyScreenOnClose = true, timeInputLocked = false, inputLocked = false;
  int holds = 0;               // scopes that lock it, less those that open it
  double unlockInputTime = 0;  // s of real time
};

// Locks the interface's input for as long as it lives; one within it may open it for a while. Several may overlap, and LockUIInput
// is apart from them.
class UIInputLockScope {
 public:
  explicit UIInputLockScope(bool lockInput) : manager(UIScreenManager::InstanceOrDefault()), by(lockInput ? 1 : -1) {
    if (manager) manager->HoldInput(by);
  }
  UIInputLockScope(const UIInputLockScope&) = delete;
  UIInputLockScope& operator=(const UIInputLockScope&) = delete;
  ~UIInputLockScope() {
    if (manager) manager->HoldInput(-by);
  }

 private:
  const engine::Ref<UIScreenManager> manager;
  const int by;
};
