#include "toolkit/framework/KeyFocus.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/lists/BaseSwipeScroller.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;
using ControlRef = Ref<SceneObject>;

// Units between the chosen control and its frame; units of its list that stay visible beside it.
static constexpr float margin = 8, peek = 24;
static constexpr int touchId = -2;  // a touch ID of its own: the mouse may move meanwhile, and touch screens use other IDs

REGISTER(KeyFocus);

void KeyFocus::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(frame);
}

// ---- controls that can be chosen

static Box ScreenBounds(SceneObject& object) {
  const RectTransform& rect = RectOf(object);
  const Vector2 a = rect.ToScreen()(rect.Rect().min), b = rect.ToScreen()(rect.Rect().max);
  return {glm::min(a, b), glm::max(a, b)};
}

// True for a list that scrolls and has nothing to press in view, such as a long text.
static bool IsScrollableText(SceneObject& control) {
  const Ref<ScrollView> list = control.Get<ScrollView>();
  return list && list->IsVertical() && list->Content() && list->Content()->Height() > list->Viewport().Height() + 1 &&
      std::ranges::none_of(control.All<Selectable>(Scope::Descendants),
          [&](auto& selectable) { return list->Viewport().Covers(ScreenBounds(*selectable->object).Center()); });
}
static bool TakesArrowKeys(SceneObject& control) {
  return control.Get<Slider>() || control.Get<BaseSwipeScroller>() || IsScrollableText(control);
}

// True if it takes touches, even while it is disabled.
static bool TakesTouches(SceneObject& control) {
  const Ref<Selectable> selectable = control.Get<Selectable>();
  return (selectable && selectable->IsEnabled()) || TakesArrowKeys(control);
}
static bool IsFaded(SceneObject& control) {
  return std::ranges::any_of(
      control.All<CanvasGroup>(Scope::Ancestors), [](auto& group) { return group->IsEnabled() && group->Alpha() < .05f; });
}
static bool CanBeUsed(SceneObject& control) {
  const Ref<Selectable> selectable = control.Get<Selectable>();
  const Ref<BaseSwipeScroller> pages = control.Get<BaseSwipeScroller>();
  return control.IsActive() && !IsFaded(control) && (!selectable || selectable->IsInteractable()) &&
      (!pages || (pages->ScrollHorizontal() && pages->GetData().size() > 1));
}

static bool CoversHalfTheScreen(SceneObject& control) {
  if (IsScrollableText(control)) return false;
  const Vector2 size = ScreenBounds(control).Size();
  return size.x * size.y > .5f * float(Screen::Width()) * float(Screen::Height());
}

static ControlRef FindControlAt(Vector2 pixel) {
  ControlRef touched = PointerDispatcher::ObjectAt(pixel);
  while (touched && !TakesTouches(*touched)) touched = touched->Parent();
  return touched;
}
// Returns a pixel where a touch reaches this control, rather than one over it or in it. Pixels beyond the screen don't count:
// popups cover the screen only, so controls beyond its edge would be pressed behind them.
static std::optional<Vector2> FindTouchPoint(SceneObject& control) {
  static constexpr Vector2 fractions[] = {{.5f, .5f}, {.5f, .2f}, {.5f, .8f}, {.1f, .5f}, {.9f, .5f}, {.1f, .9f}, {.9f, .1f}};
  const Box screen{Vector2(0), Vector2(Screen::Width(), Screen::Height())};
  for (const Vector2& fraction : fractions) {
    const Vector2 pixel = ScreenBounds(control).At(fraction);
    if (screen.Contains(pixel) && FindControlAt(pixel) == &control) return pixel;
  }
  return std::nullopt;
}
// True if the control belongs to that list, but is scrolled out of view.
static bool IsScrolledOut(SceneObject& control, Ref<ScrollView> list) {
  return list && control.Get<ScrollView>(Scope::Ancestors) == list && !list->Viewport().Covers(ScreenBounds(control).Center());
}

static std::vector<ControlRef> FindControls() {
  std::vector<ControlRef> controls;
  for (const Ref<RectPart>& part : SceneObject::AllInScenes<RectPart>())
    if (part->IsEnabled() && TakesTouches(*part->object) && (controls.empty() || controls.back() != part->object) &&
        CanBeUsed(*part->object) && !CoversHalfTheScreen(*part->object))
      controls.push_back(part->object);
  return controls;
}

static bool NeedsExplicitChoice(SceneObject& control) {
  const Ref<KovraButton> button = control.Get<KovraButton>();
  return button && button->ReturnKey() == KovraButton::ReturnKeyUse::OnlyChosen;
}
static ControlRef FindNearest(Vector2 pixel) {
  ControlRef nearest;
  for (const ControlRef& control : FindControls()) {
    if (NeedsExplicitChoice(*control)) continue;
    const auto distance = [&](SceneObject& other) { return Distance(ScreenBounds(other).Center(), pixel); };
    if ((!nearest || distance(*control) < distance(*nearest)) && FindTouchPoint(*control)) nearest = control;
  }
  return nearest;
}

// Returns the control that gets the frame first: the one in the middle of the screen; if that is in a list, the list's first.
static ControlRef FindFirstChoice() {
  const ControlRef middle = FindNearest(Vector2(Screen::Width(), Screen::Height()) / 2.f);
  const Ref<ScrollView> list = middle ? middle->Get<ScrollView>(Scope::Ancestors) : nullptr;
  if (!list) return middle;
  const std::vector<ControlRef> controls = FindControls();
  const auto first = std::ranges::find_if(controls,
      [&](const ControlRef& control) { return control->Get<ScrollView>(Scope::Ancestors) == list && FindTouchPoint(*control); });
  return first == controls.end() ? middle : *first;
}

// Scrolls by a notch of the mouse wheel. False if the list was so close to its end that it hardly moved.
static bool Scroll(ScrollView& list, Vector2 direction) {
  const Vector2 previousPosition = list.Content()->AnchoredPosition();
  PointerEvent wheel;
  wheel.scroll = direction;
  list.AtPointerScroll(wheel);
  return Distance(list.Content()->AnchoredPosition(), previousPosition) > 2 * peek;
}

// Changes a slider, turns pages or scrolls a text by one step. False if it goes no further in that direction.
static bool StepControl(SceneObject& control, Vector2 direction) {
  if (direction.y != 0) return IsScrollableText(control) && Scroll(*control.Get<ScrollView>(), direction);
  const int step = int(direction.x);
  if (const Ref<Slider> slider = control.Get<Slider>()) {
    slider->Step(step);
    return true;
  }
  const Ref<BaseSwipeScroller> pages = control.Get<BaseSwipeScroller>();
  const int page = pages ? pages->CurrentIndex() + step : -1;
  if (page < 0 || page >= int(pages->GetData().size())) return false;
  pages->SetScrollTarget(page);
  return true;
}

// Returns the only button with this use; null if none is in reach, or several, so that the player has to choose.
static ControlRef FindOnlyButton(KovraButton::ReturnKeyUse use) {
  ControlRef only;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    if (button->ReturnKey() != use || !button->IsInteractable() || !FindTouchPoint(*button->object)) continue;
    if (only) return nullptr;
    only = button->object;
  }
  return only;
}

// ---- state of the interface

static bool IsBusy() {
  const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault();
  const bool isBetweenScreens = UIScreenManager::Transitioning() && !UIPopupManager::IsAnyPopupOpen();
  return UI::Spinner::IsVisible() || isBetweenScreens || (screens && screens->IsInputLocked());
}

KeyFocus::View KeyFocus::CurrentView() {
  const Ref<UIPopupBase> popup = UIPopupManager::IsAnyPopupOpen() ? UIPopupManager::Instance()->CurrentPopup() : nullptr;
  return {popup ? popup->object->Id() : Identity(), UIScreenManager::GetActiveScreen()};
}

// ---- each frame

void KeyFocus::EachFrame() {
  if (!isFingerDown && Input::IsMousePressed()) isUsed = false;
  if (isFingerDown && !Input::IsHeld(Key::Return)) {
    isFingerDown = false;
    Input::TouchUp(touchId);
  }
  PressWithReturn();
  if (const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance(); screen && screen->TakesKeys()) {
    arrow = Key::None;  // an arrow key still held at the end of the race isn't meant for the results
    lastDrivingTime = Clock::realTime;
    if (!UIPopupManager::IsAnyPopupOpen()) {
      chosen = nullptr;
      return;
    }
  }
  if (IsBusy()) return;
  if (isUsed) UpdateChoice();
  FollowList();
  static constexpr std::pair<Key, Vector2> arrows[] = {
      {Key::Left, {-1, 0}}, {Key::Right, {1, 0}}, {Key::Up, {0, 1}}, {Key::Down, {0, -1}}};
  for (auto& [key, direction] : arrows) {
    const bool isNew = Input::IsPressed(key);
    if (!isNew && !(arrow == key && Input::IsHeld(key) && Clock::realTime >= nextRepeatTime)) continue;
    if (Clock::realTime - lastDrivingTime < .6) continue;  // the player was driving a moment ago
    arrow = key;
    nextRepeatTime = Clock::realTime + (isNew ? .4 : .05);  // s: repeats after a pause, then quickly
    Move(direction);
  }
}

void KeyFocus::PressWithReturn() {
  if (!Input::IsPressed(Key::Return) || !Input::Touches().empty()) return;
  std::optional<Vector2> pixel;
  if (IsShown() && !TakesArrowKeys(*chosen)) pixel = FindTouchPoint(*chosen);
  for (auto use : {KovraButton::ReturnKeyUse::Presses, KovraButton::ReturnKeyUse::GoesOn}) {
    if (pixel) break;
    if (const ControlRef only = FindOnlyButton(use)) pixel = FindTouchPoint(*only);
  }
  isUsed = true;
  lastUsableTime = Clock::realTime;
  if (!pixel) return;
  const ControlRef touched = FindControlAt(*pixel), previous = pressedControl;
  pressedControl = touched;
  // Like a double click: a second press isn't meant for what the first one has uncovered or opened.
  const bool isDoubleClick = Clock::realTime - lastPressTime < .5;
  lastPressTime = Clock::realTime;
  if (isDoubleClick && touched != previous && !(previous && FindTouchPoint(*previous))) return;
  if (touched && touched->Get<ScrollView>(Scope::Ancestors)) opened = {touched->Get<ScrollView>(Scope::Ancestors), *pixel};
  isFingerDown = true;
  Input::TouchDown(touchId, *pixel);
}

bool KeyFocus::IsShown() const { return isUsed && chosen && chosen->IsActive() && !IsBusy(); }

// True if the control can be touched, or its list is scrolling it into view. One that fades out or is covered gets no frame.
bool KeyFocus::IsInSight() const {
  const bool isComing = isScrolling && IsScrolledOut(*chosen, chosen->Get<ScrollView>(Scope::Ancestors));
  return !IsFaded(*chosen) && (isComing || FindTouchPoint(*chosen));
}

void KeyFocus::AfterFrame() {
  if (IsShown() && isScrolling) ScrollIntoView();
  frame->object->SetActive(IsShown() && IsInSight());
  if (!frame->object->IsActive()) return;
  const Box canvasBox = rect.Rect(), controlBox = ScreenBounds(*chosen);
  const float knobRadius = chosen->Get<Slider>() ? RectOf(*chosen).Height() / 2 : 0;  // the knob sticks out at both ends
  const Vector2 padding(margin + knobRadius, margin);
  const Vector2 low = glm::max(rect.FromScreen(controlBox.min) - padding, canvasBox.min + 2.f);
  const Vector2 high = glm::min(rect.FromScreen(controlBox.max) + padding, canvasBox.max - 2.f);
  frame->SetAnchoredPosition((low + high) / 2.f - canvasBox.Center());
  frame->SetSize(high - low);
}

// ---- choosing a control

// Forgets the choice in the last view, and recalls the one that the player made in this view before.
void KeyFocus::EnterView(const View& newView) {
  view = newView;
  chosen = nullptr;
  isPlayersChoice = false;
  lastUsableTime = Clock::realTime;
  const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance();
  if (screen != lastScreen) {
    lastScreen = screen;
    lastPixels.clear();
    opened = {};
  }
  const auto previousChoice = std::ranges::find(lastPixels, newView, &std::pair<View, Vector2>::first);
  lastPixel = previousChoice == lastPixels.end() ? std::nullopt : std::optional(previousChoice->second);
}

// Replaces the chosen control once it has gone; after a short delay, since buttons are disabled while they work. A yellow button
// gets the frame at once, any other control only after a second without one: players who want to go on press Return before the
// yellow button appears.
void KeyFocus::UpdateChoice() {
  const Vector2 newSize(Screen::Width(), Screen::Height());
  if (newSize != screenSize) {  // the layout has changed
    screenSize = newSize;
    lastPixels.clear();
    lastPixel.reset();
    opened = {};
  }
  const View newView = CurrentView();
  if (newView != view) EnterView(newView);
  if (Clock::realTime < nextCheckTime) return;
  nextCheckTime = Clock::realTime + .1;
  const bool isUsable = chosen && CanBeUsed(*chosen) && IsInSight();
  if (isUsable) lastUsableTime = Clock::realTime;
  if (isPlayersChoice && (isUsable || Clock::realTime - lastUsableTime < .3)) return;
  ControlRef candidate = isUsable ? nullptr : OpenedBefore();
  if (!candidate && lastPixel) candidate = FindControlAt(*lastPixel);
  if (candidate && CanBeUsed(*candidate) && !CoversHalfTheScreen(*candidate) && !NeedsExplicitChoice(*candidate))
    Choose(candidate, /*byPlayer=*/true);
  else if (const ControlRef yellow = FindOnlyButton(KovraButton::ReturnKeyUse::Presses); yellow && !IsFaded(*yellow))
    Choose(yellow, /*byPlayer=*/false);
  else if (FindOnlyButton(KovraButton::ReturnKeyUse::GoesOn)) chosen = nullptr;
  else if (!isUsable && Clock::realTime - lastUsableTime > 1) Choose(FindFirstChoice(), /*byPlayer=*/false);
}

// Returns the list item that Return pressed last; null if its list isn't visible.
ControlRef KeyFocus::OpenedBefore() const {
  const ControlRef control = opened.list ? FindControlAt(opened.pixel) : nullptr;
  return control && control->Get<ScrollView>(Scope::Ancestors) == opened.list ? control : nullptr;
}

void KeyFocus::Choose(ControlRef control, bool byPlayer) {
  chosen = control;
  isPlayersChoice = byPlayer && control;
  isScrolling = false;
  if (!isPlayersChoice) return;
  lastPixel = ScreenBounds(*control).Center();
  std::erase_if(lastPixels, [this](auto& choice) { return choice.first == view || !choice.first.popup.IsAlive(); });
  lastPixels.emplace_back(view, *lastPixel);
}

// Removes the frame, so that Return goes on again.
void KeyFocus::ClearChoice() {
  Choose(nullptr, /*byPlayer=*/false);
  lastPixel.reset();
}

// Returns how far a control lies in that direction, in pixels; a sideways offset counts as additional distance. None if it lies in
// another direction, or too far to the side.
static std::optional<float> WeightedDistance(const Box& from, const Box& to, Vector2 direction, bool ignoresSideDistance) {
  const int along = direction.x != 0 ? 0 : 1, across = 1 - along;
  const float forwardDistance = (to.Center() - from.Center())[along] * direction[along];
  // Distance of the edges that face each other; negative if the controls overlap in that direction.
  const float gap = direction[along] > 0 ? to.min[along] - from.max[along] : from.min[along] - to.max[along];
  const float sideDistance = std::max({0.f, to.min[across] - from.max[across], from.min[across] - to.max[across]});
  if (forwardDistance < 4 || (!ignoresSideDistance && (sideDistance > 1.5f * forwardDistance || (sideDistance > 0 && gap < -4))))
    return std::nullopt;
  // Prefers a distant control straight ahead to a close one off to the side.
  const float sidewaysPenalty = sideDistance > 0 ? float(Screen::Height()) * .2f + 3 * sideDistance : 0;
  // The last two terms decide between controls at the same distance.
  return std::max(0.f, gap) + sidewaysPenalty + .1f * forwardDistance + .1f * std::abs((to.Center() - from.Center())[across]);
}

enum class SearchScope { All, SameList, OutsideList };
// Returns the closest control in that direction, or null.
static ControlRef FindNext(SceneObject& from, Vector2 direction, SearchScope scope) {
  const Ref<ScrollView> list = from.Get<ScrollView>(Scope::Ancestors);
  ControlRef next;
  float minDistance = INFINITY;
  for (const ControlRef& control : FindControls()) {
    const bool isInList = control->Get<ScrollView>(Scope::Ancestors) == list;
    if (control == &from || (scope != SearchScope::All && isInList != (scope == SearchScope::SameList))) continue;
    const std::optional<float> distance =
        WeightedDistance(ScreenBounds(from), ScreenBounds(*control), direction, scope == SearchScope::OutsideList);
    if (!distance || *distance >= minDistance || !(IsScrolledOut(*control, list) || FindTouchPoint(*control))) continue;
    next = control;
    minDistance = *distance;
  }
  return next;
}

void KeyFocus::Move(Vector2 direction) {
  if (!isUsed) {
    isUsed = true;
    nextCheckTime = lastUsableTime = 0;
    UpdateChoice();
    if (chosen) return;  // the first key only shows which control is chosen
  }
  if (!chosen) return Choose(FindFirstChoice(), /*byPlayer=*/true);
  if (StepControl(*chosen, direction)) return Choose(chosen, /*byPlayer=*/true);
  // In the direction in which a list scrolls, the frame leaves it only at its end, even across stretches without controls;
  // sideways, it leaves from anywhere.
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Scope::Ancestors);
  const bool isAlong = list && list->Content() && (direction.x != 0 ? list->IsHorizontal() : list->IsVertical());
  ControlRef next = isAlong ? FindNext(*chosen, direction, SearchScope::SameList) : nullptr;
  if (!next && isAlong && Scroll(*list, direction)) {
    const bool isText = IsScrollableText(*list->object);
    if (!isText) scrolledDirection = direction;
    return Choose(isText ? ControlRef(list->object) : chosen, /*byPlayer=*/true);
  }
  if (!next) next = FindNext(*chosen, direction, SearchScope::All);
  if (!next && list && !isAlong) next = FindNext(*chosen, direction, SearchScope::OutsideList);
  if (!next) {
    if (!FindOnlyButton(KovraButton::ReturnKeyUse::Presses) && FindOnlyButton(KovraButton::ReturnKeyUse::GoesOn)) ClearChoice();
    return;
  }
  GoTo(next);
}

// Some lists create their rows only when they come into view. Moves the frame to the row that the last key has revealed.
void KeyFocus::FollowList() {
  const Vector2 direction = std::exchange(scrolledDirection, Vector2(0));
  if (!chosen || direction == Vector2(0)) return;
  if (const ControlRef next = FindNext(*chosen, direction, SearchScope::SameList)) GoTo(next);
}

void KeyFocus::GoTo(ControlRef next) {
  if (OpenedBefore()) opened = {};  // from now on, the player continues from the new choice
  Choose(next, /*byPlayer=*/true);
  isScrolling = true;
  scrollEndTime = Clock::realTime + 1;
}

// Scrolls the list until all of the chosen control is visible, with a little of the next one.
void KeyFocus::ScrollIntoView() {
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Scope::Ancestors);
  isScrolling = list && list->Content() && Clock::realTime < scrollEndTime;
  if (!isScrolling) return;
  const RectTransform& viewport = list->Viewport();
  const Box controlBox = ScreenBounds(*chosen), viewBox = viewport.Rect();
  const Vector2 low = viewport.FromScreen(controlBox.min) - peek, high = viewport.FromScreen(controlBox.max) + peek;
  Vector2 offset(0);
  for (int axis = 0; axis < 2; ++axis) {
    const bool scrolls = axis == 0 ? list->IsHorizontal() : list->IsVertical();
    if (!scrolls) continue;
    const float missingAbove = high[axis] - viewBox.max[axis], missingBelow = viewBox.min[axis] - low[axis];
    offset[axis] = missingAbove > 0 ? -missingAbove : std::max(0.f, missingBelow);
  }
  list->StopMovement();
  list->Content()->SetAnchoredPosition(list->Content()->AnchoredPosition() + offset * std::min(1.f, Clock::realDelta * 14));
  isScrolling = glm::length(offset) > .5f;  // once it has arrived, the next key may scroll the list elsewhere
}
