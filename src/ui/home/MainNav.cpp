#include "ui/home/MainNav.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/common/Tracking.h"
#include "toolkit/framework/UIScreenBase.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreenModule.h"

using namespace engine;

REGISTER(MainNav);
REGISTER(MainNavButton);

// ---- a button

void MainNavButton::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(module);
  FIELD(tabName);
  FIELD(icon);
  FIELD(focusedBg);
  FIELD(unfocusedBg);
  FIELD(focusedIcon);
  FIELD(unfocusedIcon);
  FIELD(targetColor);
  FIELD(elementXOffset);
  FIELD(buttonDeltaY);
  FIELD(landscapeButtonDeltaY);
  FIELD(scaleFactor);
  FIELD(landscapeScaleFactor);
  FIELD(widthSmall);
  FIELD(widthLarge);
  FIELD(landscapeWidthSmall);
  FIELD(landscapeWidthLarge);
  CALL(Press);
}

void MainNavButton::AtCreation() {
  bgImage = object->Get<Image>();
  startingColor = bgImage->GetColor();
  if (selected) return;  // it was selected before it was first shown
  bgImage->SetSprite(unfocusedBg);
  icon->SetColor(unfocusedIcon);
  tabName->SetLocalScale(0);
}

void MainNavButton::Press() { object->Get<MainNav>(Scope::Ancestors)->OnClick(module); }
void MainNavButton::SelectItem(bool isPortrait) {
  if (selected) return;
  selected = true;
  Show(isPortrait);
}
void MainNavButton::DeselectItem(bool isPortrait) {
  if (!selected) return;
  selected = false;
  Show(isPortrait);
}
void MainNavButton::SetDimensions() {
  const bool isPortrait = Canvas::shape == eShape::Portrait;
  object->Get<LayoutElement>()->SetMinimum(isPortrait ? widthSmall : landscapeWidthSmall);
}

void MainNavButton::Show(bool isPortrait) {
  const Ref<LayoutElement> element = object->Get<LayoutElement>();
  Vector2 size = selected ? widthLarge : widthSmall;
  if (!isPortrait) size = selected ? landscapeWidthLarge : landscapeWidthSmall;
  const float iconOffset = isPortrait ? buttonDeltaY : landscapeButtonDeltaY;
  const float scale = isPortrait ? scaleFactor : landscapeScaleFactor;
  object->Get<Image>()->SetSprite(selected ? focusedBg : unfocusedBg);
  icon->SetColor(selected ? focusedIcon : unfocusedIcon);
  TweenBGColor(selected);
  for (Ref<Object> tweened : {Ref<Object>(element), Ref<Object>(tabName), Ref<Object>(&icon->rect)}) Tween::KillAll(tweened);
  Tween::Value<Vector2>(
      element, [element] { return element->Minimum(); }, [element](Vector2 to) { element->SetMinimum(to); }, size, animDuration);
  Tween::Scale(tabName, selected ? 1 : 0, animDuration);
  Tween::AnchorMoveY(&icon->rect, selected ? iconOffset : 0, animDuration);
  Tween::Scale(&icon->rect, selected ? scale : 1, animDuration);
}

void MainNavButton::TweenBGColor(bool isSelected) {
  Tween::KillAll(bgImage);
  Tween::Tint(bgImage, isSelected ? targetColor : startingColor, animDuration);
}

void MainNavButton::SetElementOffset() {
  constexpr float minLongAspect = 2.16f;  // longer side divided by the shorter one
  const Vector2 screen(Screen::Width(), Screen::Height());
  const bool isLong = std::max(screen.x, screen.y) >= minLongAspect * std::min(screen.x, screen.y);
  for (const Ref<RectTransform>& part : {Ref<RectTransform>(&icon->rect), tabName})
    part->SetAnchoredPosition({isLong ? elementXOffset : 0, part->AnchoredPosition().y});
}

// ---- the bar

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
  // Stays subscribed while it is hidden during the search for opponents.
  ResponsiveOrientationTrigger::OnChanged.Add<&MainNav::OnOrientationChanged>(this);
  navBlocker->SetActive(isLocked);
  landscapeNavBlocker->SetActive(isLocked);
}

void MainNav::OnClick(MainNavModules module) {
  if (Input::Touches().size() > 1) return;
  Data_Common::Tracking().Event_Footer()->LogEvent(
      {.action = {"Press"}, .label = {std::string(EnumNames<MainNavModules>::Of(module))}});
  SetIndex(module, Transition::Animated);
}

void MainNav::OnOrientationChanged(bool isPortrait) {
  for (size_t i = 0; i < landscapeMainNavButtons.size(); ++i)
    if (int(i) != currentIndex) landscapeMainNavButtons[i]->SetDimensions();
  portraitContainer->SetActive(isPortrait);
  landscapeContainer->SetActive(!isPortrait);
  SetNavButtonindex(currentIndex);
}

void MainNav::SetNavButtonindex(int index) {
  const Buttons& buttons = IsPortrait() ? mainNavButtons : landscapeMainNavButtons;
  for (size_t i = 0; i < buttons.size(); ++i) {
    if (int(i) == index) buttons[i]->SelectItem(IsPortrait());
    else buttons[i]->DeselectItem(IsPortrait());
  }
}

Ref<RectTransform> MainNav::GetButtonRT(MainNavModules module) const {
  const auto& buttons = IsPortrait() ? mainNavButtons : landscapeMainNavButtons;
  return &buttons.at(size_t(module))->rect;
}

void MainNav::SetLocked(bool lockedState) {
  isLocked = lockedState;
  navBlocker->SetActive(lockedState);
  landscapeNavBlocker->SetActive(lockedState);
}

void MainNav::BlockNavInput(bool locked) {
  if (Ref<UIScreenBase> screen = object->Get<UIScreenBase>(Scope::Ancestors, Inactive::Include); screen && screen->canvasGroup)
    screen->canvasGroup->SetBlocksTouches(!locked);  // without disabling it, otherwise all buttons would turn grey for a moment
}

void MainNav::SetIndex(int index, Transition transition, const Callback<>& OnSlideComplete) {
  if (!IsEnabled() || index < 0 || isSliding || index >= int(homeModules.size())) return;
  if (index == currentIndex) return homeModules[size_t(index)]->OnScreenOpenedWhenAlreadyOpened();
  const Ref<HomeScreenModule> target = homeModules[size_t(index)];
  if (currentIndex < 0 || transition == Transition::Instant) {
    for (auto& module : homeModules) module->SetVisible(module == target, Transition::Instant);
    target->RectTransform()->SetAnchoredPosition({0, target->RectTransform()->AnchoredPosition().y});
    target->SetCameraViewRect(0, 1);
  } else {
    BlockNavInput(true);
    for (auto& module : homeModules) {
      if (module == target || !module->IsVisible()) continue;
      if (module == GetCurrentModule()) SlideModule(module, index, Slide::Out);
      else module->SetVisible(false, Transition::Instant);
    }
    SlideModule(target, index, Slide::In, OnSlideComplete);
  }
  currentIndex = index;
  SetNavButtonindex(index);
}

void MainNav::SlideModule(Ref<HomeScreenModule> module, int activeIndex, Slide direction, const Callback<>& OnSlideComplete) {
  RectTransform& rect = *module->RectTransform();
  const bool slideIn = direction == Slide::In;
  const float startOffset = currentIndex < activeIndex ? rect.Width() : -rect.Width();  // of the new tab
  const bool wasGarage = currentIndex == int(MainNavModules::Garage);
  Tween::KillAll(&rect);
  if (slideIn) {
    if (!module->IsVisible())
      rect.SetAnchoredPosition(
          {GetCurrentModule()->RectTransform()->AnchoredPosition().x + startOffset, rect.AnchoredPosition().y});
    module->SetVisible(true, Transition::Animated);
    isSliding = true;
  }
  if (const Ref<CanvasGroup> group = module->CanvasGroup()) group->SetBlocksTouches(false);
  module->OnScreenSlidingStarts(slideIn);
  const Ref<Tween> slide =
      Tween::AnchorMoveX(&rect, slideIn ? 0 : -startOffset, slideAnimation.duration)->SetEase(slideAnimation.curve);
  slide->OnUpdate(To(module.Get(), [module, &rect] {
    if (!module) return;
    const float offset = rect.AnchoredPosition().x / rect.Width();
    module->SetCameraViewRect(std::max(offset, 0.f), 1 - std::abs(offset));
  }));
  slide->OnComplete(To(this, [this, module, slideIn, wasGarage, OnSlideComplete] {
    if (slideIn) {
      OnSlidIn(*module);
      OnSlideComplete();
    } else {
      if (wasGarage) UI::Header::UpdatePowerImmediately();
      module->SetVisible(false, Transition::Instant);
    }
  }));
}

void MainNav::OnSlidIn(HomeScreenModule& module) {
  isSliding = false;
  module.SetCameraViewRect(0, 1);
  BlockNavInput(false);
  if (const Ref<CanvasGroup> group = module.CanvasGroup()) group->SetBlocksTouches(true);
}
