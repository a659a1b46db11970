/*
 * Builds the overlays and screens at the first frame, then keeps track of the screens that exist,
 * the history and the input locks. The overlays are made before the screens, because MakeScreens
 * then puts some of them in front; only after that does the switch to the first screen start.
 * Screens enter screenContainers through RegisterScreen and leave it through DestroyScreen. With
 * destroyScreenOnClose set, a screen is made anew from its path in screenTemplates whenever a
 * switch needs it.
 */
#include "toolkit/framework/UIScreenManager.h"
#include "core/Layers.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "engine/render/Camera.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;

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

// Inactive objects are searched too, so the dispatcher is found even if it is switched off at this
// point.
void UIScreenManager::OnAwake() { inputDispatcher = object->Get<PointerDispatcher>(Scope::Descendants, Inactive::Include); }

// ---- start

void UIScreenManager::AtFirstFrame() {
  TranslationElement::ApplyLanguage();
  MakeOverlays();
  MakeScreens();
  ActivateBGCamera(true);
  // Forced, so that a change started before this frame is replaced instead of blocking the first
  // screen.
  SwitchScreen(firstScreen, {.forceIfTransitioning = true});
}

void UIScreenManager::MakeOverlays() {
  auto createWidget = [](const std::string& widget, Ref<SceneObject> parent) {
    // A widget without a template gives null and is left out, so the overlays are optional.
    Ref<SceneObject> widgetObject =
        Assets::HasTemplate("widgets/" + widget) ? Templates::Make("widgets/" + widget, parent) : nullptr;
    if (widgetObject) widgetObject->Transform()->SetLocalPosition(Vector3(0));
    return widgetObject;
  };
  if (Ref<SceneObject> header = createWidget("Header", canvas->object)) {
    RectOf(header)->SetAnchoredPosition({0, 0});
    header->SetActive(false);  // the header stays hidden until a screen needs it
  }
  createWidget("Spinner", canvas->object);
  UI::Spinner::Hide();
  createWidget("Fader", canvas->object);
  UI::Fader::GotoClear();
  createWidget("KeyFocus", canvas->object);
  if (Assets::HasTemplate("widgets/ToastManager")) Templates::Make("widgets/ToastManager", object);  // toasts have their own canvas
}

// Creates each screen once, so that mistakes in its template are reported at the start, not when the player gets there.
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
    // A screen that exists already is skipped, since RegisterScreen would report it as a
    // duplicate.
    if (!GetScreen(type)) RegisterScreen(type, path->second);
    // The loading screen is kept in any case, because switches use it through loadingScreen and
    // don't create it again.
    const bool isCreatedOnDemand = type != UIScreenType::Loading && destroyScreenOnClose;
    if (isCreatedOnDemand) DestroyScreen(type);
  }
  // From back to front: fader, key focus, screens, header, spinner, loading screen
  for (const char* name : {"Header", "Spinner"})
    if (Ref<SceneObject> overlay = canvas->object->Child(name)) overlay->SetAsLastSibling();
  // Each call moves its object in front of all its siblings, so the order of the calls decides:
  // the header goes first, the spinner passes it, and the loading screen passes both.
  if (loadingScreen) loadingScreen->object->SetAsLastSibling();
  // Init has marked the remaining screens as open. Without this step, ShowLoadingScreen would find
  // the loading screen in the state Open and ignore a request to show it.
  ForceCloseAllScreens();
}

// Returns null and leaves the map as it was if the type is taken or the template yields no screen.
// A new screen comes back in the state Open, so the callers hide, close or destroy it.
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

// Takes a pointer to a member, so that several getters can share the check for a missing manager.
template <class T> T UIScreenManager::Read(T UIScreenManager::*field, T fallback) {
  const Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? (*instance).*field : fallback;
}

// ---- the screens that exist

Ref<UIScreenBase> UIScreenManager::CreateCurrentScreen() {
  // Looks up currentScreen, not nextScreen, so WriteHistory has to run first in SwitchRoutine.
  const auto path = screenTemplates.find(currentScreen);
  if (path == screenTemplates.end()) {
    LogError("[UIScreenManager] Screen Prefabs has no key for screen: " + NameOf(currentScreen));
    return nullptr;
  }
  Ref<UIScreenBase> screen = RegisterScreen(currentScreen, path->second);
  // Hidden until OpenNewScreen, because popups still have to close and the splash may have to lift
  // before that.
  if (screen) screen->ForceCloseScreen();
  return screen;
}

Ref<UIScreenBase> UIScreenManager::GetScreen(UIScreenType type) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return nullptr;
  auto found = instance->screenContainers.find(type);
  return found == instance->screenContainers.end() ? nullptr : found->second;
}
Ref<UIScreenBase> UIScreenManager::GetLoadingScreen() { return Read(&UIScreenManager::loadingScreen, {}); }

void UIScreenManager::CacheScreen(UIScreenType type) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || GetScreen(type)) return;
  const std::string path = Assets::GetScreenPath(type);
  if (path.empty()) return LogError("ScreenInstance Error !");  // the screen has no template
  // Lets CreateCurrentScreen build the screen again after it has been destroyed; emplace leaves a
  // path that is already there unchanged.
  instance->screenTemplates.emplace(type, path);
  if (Ref<UIScreenBase> screen = instance->RegisterScreen(type, path)) screen->object->SetActive(false);
}

void UIScreenManager::DestroyScreen(UIScreenType type) { DestroyScreen(GetScreen(type)); }
void UIScreenManager::DestroyScreen(Ref<UIScreenBase> screen) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || !screen) return;
  // Once the entry is gone, GetScreen returns null for this type, and the next switch to it
  // creates a new screen.
  std::erase_if(instance->screenContainers, [&](auto& entry) { return entry.second == screen; });
  screen->object->Destroy();
}

void UIScreenManager::ForceCloseAllScreensExcept(UIScreenType ignoreType) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance) return;
  for (auto& [type, screen] : std::map(instance->screenContainers))  // a copy, since a screen that closes can destroy itself
    if (screen && type != ignoreType) screen->ForceCloseScreen();
}

// ---- the history

UIScreenType UIScreenManager::CurrentScreen() { return Read(&UIScreenManager::currentScreen, UIScreenType::None); }
UIScreenType UIScreenManager::NextScreen() { return Read(&UIScreenManager::nextScreen, UIScreenType::None); }
UIScreenType UIScreenManager::LastScreenRaw() { return Read(&UIScreenManager::lastScreenRaw, UIScreenType::None); }
UIScreenType UIScreenManager::LastScreen() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  // The array has a fixed size, so front exists even without a history. Its type is then None, at
  // which SwitchToPreviousScreen does nothing.
  return instance ? instance->previousScreens.front().type : UIScreenType::None;
}
std::any UIScreenManager::LastScreenHistory() {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  return instance ? instance->previousScreens.front().tag : std::any();
}

void UIScreenManager::ClearScreenHistory() {
  if (Ref<UIScreenManager> instance = InstanceOrDefault()) instance->previousScreens = {};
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
  // A flag, not a count: one call with false undoes any number of calls with true. SwitchRoutine
  // also clears it after the old screen has closed.
  instance->inputLocked = locked;
  instance->ApplyInputLock();
}
void UIScreenManager::ApplyInputLock() {
  // A locking scope raises lockCount to 1, and an unlocking scope nested in it brings it back to
  // 0, which enables touches unless inputLocked is set. An unlocking scope on its own gives -1,
  // which counts as unlocked too.
  if (inputDispatcher) inputDispatcher->SetEnabled(!inputLocked && lockCount <= 0);
}
void UIScreenManager::OverrideInputLock(float seconds) {
  timeInputLocked = true;
  // A later call replaces the end time, even with an earlier one: 2 s requested at 100 lasts until
  // 102, but another 0.5 s requested at 101 ends the lock at 101.5.
  unlockInputTime = Clock::realTime + seconds;
}
void UIScreenManager::EachFrame() {
  if (Clock::realTime > unlockInputTime) timeInputLocked = false;
}

void UIScreenManager::ActivateBGCamera(bool enabled) {
  Ref<UIScreenManager> instance = InstanceOrDefault();
  if (!instance || !instance->uiCamera) return;
  instance->uiCamera->object->SetActive(enabled);
  // Set on each call, so the camera has the right layers whenever it is switched on.
  instance->uiCamera->cullingMask = LayerMasks::Default | LayerMasks::UI | LayerMasks::Vehicle;  // cars are shown within screens
}
