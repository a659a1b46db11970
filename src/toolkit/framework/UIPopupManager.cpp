#include "toolkit/framework/UIPopupManager.h"
#include <memory>
#include <optional>
#include <ranges>
#include "engine/core/Register.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

REGISTER(UIPopupManager);

Static<std::function<bool()>> UIPopupManager::onCheckCanTouchBeside;

void UIPopupManager::OnAwake() {
  for (const UIPopupAsset& asset : Assets::popupTemplatePaths())
    if (asset) popupTemplates.emplace(asset.type, asset.path);
}

// Creates the parent of all popups: in the first frame, or when a popup opens earlier.
void UIPopupManager::EnsureContainer() {
  if (popupContainer) return;
  popupContainer = CreateContainer("Popups", UIScreenManager::Instance()->Canvas()->object);
  popupContainer->SetActive(false);
  CreateModal();
}

Ref<SceneObject> UIPopupManager::CreateContainer(const std::string& name, Ref<SceneObject> parent) {
  Ref<SceneObject> container = SceneObject::Create(name, parent);
  RectOf(container)->Stretch();
  container->Add<CanvasGroup>();
  return container;
}
Ref<Transform> UIPopupManager::PopupContainer() const { return popupContainer ? popupContainer->Transform() : nullptr; }

// Returns the popup's wrapper, or the popup itself if it was placed in the container directly.
SceneObject& UIPopupManager::WrapperOf(UIPopupBase& popup) const {
  Ref<SceneObject> parent = popup.object->Parent();
  return parent && parent != popupContainer ? *parent : *popup.object;
}

// ---- making popups

Ref<UIPopupBase> UIPopupManager::Open(UIPopupType type, const std::any& content, UIPopupBase::ClosedCallback closed) {
  const Ref<UIPopupBase> popup = CreatePopup<UIPopupBase>(type);
  if (popup) popup->OpenWith(content, std::move(closed));
  return popup;
}

Ref<UIPopupBase> UIPopupManager::Create(UIPopupType type, CreationOptions options) {
  CloseReplaceablePopups(type);
  if (!options.allowDuplicates && IsPopupOpen(type)) return nullptr;
  auto path = popupTemplates.find(type);
  if (path == popupTemplates.end()) {
    LogError("there is no template for the popup " + std::string(EnumNames<UIPopupType>::Of(type)), this);
    return nullptr;
  }

  EnsureContainer();
  popupContainer->SetActive(true);  // otherwise the popup's components wouldn't be initialised
  OrderContainer();
  Ref<SceneObject> wrapper = CreateContainer(std::string(EnumNames<UIPopupType>::Of(type)), popupContainer);
  Ref<UIPopupBase> popup = Assets::LoadAndInstantiate<UIPopupBase>(path->second, wrapper);
  if (!popup) {
    wrapper->Destroy();
    popupContainer->SetActive(!activePopups.empty());
    return nullptr;
  }

  popup->popupType = type;
  // The popup stays invisible until it opens, otherwise its panel would flash up at full size.
  wrapper->Get<CanvasGroup>()->SetAlpha(0);
  if (options.activateImmediately) ActivatePopup(popup);
  else {
    popupContainer->SetActive(!activePopups.empty());
    popup->object->SetActive(false);
  }
  onPopupCreated();
  popup->Destroyed.Add<&UIPopupManager::OnDestroyedPopup>(this);
  return popup;
}

// Places popups above the screens; during a transition, below the loading screen.
void UIPopupManager::OrderContainer() {
  areBehindScreens = false;
  Ref<UIScreenBase> loading = UIScreenManager::Transitioning() ? UIScreenManager::GetLoadingScreen() : nullptr;
  popupContainer->SetAsLastSibling();
  if (loading && loading->object->IsActive()) popupContainer->SetSiblingIndex(loading->object->SiblingIndex());
}

// Places the popup on top, or at the bottom if SetPopupAsFirst was called for it.
void UIPopupManager::ActivatePopup(Ref<UIPopupBase> popup) {
  popupContainer->SetActive(true);
  popup->object->SetActive(true);
  if (popup->startsAtBottom) {
    std::erase(activePopups, popup);
    activePopups.insert(activePopups.begin(), popup);
    PopModal();
  } else SetPopupAsCurrent(popup);
  // A message, such as an error, stays above popups that open automatically.
  const Ref<UIPopupBase> message = GetPopupInstance(UIPopupType::Message);
  if (message && message != popup && !message->IsClosing()) SetPopupAsCurrent(message);
}

// ---- the blocker behind modal popups, called "modal" in these names

void UIPopupManager::CreateModal() {
  Ref<SceneObject> modal = SceneObject::Create("Modal", popupContainer);
  RectOf(modal)->Stretch();
  modal->Add<Image>()->SetColor({0, 0, 0, 0});
  modalButton = modal->Add<Button>();
  modalButton->onClick.Add<&UIPopupManager::OnModalClick>(this);
  modal->SetActive(false);
}

bool UIPopupManager::PushModal(Ref<UIPopupBase> popup) {
  if (!popup->IsModal() || !popup->Panel()) return false;
  if (!modalButton) CreateModal();  // the blocker was destroyed together with a popup
  modalTarget = popup;
  SceneObject& modal = *modalButton->object;
  Ref<SceneObject> parent = popup->Panel()->object->Parent();
  const bool isAlreadyThere = modal.Parent() == parent;
  if (!isAlreadyThere) {
    modal.SetParent(parent);
    modal.SetSiblingIndex(popup->Panel()->object->SiblingIndex());
    RectOf(modal).Stretch();
  }
  modal.SetActive(true);
  return true;
}

void UIPopupManager::PopModal() {
  for (auto& popup : activePopups | std::views::reverse)
    if (popup && PushModal(popup)) return;
  modalTarget = nullptr;
  if (!modalButton || !popupContainer) return;
  modalButton->object->SetParent(popupContainer);
  modalButton->object->SetActive(false);
}

void UIPopupManager::OnModalClick() {
  if (!modalTarget || !modalTarget->AllowModalClickToClose()) return;
  if (!onCheckCanTouchBeside || onCheckCanTouchBeside()) modalTarget->HandleBackButton();
}

// ---- closing popups

void UIPopupManager::ForgetDestroyed() {
  std::erase_if(activePopups, [](auto& popup) { return !popup; });
  PopModal();
}

void UIPopupManager::OnPopupClosed(Ref<UIPopupBase> popup) {
  if (!popup) return ForgetDestroyed();
  if (popup->isRemoved) return;
  popup->isRemoved = true;
  std::erase(activePopups, popup);
  PopModal();
  popup->OnClosedCallback()(popup);
  if (!popup) return;  // the callback has destroyed it

  SceneObject& wrapper = WrapperOf(*popup);
  if (UIScreenManager::IsCovering()) {
    popup->SetShielded(true);
    StartRoutine(DestroyOnceCovered(&wrapper));
    return;
  }
  wrapper.SetActive(false);
  wrapper.Destroy();
}

// Keeps the popup visible until the loading screen covers it, otherwise the screen below would flash up.
Routine UIPopupManager::DestroyOnceCovered(Ref<SceneObject> wrapper) {
  while (UIScreenManager::IsCovering()) co_await NextFrame();
  if (wrapper) wrapper->Destroy();
}

void UIPopupManager::OnDestroyedPopup(Ref<UIPopupBase> popup) {
  std::erase(activePopups, popup);
  if (object->IsActive() && popup->IsModal() && modalTarget == popup) PopModal();  // unless the whole interface is being destroyed
}

template <class Predicate> void UIPopupManager::CloseWhere(Predicate matches) {
  Ref<UIPopupManager> instance = InstanceOrDefault();
  if (!instance) return;
  const std::vector<Ref<UIPopupBase>> open = instance->activePopups;  // callbacks may open further popups, which stay
  for (const auto& popup : open | std::views::reverse)
    if (popup && matches(*popup)) instance->OnPopupClosed(popup);
  instance->ForgetDestroyed();
}
void UIPopupManager::CloseAllActivePopups() {
  CloseWhere([](UIPopupBase&) { return true; });
}
void UIPopupManager::CloseAllActivePopupsOfType(UIPopupType type) {
  CloseWhere([=](UIPopupBase& popup) { return popup.PopupType() == type; });
}
void UIPopupManager::CloseAllActivePopupsExceptType(UIPopupType type) {
  CloseWhere([=](UIPopupBase& popup) { return popup.PopupType() != type; });
}
void UIPopupManager::CloseReplaceablePopups(UIPopupType type) {
  CloseWhere([=](UIPopupBase& popup) { return popup.PopupType() == type && popup.IsReplaceable(); });
}

bool UIPopupManager::HandleBackButton() {
  Ref<UIPopupManager> instance = InstanceOrDefault();
  const Ref<UIPopupBase> popup = instance ? instance->CurrentPopup() : nullptr;
  if (!popup || instance->areBehindScreens || !popup->TakesBackButton()) return false;
  popup->HandleBackButton();
  return true;
}

// ---- order

void UIPopupManager::SetPopupAsCurrent(Ref<UIPopupBase> popup) {
  if (!popup) return;
  popup->startsAtBottom = false;
  std::erase(activePopups, popup);
  WrapperOf(*popup).SetAsLastSibling();
  activePopups.push_back(popup);
  PushModal(popup);
}
void UIPopupManager::SetPopupAsFirst(Ref<UIPopupBase> popup) {
  if (!popup) return;
  WrapperOf(*popup).SetAsFirstSibling();
  const bool wasActivated = std::erase(activePopups, popup) > 0;
  popup->startsAtBottom = !wasActivated;
  if (!wasActivated) return;
  activePopups.insert(activePopups.begin(), popup);
  PopModal();
}
int UIPopupManager::ForcePopupsToBack() {
  if (!popupContainer) return -1;  // there were no popups yet
  const int previousIndex = popupContainer->SiblingIndex();
  popupContainer->SetAsFirstSibling();
  areBehindScreens = true;
  return previousIndex;
}
void UIPopupManager::ForcePopupsToFront() {
  areBehindScreens = false;
  if (popupContainer) popupContainer->SetAsLastSibling();
}
void UIPopupManager::SetPopupSiblingIndex(int index) {
  areBehindScreens = false;
  if (popupContainer) popupContainer->SetSiblingIndex(index);
}

Ref<UIPopupBase> UIPopupManager::GetPopupInstance(UIPopupType type) const {
  for (auto& popup : activePopups | std::views::reverse)
    if (popup && popup->PopupType() == type) return popup;
  return nullptr;
}
bool UIPopupManager::IsPopupOpen(UIPopupType type) const {
  return std::ranges::any_of(activePopups, [&](auto& p) { return p && p->PopupType() == type && !p->IsClosing(); });
}
bool UIPopupManager::IsAnyPopupOpen() {
  Ref<UIPopupManager> instance = InstanceOrDefault();
  return instance && instance->CurrentPopup() && !instance->CurrentPopup()->IsClosing();
}

Ref<Tween> UIPopupManager::DelayPopupShow(Ref<UIPopupBase> popup, float delay) {
  if (!popup) return nullptr;
  popup->object->SetActive(false);
  // `show` unlocks the input by emptying this, since the tween may keep `show` for longer.
  const auto lock = std::make_shared<std::optional<UIInputLockScope>>(std::in_place, /*lockInput=*/true);
  auto show = [popup, lock] {  // runs after the delay, or when the delay is cancelled
    if (popup) popup->object->SetActive(true);
    lock->reset();
  };
  return Tween::Delay(delay, nullptr)->SetUnscaled()->OnKill({Instance().Get(), show});
}
