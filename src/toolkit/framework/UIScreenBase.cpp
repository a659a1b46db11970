#include "toolkit/framework/UIScreenBase.h"
#include "engine/core/Declaration.h"
#include "engine/input/Input.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIModuleGroup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

void UIScreenBase::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(screenType);
  FIELD(showHeader);
}

void UIScreenBase::AtCreation() {
  canvasGroup = object->Get<CanvasGroup>();
  rectTransform = &RectOf(*object);
}

void UIScreenBase::Init() {
  RectTransform& rect = RectOf(*object);
  rect.SetOffsetMin({0, 0});
  rect.SetOffsetMax({0, 0});
  state = ScreenState::Open;
}

Routine UIScreenBase::SetScreenState(ScreenState newState, std::any historyTag) {
  if (newState == ScreenState::Closed) {
    co_await OnScreenClose();
    co_return;
  }
  co_await OnScreenOpen();
  co_await NextFrame();
  ParseHistoryTag(historyTag);
}

void UIScreenBase::ForceOpenScreen() {
  if (Ref<CanvasGroup> group = object->Get<CanvasGroup>()) {
    group->SetAlpha(1);
    group->SetInteractable(true);
    group->SetBlocksTouches(true);
  }
  SetEnabled(true);
  object->SetActive(true);
  state = ScreenState::Open;
  UIScreenManager::ScreenOpened(this);
}

void UIScreenBase::ForceCloseScreen() {
  SetEnabled(false);
  object->SetActive(false);
  state = ScreenState::Closed;
  if (Ref<CanvasGroup> group = object->Get<CanvasGroup>()) {
    group->SetAlpha(0);
    group->SetInteractable(false);
    group->SetBlocksTouches(false);
  }
}

void UIScreenBase::SetCanvasGroupAlpha(float alpha) {
  if (canvasGroup) canvasGroup->SetAlpha(alpha);
}

Routine UIScreenBase::WaitUntilRead() { co_return; }
Routine UIScreenBase::OnScreenOpen() {
  ForceOpenScreen();
  co_await NextFrame();
}
Routine UIScreenBase::OnScreenClose() {
  ForceCloseScreen();
  co_await NextFrame();
}

void UIScreenBase::HandleBackButton() { UIScreenManager::SwitchToPreviousScreen(); }
void UIScreenBase::HandleNextButton() {
  if (Ref<UIModuleGroup> group = object->Get<UIModuleGroup>(); group && group->CurrentModule())
    group->CurrentModule()->HandleNextButton();
}

void UIScreenBase::EachFrame() {
  Ref<UIScreenManager> manager = UIScreenManager::Instance();
  if (UI::Spinner::IsVisible() || (manager && manager->IsInputLocked()) || !Input::IsPressed(Key::Escape)) return;
  if (UIPopupManager::HandleBackButton() || UIScreenManager::CurrentScreen() == UIScreenType::GameEnd) return;
  HandleBackButton();
}
