// The part of UIScreenManager that changes the current screen.
#include <algorithm>
#include "engine/core/Frame.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
using State = UIScreenBase::ScreenState;

void UIScreenManager::SwitchScreen(UIScreenType newScreen, ScreenSwitchOptions options) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || newScreen == instance->currentScreen || (Transitioning() && !options.forceIfTransitioning)) return;
  const bool isHidden = cover.Stays();  // the splash hides the screens, so an animation would only take time
  instance->StartSwitch(newScreen, {.options = std::move(options), .isInstant = isHidden});
}

// Replaces a change that is still running.
void UIScreenManager::SwitchScreenInstant(UIScreenType newScreen, ScreenSwitchOptions options) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return;
  const bool isAnother = newScreen != instance->currentScreen;
  const bool wasDestroyed = !GetScreen(newScreen);  // even the current screen can be missing: a restarted race destroys its own
  if (!isAnother && !wasDestroyed) return;
  options.showLoadingScreen = false;
  if (!isAnother) options.recordScreenHistory = false;
  instance->StartSwitch(newScreen, {.options = std::move(options), .isInstant = true});
}

void UIScreenManager::SwitchToPreviousScreen(ScreenSwitchOptions options) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  const UIScreenType last = LastScreen();
  if (!instance || last == UIScreenType::None || last == instance->currentScreen) return;
  if (Transitioning() && !options.forceIfTransitioning) return;
  instance->StartSwitch(last, {.options = std::move(options), .isForward = false});
}

void UIScreenManager::ReloadCurrentScreen(std::any customHistoryTag) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return;
  ScreenSwitchOptions options{.recordScreenHistory = false, .customHistoryTag = std::move(customHistoryTag)};
  instance->StartSwitch(instance->currentScreen, {.options = std::move(options), .isInstant = cover.Stays()});
}

void UIScreenManager::StartSwitch(UIScreenType newScreen, Switch screenSwitch) {
  AbortSwitch();
  nextScreen = newScreen;
  switchRoutine = StartRoutine(SwitchRoutine(std::move(screenSwitch)));  // runs up to its first wait right here
}

void UIScreenManager::AbortSwitch() {
  const bool isScreenHalfOpen = bool(screenRoutine);
  StopRoutines();
  if (!isScreenHalfOpen) return;
  if (Ref<UIScreenBase> screen = GetScreen(currentScreen)) screen->ForceCloseScreen();
}

// ---- the steps of a change

// Three things can hide the screens meanwhile: the loading screen, which fades in and out as a part of the change; the splash
// (`cover`) while the game starts; and a black fader that the old screen may have left behind.
Routine UIScreenManager::SwitchRoutine(Switch screenSwitch) {
  const ScreenSwitchOptions& options = screenSwitch.options;
  const bool isInstant = screenSwitch.isInstant;
  const bool destroysOldScreen = destroyScreenOnClose;  // a copy, since it can change during the animations
  const Ref<UIScreenBase> oldScreen = GetScreen(currentScreen);
  Ref<UIScreenBase> newScreen = GetScreen(nextScreen);
  if (destroysOldScreen && newScreen == oldScreen) newScreen = nullptr;  // a reload creates the screen again
  std::any oldScreenTag;
  if (options.recordScreenHistory && screenSwitch.isForward && oldScreen) oldScreenTag = oldScreen->GetHistoryTag();

  if (options.showLoadingScreen && !isInstant && loadingScreen) co_await CoverOldScreen();
  if (oldScreen) {
    co_await CloseOldScreen(oldScreen, isInstant);
    if (destroysOldScreen) DestroyScreen(oldScreen);
  }
  std::any newScreenTag = WriteHistory(screenSwitch, std::move(oldScreenTag));

  if (!newScreen) newScreen = CreateCurrentScreen();
  if (newScreen) newScreen->object->SetAsFirstSibling();
  if (options.closePopUps) UIPopupManager::CloseAllActivePopups();
  UI::Spinner::Hide();
  LockUIInput(false);  // the old screen may have left a lock behind
  ClearFader();
  co_await LiftCover();
  if (newScreen) co_await OpenNewScreen(newScreen, std::move(newScreenTag), isInstant);
  if (loadingScreen) co_await UncoverNewScreen(isInstant);
  nextScreen = UIScreenType::None;
}

Ref<RunningRoutine> UIScreenManager::StartScreenRoutine(Ref<UIScreenBase> screen, State state, std::any tag) {
  screenRoutine = StartRoutine(screen->SetScreenState(state, std::move(tag)));
  return screenRoutine;
}

Routine UIScreenManager::CoverOldScreen() {
  coveringRoutine = StartScreenRoutine(loadingScreen, State::Open);
  co_await coveringRoutine;
  co_await NextFrame();  // lets the loading screen be drawn before the old screen closes
}

Routine UIScreenManager::CloseOldScreen(Ref<UIScreenBase> oldScreen, bool isInstant) {
  if (isInstant) {
    oldScreen->ForceCloseScreen();
    co_return;
  }
  const Ref<RunningRoutine> closing = StartScreenRoutine(oldScreen, State::Closed);
  co_await closing;
}

// Makes the next screen the current one. A step forward adds the old screen and its tag to the history, a step back removes the
// newest entry. Returns the tag with which the new screen opens.
std::any UIScreenManager::WriteHistory(const Switch& screenSwitch, std::any oldScreenTag) {
  lastScreenRaw = currentScreen;
  currentScreen = nextScreen;
  const ScreenSwitchOptions& options = screenSwitch.options;
  const bool reopensAsBefore = !screenSwitch.isForward && !options.customHistoryTag.has_value();
  std::any newScreenTag = reopensAsBefore ? previousScreens.front().tag : options.customHistoryTag;

  if (!options.recordScreenHistory) return newScreenTag;
  if (screenSwitch.isForward) {
    std::shift_right(previousScreens.begin(), previousScreens.end(), 1);
    previousScreens.front() = {lastScreenRaw, std::move(oldScreenTag)};
  } else {
    std::shift_left(previousScreens.begin(), previousScreens.end(), 1);
    previousScreens.back() = {};
  }
  return newScreenTag;
}

Routine UIScreenManager::OpenNewScreen(Ref<UIScreenBase> newScreen, std::any tag, bool isInstant) {
  const Ref<RunningRoutine> opening = StartScreenRoutine(newScreen, State::Open, std::move(tag));
  const bool letsSplashClose = bool(cover.lift);  // the first screen that the player sees sets cover.lift while opening
  if (!isInstant || letsSplashClose) co_await opening;
}

void UIScreenManager::ClearFader() {
  if (IsCovered()) return UI::Fader::GotoClear();  // invisible anyway; a fade would begin with black over the loading screen
  if (!UI::Fader::IsInstantiated() || UI::Fader::IsFading()) return;
  UI::Fader::SetFadeDelay(.05f);
  UI::Fader::FadeToClear(.5f);
}

bool UIScreenManager::IsCovered() const {
  const Ref<CanvasGroup> coverGroup =
      loadingScreen && loadingScreen->object->IsActive() ? loadingScreen->object->Get<CanvasGroup>() : nullptr;
  return coverGroup && coverGroup->Alpha() >= 1;
}

Routine UIScreenManager::LiftCover() {
  if (!cover.lift) co_return;
  const std::function<Routine()> lift = std::exchange(cover.lift, nullptr);
  Routine lifting = lift();
  co_await lifting;
}

Routine UIScreenManager::UncoverNewScreen(bool isInstant) {
  // The new screen may fade in from black, through which the loading screen would shine.
  if (isInstant || UI::Fader::HidesAll()) {
    loadingScreen->ForceCloseScreen();
    co_return;
  }
  co_await NextFrame();  // lets the new screen lay itself out first
  const Ref<RunningRoutine> uncovering = StartScreenRoutine(loadingScreen, State::Closed);
  co_await uncovering;
}

// ---- waiting, and the loading screen

Routine UIScreenManager::WaitForScreenTransitionToComplete() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (instance) co_await instance->switchRoutine;
}

bool UIScreenManager::IsCovering() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance && instance->coveringRoutine && !instance->coveringRoutine->IsDone();
}

void UIScreenManager::ShowLoadingScreen(bool visible, Transition transition) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  const State newState = visible ? State::Open : State::Closed;
  if (!instance || !instance->loadingScreen || instance->loadingScreen->State() == newState) return;
  UIScreenBase& loading = *instance->loadingScreen;
  if (transition == Transition::Instant) {
    if (visible) loading.ForceOpenScreen();
    else loading.ForceCloseScreen();
    return;
  }
  if (instance->loadingRoutine) instance->loadingRoutine->Stop();
  loading.StopRoutines();
  instance->loadingRoutine = instance->StartRoutine(loading.SetScreenState(newState, {}));
}
