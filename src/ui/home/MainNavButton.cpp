/*
 * Switches one tab button between its selected and unselected look. A change of selection sets one
 * flag, and AnimateToState reads it to swap the sprite and icon colour at once and to tween size,
 * name, lift and background colour. A press changes nothing here and is only handed to the bar
 * among the ancestors. AtCreation has to run first, since it fetches the background and notes the
 * colour to which a deselected button returns.
 */
#include "ui/home/MainNavButton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Layout.h"
#include "engine/window/Screen.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/home/MainNav.h"

using namespace engine;

REGISTER(MainNavButton);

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
  // Sets the unselected look directly, to match the initial state of the flag. The name starts at
  // scale 0, so the first selection makes it grow from nothing.
  bgImage = object->Get<Image>();
  startingColor = bgImage->GetColor();
  bgImage->SetSprite(unfocusedBg);
  icon->SetColor(unfocusedIcon);
  tabName->SetLocalScale(0);
}

void MainNavButton::Press() { object->Get<MainNav>(Scope::Ancestors)->OnClick(module); }

// ---- selection

void MainNavButton::SelectItem() {
  // Selecting a selected button again must not restart its tweens.
  if (selected) return;
  selected = true;
  AnimateToState();
}

void MainNavButton::DeselectItem() {
  if (!selected) return;
  selected = false;
  AnimateToState();
}

Vector2 MainNavButton::UnselectedSize() const { return IsPortrait() ? widthSmall : landscapeWidthSmall; }

void MainNavButton::SetDimensions() { object->Get<LayoutElement>()->SetMinimum(UnselectedSize()); }

void MainNavButton::AnimateToState() {
  bgImage->SetSprite(selected ? focusedBg : unfocusedBg);
  icon->SetColor(selected ? focusedIcon : unfocusedIcon);
  TweenBGColor();

  const Ref<LayoutElement> element = object->Get<LayoutElement>();
  const Vector2 selectedSize = IsPortrait() ? widthLarge : landscapeWidthLarge;
  const auto getSize = [element] { return element->Minimum(); };
  const auto setSize = [element](Vector2 size) { element->SetMinimum(size); };
  // The old tween has to end first, or two would write the same size. The new one starts from the
  // present size: with the default portrait values, a button deselected at width 240 shrinks from
  // 240 to 190.
  Tween::KillAll(element);
  Tween::Value<Vector2>(element, getSize, setSize, selected ? selectedSize : UnselectedSize(), animDuration);

  Tween::KillAll(tabName);
  Tween::Scale(tabName, selected ? 1 : 0, animDuration);

  const float selectedIconOffset = IsPortrait() ? buttonDeltaY : landscapeButtonDeltaY;
  const float selectedIconScale = IsPortrait() ? scaleFactor : landscapeScaleFactor;
  // Move and scale share this target, so it is cleared once before both. Clearing it between them
  // would stop the move.
  Tween::KillAll(&icon->rect);
  Tween::AnchorMoveY(&icon->rect, selected ? selectedIconOffset : 0, animDuration);
  Tween::Scale(&icon->rect, selected ? selectedIconScale : 1, animDuration);
}

void MainNavButton::TweenBGColor() {
  Tween::KillAll(bgImage);
  Tween::Tint(bgImage, selected ? targetColor : startingColor, animDuration);
}

// ---- not called by the game yet

void MainNavButton::SetElementOffset() {
  constexpr float minLongAspect = 2.16f;  // longer side divided by the shorter one
  const Vector2 screen(Screen::Width(), Screen::Height());
  // Works in both orientations, as it compares the longer side with the shorter. 2400 x 1080
  // counts as long, since 2.16 * 1080 = 2332.8; 1920 x 1080 doesn't.
  const bool isLong = std::max(screen.x, screen.y) >= minLongAspect * std::min(screen.x, screen.y);
  const float x = isLong ? elementXOffset : 0;
  icon->rect.SetAnchoredPosition({x, icon->rect.AnchoredPosition().y});
  tabName->SetAnchoredPosition({x, tabName->AnchoredPosition().y});
}
