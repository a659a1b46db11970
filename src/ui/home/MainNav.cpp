#include "ui/home/MainNav.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/data/sheets/common/Tracking.h"
#include "toolkit/framework/UIScreenBase.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreenModule.h"
#include "ui/home/MainNavButton.h"

using namespace engine;

REGISTER(MainNav);

void MainNav::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(mainNavButtons);
  FIELD(landscapeMainNavButtons);
  FIELD(navBlocker);
  FIELD(landscapeNavBlocker);
  FIELD(portraitContainer);
  FIELD(landscapeContainer);
  FIELD(slideAnimation);
}

void MainNav::AtCreation() {
  // The bar also listens while it is hidden, during the search for opponents. So this isn't in AtEnable.
  ResponsiveOrientationTrigger::OnChanged.Add<&MainNav::OnOrientationChanged>(this);
  SetLocked(isLocked);
}

// ---- buttons

void MainNav::OnClick(MainNavModules module) {
  if (Input::Touches().size() > 1) return;  // a second finger, for instance beside one that scrolls, mustn't change the tab
  Data_Common::Tracking().Event_Footer()->LogEvent(
      {.action = {"Press"}, .label = {std::string(EnumNames<MainNavModules>::Of(module))}});
  SetIndex(module, Transition::Animated);
}

void MainNav::OnOrientationChanged(bool isPortrait) {
  // The landscape button that was selected before the last rotation may still be higher than the others. Resets it without
  // animation, before the bar appears. In portrait, all buttons have the same height.
  for (size_t i = 0; i < landscapeMainNavButtons.size(); ++i)
    if (int(i) != currentIndex) landscapeMainNavButtons[i]->SetDimensions();

  portraitContainer->SetActive(isPortrait);
  landscapeContainer->SetActive(!isPortrait);
  SetNavButtonindex(currentIndex);
}

void MainNav::SetNavButtonindex(int index) {
  const Buttons& buttons = VisibleButtons();
  for (size_t i = 0; i < buttons.size(); ++i) {
    if (int(i) == index) buttons[i]->SelectItem();
    else buttons[i]->DeselectItem();
  }
}

Ref<RectTransform> MainNav::GetButtonRT(MainNavModules module) const { return &VisibleButtons().at(size_t(module))->rect; }

void MainNav::SetLocked(bool lockedState) {
  isLocked = lockedState;
  navBlocker->SetActive(lockedState);
  landscapeNavBlocker->SetActive(lockedState);
}

// ---- tabs

void MainNav::SetIndex(MainNavModules module, Transition transition, const Callback<>& OnSlideComplete) {
  const int index = int(module);
  const bool hasTab = index >= 0 && index < int(homeModules.size());
  if (!hasTab || !IsEnabled() || isSliding) return;

  const Ref<HomeScreenModule> target = homeModules[size_t(index)];
  if (index == currentIndex) return target->OnScreenOpenedWhenAlreadyOpened();
  const bool isFirstSelection = currentIndex < 0;
  if (isFirstSelection || transition == Transition::Instant) ShowAtOnce(target);
  else SlideTo(target, index > currentIndex ? Side::Right : Side::Left, OnSlideComplete);
  currentIndex = index;
  SetNavButtonindex(index);
}

void MainNav::ShowAtOnce(Ref<HomeScreenModule> target) {
  for (auto& module : homeModules) module->SetVisible(module == target, Transition::Instant);
  RectTransform& rect = *target->RectTransform();
  rect.SetAnchoredPosition({0, rect.AnchoredPosition().y});
  target->SetCameraViewRect(/*x=*/0, /*width=*/1);
}

void MainNav::SlideTo(Ref<HomeScreenModule> target, Side side, const Callback<>& OnSlideComplete) {
  const Ref<HomeScreenModule> current = GetCurrentModule();
  BlockNavInput(true);  // until the target has arrived
  for (auto& module : homeModules)
    if (module != target && module != current && module->IsVisible()) module->SetVisible(false, Transition::Instant);
  if (current->IsVisible()) SlideOut(current, side == Side::Right ? Side::Left : Side::Right);
  SlideIn(target, side, OnSlideComplete);
}

void MainNav::SlideIn(Ref<HomeScreenModule> module, Side from, const Callback<>& OnSlideComplete) {
  RectTransform& rect = *module->RectTransform();
  Tween::KillAll(&rect);
  if (!module->IsVisible()) {  // starts beside the current tab
    const float distance = from == Side::Right ? rect.Width() : -rect.Width();
    rect.SetAnchoredPosition({GetCurrentModule()->RectTransform()->AnchoredPosition().x + distance, rect.AnchoredPosition().y});
  }
  module->SetVisible(true, Transition::Animated);
  isSliding = true;
  module->OnScreenSlidingStarts(/*slideIn=*/true);
  Slide(module, /*x=*/0)->OnComplete(To(this, [this, module, OnSlideComplete] {
    isSliding = false;
    BlockNavInput(false);
    if (const Ref<CanvasGroup> group = module->CanvasGroup()) group->SetBlocksTouches(true);
    OnSlideComplete();
  }));
}

void MainNav::SlideOut(Ref<HomeScreenModule> module, Side to) {
  RectTransform& rect = *module->RectTransform();
  Tween::KillAll(&rect);
  module->OnScreenSlidingStarts(/*slideIn=*/false);
  const bool isGarage = module == homeModules[size_t(MainNavModules::Garage)];
  Slide(module, to == Side::Right ? rect.Width() : -rect.Width())->OnComplete(To(this, [module, isGarage] {
    if (isGarage) UI::Header::UpdatePowerImmediately();  // upgrades may have earned a new level, which is celebrated now
    module->SetVisible(false, Transition::Instant);
  }));
}

Ref<Tween> MainNav::Slide(Ref<HomeScreenModule> module, float x) {
  if (const Ref<CanvasGroup> group = module->CanvasGroup()) group->SetBlocksTouches(false);
  RectTransform& rect = *module->RectTransform();
  const auto moveCameras = [module, &rect] {
    const float offset = rect.AnchoredPosition().x / rect.Width();  // -1: left of the screen; 1: right of it
    module->SetCameraViewRect(std::max(offset, 0.f), 1 - std::abs(offset));
  };
  const Ref<Tween> slide = Tween::AnchorMoveX(&rect, x, slideAnimation.duration)->SetEase(slideAnimation.curve);
  return slide->OnUpdate(To(module.Get(), moveCameras));
}

void MainNav::BlockNavInput(bool locked) {
  const Ref<UIScreenBase> screen = object->Get<UIScreenBase>(Scope::Ancestors, Inactive::Include);
  if (!screen || !screen->canvasGroup) return;
  screen->canvasGroup->SetBlocksTouches(!locked);  // disabling the group would turn all buttons grey for a moment
}
