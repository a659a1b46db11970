#include "toolkit/framework/UIScreenManager.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "engine/render/Camera.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;
using State = UIScreenBase::ScreenState;

REGISTER(UIScreenManager);

Static<Event<>> UIScreenManager::LanguageChanged;
Static<Event<Ref<UIScreenBase>>> UIScreenManager::ScreenOpened;
Static<UIScreenManager::Cover> UIScreenManager::cover;

void UIScreenManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(canvas);
  OPTIONAL(uiCamera);
  FIELD(destroyScreenOnClose);
}

void UIScreenManager::OnAwake() { inputDispatcher = object->Get<PointerDispatcher>(Scope::Descendants, Inactive::Include); }

// ---- start

void UIScreenManager::AtFirstFrame() {
  TranslationElement::RefreshAll();
  MakeOverlays();
  MakeScreens();
  currentScreen = UIScreenType::None;
  nextScreen = UIScreenType::None;
  previousScreens = {};
  ActivateBGCamera(true);
  SwitchScreen(firstScreen, {.forceIfTransitioning = true});
}

void UIScreenManager::MakeOverlays() {
  auto createWidget = [](const std::string& widget, Ref<SceneObject> parent) {
    Ref<SceneObject> widgetObject =
        Assets::HasTemplate("widgets/" + widget) ? Templates::Make("widgets/" + widget, parent) : nullptr;
    if (widgetObject) widgetObject->Transform()->SetLocalPosition(Vector3(0));
    return widgetObject;
  };
  if (Ref<SceneObject> header = createWidget("Header", canvas->object)) {
    RectOf(header)->SetAnchoredPosition({0, 0});
    header->SetActive(false);  // until a screen wants it
  }
  createWidget("Spinner", canvas->object);
  UI::Spinner::Hide();
  createWidget("Fader", canvas->object);
  UI::Fader::GotoClear();
  createWidget("KeyFocus", canvas->object);
  if (Assets::HasTemplate("widgets/ToastManager")) Templates::Make("widgets/ToastManager", object);  // has a canvas of its own
}

void UIScreenManager::MakeScreens() {
  screenTemplates.clear();
  for (const UIScreenAsset& asset : Assets::screenTemplatePaths())
    if (asset) screenTemplates.emplace(asset.type, asset.path);
  for (int i = 0; i < int(UIScreenType::COUNT); ++i) {
    const UIScreenType type = UIScreenType(i);
    auto path = screenTemplates.find(type);
    if (path == screenTemplates.end()) {
      QuonLog::LogError("Screen prefab is missing " + NameOf(type));
      continue;
    }
    if (!GetScreen(type)) RegisterScreen(type, path->second);
    if (type != UIScreenType::Loading && destroyScreenOnClose) DestroyScreen(type);
  }
  for (const char* name : {"Header", "Spinner"})
    if (Ref<SceneObject> overlay = canvas->object->Child(name)) overlay->SetAsLastSibling();
  if (loadingScreen) loadingScreen->object->SetAsLastSibling();
  ForceCloseAllScreens();
}

Ref<UIScreenBase> UIScreenManager::RegisterScreen(UIScreenType type, const std::string& path) {
  if (Ref<UIScreenBase> existing = GetScreen(type)) {
    QuonLog::LogError(
        "Failed registering screen of type " + NameOf(type) + " in " + path + ". Already defined in " + existing->object->name);
    return nullptr;
  }
  Ref<UIScreenBase> screen = Assets::LoadAndInstantiate<UIScreenBase>(path, canvas->object);
  if (!screen) return nullptr;
  if (type == UIScreenType::Loading) loadingScreen = screen;
  screenContainers[type] = screen;
  screen->Init();
  return screen;
}

// ---- switching screens

void UIScreenManager::SwitchScreen(UIScreenType newState, ScreenSwitchOptions options) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || newState == instance->currentScreen || (Transitioning() && !options.forceIfTransitioning)) return;
  instance->StartSwitch(newState, {.options = std::move(options), .isInstant = cover.Stays()});
}

void UIScreenManager::SwitchScreenInstant(UIScreenType newState, ScreenSwitchOptions options) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return;
  const bool isAnother = newState != instance->currentScreen;
  const bool wasDestroyed = !GetScreen(newState);  // a restarted race has destroyed its own screen
  if (!isAnother && !wasDestroyed) return;
  options.showLoadingScreen = false;
  if (!isAnother) options.recordScreenHistory = false;
  instance->StartSwitch(newState, {.options = std::move(options), .isInstant = true});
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
  if (loadingRoutine) loadingRoutine->Stop();
  if (switchRoutine) switchRoutine->Stop();
  if (screenRoutine) {
    screenRoutine->Stop();
    if (Ref<UIScreenBase> screen = GetScreen(currentScreen)) screen->ForceCloseScreen();
  }
  StopRoutines();
}

Ref<RunningRoutine> UIScreenManager::StartScreenRoutine(Ref<UIScreenBase> screen, State state, std::any tag) {
  screenRoutine = StartRoutine(screen->SetScreenState(state, std::move(tag)));
  return screenRoutine;
}

Routine UIScreenManager::SwitchRoutine(Switch screenSwitch) {
  const ScreenSwitchOptions& options = screenSwitch.options;
  const bool isInstant = screenSwitch.isInstant;
  const bool destroyOld = destroyScreenOnClose;
  Ref<UIScreenBase> oldScreen = GetScreen(currentScreen), newScreen = GetScreen(nextScreen);
  if (destroyOld && newScreen == oldScreen) newScreen = nullptr;  // a reload creates the screen again
  std::any screenTag;
  if (options.recordScreenHistory && screenSwitch.isForward && oldScreen) screenTag = oldScreen->GetHistoryTag();

  if (options.showLoadingScreen && !isInstant && loadingScreen) {
    coveringRoutine = StartScreenRoutine(loadingScreen, State::Open);
    co_await coveringRoutine;
    co_await NextFrame();
  }
  if (oldScreen) {
    const Ref<RunningRoutine> closing = isInstant ? nullptr : StartScreenRoutine(oldScreen, State::Closed);
    if (isInstant) oldScreen->ForceCloseScreen();
    co_await closing;
    if (destroyOld) DestroyScreen(oldScreen);
  }
  WriteHistory(screenSwitch, screenTag);

  if (!newScreen) newScreen = CreateCurrentScreen();
  if (newScreen) newScreen->object->SetAsFirstSibling();
  if (options.closePopUps) UIPopupManager::CloseAllActivePopups();
  UI::Spinner::Hide();
  LockUIInput(false);
  ClearFader();
  if (cover.lift) {
    const std::function<Routine()> lift = std::exchange(cover.lift, nullptr);
    Routine lifting = lift();
    co_await lifting;
  }
  if (newScreen) {
    if (screenSwitch.isForward || options.customHistoryTag.has_value()) screenTag = options.customHistoryTag;
    const Ref<RunningRoutine> opening = StartScreenRoutine(newScreen, State::Open, screenTag);
    if (!isInstant || cover.lift) co_await opening;  // an instant switch only waits for a screen that lifts the cover
  }
  // The new screen may fade in from black, through which the loading screen would shine.
  if (loadingScreen && (isInstant || UI::Fader::HidesAll())) loadingScreen->ForceCloseScreen();
  else if (loadingScreen) {
    co_await NextFrame();
    const Ref<RunningRoutine> uncovering = StartScreenRoutine(loadingScreen, State::Closed);
    co_await uncovering;
  }
  nextScreen = UIScreenType::None;
}

Ref<UIScreenBase> UIScreenManager::CreateCurrentScreen() {
  const auto path = screenTemplates.find(currentScreen);
  if (path == screenTemplates.end()) {
    LogError("[UIScreenManager] Screen Prefabs has no key for screen: " + NameOf(currentScreen));
    return nullptr;
  }
  Ref<UIScreenBase> screen = RegisterScreen(currentScreen, path->second);
  if (screen) screen->ForceCloseScreen();
  return screen;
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

// A step forward stores the tag of the old screen in the history; a step back returns the tag of the newest entry.
void UIScreenManager::WriteHistory(const Switch& screenSwitch, std::any& screenTag) {
  lastScreenRaw = currentScreen;
  if (screenSwitch.isForward && screenSwitch.options.recordScreenHistory) {
    std::move_backward(previousScreens.begin(), previousScreens.end() - 1, previousScreens.end());
    previousScreens.front() = {currentScreen, screenTag};
  }
  currentScreen = nextScreen;
  if (screenSwitch.isForward) return;
  screenTag = previousScreens.front().tag;
  if (!screenSwitch.options.recordScreenHistory) return;
  std::move(previousScreens.begin() + 1, previousScreens.end(), previousScreens.begin());
  previousScreens.back() = {};
}

void UIScreenManager::ClearScreenHistory() {
  if (Ref<UIScreenManager> instance = InstanceOrDefault()) instance->previousScreens = {};
}

Routine UIScreenManager::WaitForScreenTransitionToComplete() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (instance) co_await instance->switchRoutine;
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

// ---- screens

Ref<UIScreenBase> UIScreenManager::GetScreen(UIScreenType type) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return nullptr;
  auto found = instance->screenContainers.find(type);
  return found == instance->screenContainers.end() ? nullptr : found->second;
}
Ref<UIScreenBase> UIScreenManager::GetLoadingScreen() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? instance->loadingScreen : nullptr;
}

void UIScreenManager::CacheScreen(UIScreenType type) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || GetScreen(type)) return;
  const std::string& path = instance->screenTemplates.try_emplace(type, Assets::GetScreenPath(type)).first->second;
  if (path.empty()) return LogError("ScreenInstance Error !");
  if (Ref<UIScreenBase> screen = instance->RegisterScreen(type, path)) screen->object->SetActive(false);
}

void UIScreenManager::DestroyScreen(UIScreenType type) { DestroyScreen(GetScreen(type)); }
void UIScreenManager::DestroyScreen(Ref<UIScreenBase> screen) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || !screen) return;
  std::erase_if(instance->screenContainers, [&](auto& entry) { return entry.second == screen; });
  screen->object->Destroy();
}

void UIScreenManager::ForceCloseAllScreensExcept(UIScreenType ignoreType) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return;
  for (auto& [type, screen] : std::map(instance->screenContainers))
    if (screen && type != ignoreType) screen->ForceCloseScreen();
}

bool UIScreenManager::IsCovering() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance && instance->coveringRoutine && !instance->coveringRoutine->IsDone();
}
UIScreenType UIScreenManager::CurrentScreen() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? instance->currentScreen : UIScreenType::None;
}
UIScreenType UIScreenManager::NextScreen() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? instance->nextScreen : UIScreenType::None;
}
UIScreenType UIScreenManager::LastScreenRaw() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? instance->lastScreenRaw : UIScreenType::None;
}
UIScreenType UIScreenManager::LastScreen() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? instance->previousScreens.front().type : UIScreenType::None;
}
std::any UIScreenManager::LastScreenHistory() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? instance->previousScreens.front().tag : std::any();
}

std::string UIScreenManager::GetActiveScreen() {
  const Ref<UIScreenBase> screen = GetCurrentScreenInstance();
  const std::string part = screen ? screen->ActivePart() : "";
  return part.empty() ? CurrentScreenName() : part;
}

// ---- input and camera

void UIScreenManager::LockUIInput(bool locked) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return;
  instance->inputLocked = locked;
  instance->ApplyInputLock();
}
void UIScreenManager::ApplyInputLock() {
  if (inputDispatcher) inputDispatcher->SetEnabled(!inputLocked && lockCount <= 0);
}
void UIScreenManager::OverrideInputLock(float seconds) {
  timeInputLocked = true;
  unlockInputTime = Clock::realTime + seconds;
}
void UIScreenManager::EachFrame() {
  if (Clock::realTime > unlockInputTime) timeInputLocked = false;
}

void UIScreenManager::ActivateBGCamera(bool enabled) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || !instance->uiCamera) return;
  instance->uiCamera->object->SetActive(enabled);
  instance->uiCamera->cullingMask = 131105;  // layers 0, 5 and 17
}
