/*
 * Shows and hides a full screen by switching its object, its per-frame updates and, if there is
 * one, its canvas group. SetScreenState runs the virtual OnScreenOpen or OnScreenClose to its end;
 * by default these switch at once through the Force functions and then wait a frame. The Escape
 * key is polled each frame and reaches the screen only if nothing in front of it takes the key.
 */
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
  // With zero offsets the edges lie on the anchors, whatever margins the template had.
  rect.SetOffsetMin({0, 0});
  rect.SetOffsetMax({0, 0});
  state = ScreenState::Open;  // the screen stays open until the manager closes it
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
  if (canvasGroup) {
    canvasGroup->SetAlpha(1);
    canvasGroup->SetInteractable(true);
    canvasGroup->SetBlocksTouches(true);
  }
  SetEnabled(true);
  object->SetActive(true);
  state = ScreenState::Open;
  // Sent last, so that listeners find the screen active and its state already Open.
  UIScreenManager::ScreenOpened(this);
}

void UIScreenBase::ForceCloseScreen() {
  SetEnabled(false);
  object->SetActive(false);
  state = ScreenState::Closed;
  if (canvasGroup) {
    canvasGroup->SetAlpha(0);
    canvasGroup->SetInteractable(false);
    canvasGroup->SetBlocksTouches(false);
  }
}

void UIScreenBase::SetCanvasGroupAlpha(float alpha) {
  if (canvasGroup) canvasGroup->SetAlpha(alpha);
}

Routine UIScreenBase::WaitUntilRead() { co_return; }  // by default, there is nothing to read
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
  if (!Input::IsPressed(Key::Escape)) return;
  const Ref<UIScreenManager> manager = UIScreenManager::Instance();
  // The key is dropped here, before popups are asked, so neither a popup nor the screen reacts
  // while the game is busy or locked.
  if (UI::Spinner::IsVisible() || (manager && manager->IsInputLocked())) return;
  // A popup that takes the key uses it up; otherwise one press would close the popup and leave the
  // screen too.
  if (UIPopupManager::HandleBackButton()) return;
  const bool isAfterRace = UIScreenManager::CurrentScreen() == UIScreenType::GameEnd;  // the race can't be resumed
  if (!isAfterRace) HandleBackButton();
}
