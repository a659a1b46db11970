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
  if (selected) return;  // the button was selected before it was first shown, and already has its colours
  bgImage->SetSprite(unfocusedBg);
  icon->SetColor(unfocusedIcon);
  tabName->SetLocalScale(0);
}

void MainNavButton::Press() { object->Get<MainNav>(Scope::Ancestors)->OnClick(module); }

void MainNavButton::SelectItem(bool isPortrait) {
  if (selected) return;
  selected = true;
  AnimateToState(isPortrait);
}
void MainNavButton::DeselectItem(bool isPortrait) {
  if (!selected) return;
  selected = false;
  AnimateToState(isPortrait);
}

void MainNavButton::SetDimensions() {
  const bool isPortrait = Canvas::shape == eShape::Portrait;
  object->Get<LayoutElement>()->SetMinimum(isPortrait ? widthSmall : landscapeWidthSmall);
}

void MainNavButton::AnimateToState(bool isPortrait) {
  const Ref<LayoutElement> element = object->Get<LayoutElement>();
  const Vector2 normalSize = isPortrait ? widthSmall : landscapeWidthSmall;
  const Vector2 selectedSize = isPortrait ? widthLarge : landscapeWidthLarge;
  const float selectedIconOffset = isPortrait ? buttonDeltaY : landscapeButtonDeltaY;
  const float selectedIconScale = isPortrait ? scaleFactor : landscapeScaleFactor;
  object->Get<Image>()->SetSprite(selected ? focusedBg : unfocusedBg);
  icon->SetColor(selected ? focusedIcon : unfocusedIcon);
  TweenBGColor();
  Tween::KillAll(element);
  Tween::KillAll(tabName);
  Tween::KillAll(&icon->rect);
  const auto getSize = [element] { return element->Minimum(); };
  const auto setSize = [element](Vector2 size) { element->SetMinimum(size); };
  Tween::Value<Vector2>(element, getSize, setSize, selected ? selectedSize : normalSize, animDuration);
  Tween::Scale(tabName, selected ? 1 : 0, animDuration);
  Tween::AnchorMoveY(&icon->rect, selected ? selectedIconOffset : 0, animDuration);
  Tween::Scale(&icon->rect, selected ? selectedIconScale : 1, animDuration);
}

void MainNavButton::TweenBGColor() {
  Tween::KillAll(bgImage);
  Tween::Tint(bgImage, selected ? targetColor : startingColor, animDuration);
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
  // The bar also listens while it is hidden, during the search for opponents. So this isn't in AtEnable.
  ResponsiveOrientationTrigger::OnChanged.Add<&MainNav::OnOrientationChanged>(this);
  navBlocker->SetActive(isLocked);
  landscapeNavBlocker->SetActive(isLocked);
}

void MainNav::OnClick(MainNavModules module) {
  if (Input::Touches().size() > 1) return;  // a second finger, for instance beside one that scrolls, mustn't change the tab
  Data_Common::Tracking().Event_Footer()->LogEvent(
      {.action = {"Press"}, .label = {std::string(EnumNames<MainNavModules>::Of(module))}});
  SetIndex(module, Transition::Animated);
}

void MainNav::OnOrientationChanged(bool isPortrait) {
  // One of the landscape buttons may still be as high as when it was selected. Resets them without animation, before the bar
  // appears.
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

void MainNav::SetIndex(MainNavModules module, Transition transition) {
  const int index = int(module);
  if (!IsEnabled() || isSliding || index < 0 || index >= int(homeModules.size())) return;
  const Ref<HomeScreenModule> target = homeModules[size_t(index)];
  if (index == currentIndex) return target->OnScreenOpenedWhenAlreadyOpened();
  if (currentIndex < 0 || transition == Transition::Instant) ShowAtOnce(target);
  else SlideTo(target, index > currentIndex ? Side::Right : Side::Left);
  currentIndex = index;
  SetNavButtonindex(index);
}

void MainNav::ShowAtOnce(Ref<HomeScreenModule> target) {
  for (auto& module : homeModules) module->SetVisible(module == target, Transition::Instant);
  target->RectTransform()->SetAnchoredPosition({0, target->RectTransform()->AnchoredPosition().y});
  target->SetCameraViewRect(0, 1);
}

// While tabs slide, touches on the whole screen are blocked.
void MainNav::SlideTo(Ref<HomeScreenModule> target, Side side) {
  const Ref<HomeScreenModule> current = GetCurrentModule();
  BlockNavInput(true);
  for (auto& module : homeModules)
    if (module != target && module != current && module->IsVisible()) module->SetVisible(false, Transition::Instant);
  if (current->IsVisible()) SlideOut(current, side == Side::Right ? Side::Left : Side::Right);
  SlideIn(target, side);
}

void MainNav::SlideIn(Ref<HomeScreenModule> module, Side from) {
  RectTransform& rect = *module->RectTransform();
  Tween::KillAll(&rect);
  if (!module->IsVisible()) {  // starts beside the current tab
    const float distance = from == Side::Right ? rect.Width() : -rect.Width();
    rect.SetAnchoredPosition({GetCurrentModule()->RectTransform()->AnchoredPosition().x + distance, rect.AnchoredPosition().y});
  }
  module->SetVisible(true, Transition::Animated);
  isSliding = true;
  module->OnScreenSlidingStarts(/*slideIn=*/true);
  Slide(module, /*x=*/0)->OnComplete(To(this, [this, module] {
    isSliding = false;
    BlockNavInput(false);
    if (const Ref<CanvasGroup> group = module->CanvasGroup()) group->SetBlocksTouches(true);
  }));
}

void MainNav::SlideOut(Ref<HomeScreenModule> module, Side to) {
  RectTransform& rect = *module->RectTransform();
  Tween::KillAll(&rect);
  module->OnScreenSlidingStarts(/*slideIn=*/false);
  const bool isGarage = GetSelectedModule() == MainNavModules::Garage;  // the old tab: the index changes after the slide has begun
  Slide(module, to == Side::Right ? rect.Width() : -rect.Width())->OnComplete(To(this, [module, isGarage] {
    if (isGarage) UI::Header::UpdatePowerImmediately();  // upgrades may have earned a new level, which is celebrated now
    module->SetVisible(false, Transition::Instant);
  }));
}

Ref<Tween> MainNav::Slide(Ref<HomeScreenModule> module, float x) {
  RectTransform& rect = *module->RectTransform();
  if (const Ref<CanvasGroup> group = module->CanvasGroup()) group->SetBlocksTouches(false);
  const auto moveCameras = [module, &rect] {
    if (!module) return;
    const float offset = rect.AnchoredPosition().x / rect.Width();
    module->SetCameraViewRect(std::max(offset, 0.f), 1 - std::abs(offset));
  };
  const Ref<Tween> slide = Tween::AnchorMoveX(&rect, x, slideAnimation.duration)->SetEase(slideAnimation.curve);
  return slide->OnUpdate(To(module.Get(), moveCameras));
}
