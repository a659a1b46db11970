#include "toolkit/framework/KeyFocus.h"
#include <algorithm>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "toolkit/framework/KeyboardControls.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
using namespace keyboard;
using ReturnKeyUse = KovraButton::ReturnKeyUse;  // Presses: the yellow main buttons. GoesOn: views that can be touched anywhere.

static constexpr int returnTouchId = -2;  // differs from the ids of the mouse and of fingers, which may move meanwhile

REGISTER(KeyFocus);

void KeyFocus::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(frame);
}

// ---- state of the interface

static bool IsBusy() {
  const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault();
  const bool isBetweenScreens = UIScreenManager::Transitioning() && !UIPopupManager::IsAnyPopupOpen();
  return UI::Spinner::IsVisible() || isBetweenScreens || (screens && screens->IsInputLocked());
}

static bool IsCarDrivenByKeys() {
  const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance();
  return screen && screen->TakesKeys();
}

KeyFocus::View KeyFocus::CurrentView() {
  const Ref<UIPopupBase> popup = UIPopupManager::IsAnyPopupOpen() ? UIPopupManager::Instance()->CurrentPopup() : nullptr;
  const Identity noPopup;
  return {popup ? popup->object->Id() : noPopup, UIScreenManager::GetActiveScreen()};
}

bool KeyFocus::IsShown() const { return isLastInputKey && chosen && chosen->IsActive() && !IsBusy(); }

// Returns true if the chosen control can be touched, or its list is scrolling it into view. A control that fades out or is covered
// gets no frame.
bool KeyFocus::IsInSight() const {
  const bool isComing = scrolling.isActive && IsScrolledOut(*chosen, chosen->Get<ScrollView>(Scope::Ancestors));
  return !IsFaded(*chosen) && (isComing || FindTouchPoint(*chosen));
}

// ---- each frame

void KeyFocus::EachFrame() {
  if (!returnPress.isHeld && Input::IsMousePressed()) isLastInputKey = false;
  HandleReturn();  // called during a race too, where the key presses the buttons of popups and hints
  if (IsCarDrivenByKeys()) {
    heldArrow.key = Key::None;  // an arrow key still held at the end of the race isn't meant for the results
    lastDrivingTime = Clock::realTime;
    if (!UIPopupManager::IsAnyPopupOpen()) return Choose(nullptr, ChosenBy::Game);
  }
  if (IsBusy()) return;
  if (isLastInputKey) UpdateChoice();
  FollowList();
  HandleArrows();
}

void KeyFocus::AfterFrame() {
  constexpr float frameMargin = 8, canvasMargin = 2;  // units
  if (IsShown() && scrolling.isActive) ScrollIntoView();
  frame->object->SetActive(IsShown() && IsInSight());
  if (!frame->object->IsActive()) return;

  const Box canvasBox = rect.Rect(), controlBox = ScreenBounds(*chosen);
  const float knobRadius = chosen->Get<Slider>() ? RectOf(*chosen).Height() / 2 : 0;  // the knob sticks out at both ends
  const Vector2 padding(frameMargin + knobRadius, frameMargin);
  const Vector2 low = glm::max(rect.FromScreen(controlBox.min) - padding, canvasBox.min + canvasMargin);
  const Vector2 high = glm::min(rect.FromScreen(controlBox.max) + padding, canvasBox.max - canvasMargin);
  frame->SetAnchoredPosition((low + high) / 2.f - canvasBox.Center());
  frame->SetSize(high - low);
}

// ---- the Return key

void KeyFocus::HandleReturn() {
  if (returnPress.isHeld && !Input::IsHeld(Key::Return)) {
    returnPress.isHeld = false;
    Input::TouchUp(returnTouchId);
  }
  if (Input::IsPressed(Key::Return) && Input::Touches().empty()) PressWithReturn();
}

// Returns the pixel that the Return key touches: on the framed control, else on the only yellow button in reach, else on a control
// that can be touched anywhere, such as a conversation.
std::optional<Vector2> KeyFocus::FindWhatReturnPresses() const {
  const ControlRef framed = IsShown() && !TakesArrowKeys(*chosen) ? chosen : nullptr;
  for (const ControlRef& control : {framed, FindOnlyButton(ReturnKeyUse::Presses), FindOnlyButton(ReturnKeyUse::GoesOn)})
    if (const auto pixel = control ? FindTouchPoint(*control) : std::nullopt) return pixel;
  return std::nullopt;
}

void KeyFocus::PressWithReturn() {
  constexpr double doubleClickTime = .5;  // s
  const std::optional<Vector2> pixel = FindWhatReturnPresses();
  isLastInputKey = true;             // set only now: the search must not use a frame that the player couldn't see
  lastUsableTime = Clock::realTime;  // UpdateChoice waits before it replaces a control that the press disables
  if (!pixel) return;

  // Ignores the second press of a double click if the first press has uncovered or opened another control, which the player didn't
  // mean to press.
  const ControlRef touched = FindControlAt(*pixel), previous = returnPress.control;
  const bool isDoubleClick = Clock::realTime - returnPress.time < doubleClickTime;
  returnPress.time = Clock::realTime;
  const bool isPreviousCovered = !previous || !FindTouchPoint(*previous);
  if (isDoubleClick && touched != previous && isPreviousCovered) return;

  returnPress.control = touched;
  if (const Ref<ScrollView> list = touched ? touched->Get<ScrollView>(Scope::Ancestors) : nullptr) lastOpenedItem = {list, *pixel};
  returnPress.isHeld = true;
  Input::TouchDown(returnTouchId, *pixel);
}

// ---- choosing a control

// Removes the frame when another view opens, and recalls the control that the player chose in that view before.
void KeyFocus::EnterView(const View& newView) {
  Choose(nullptr, ChosenBy::Game);
  view = newView;
  lastUsableTime = Clock::realTime;
  const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance();
  if (screen != lastScreen) {
    lastScreen = screen;
    ForgetPixels();
  }
  const auto previous = std::ranges::find(previousChoices, newView, &PreviousChoice::view);
  lastPixel = previous == previousChoices.end() ? std::nullopt : std::optional(previous->pixel);
}

void KeyFocus::ForgetPixels() {
  previousChoices.clear();
  lastPixel.reset();
  lastOpenedItem = {};
}

// A resized screen has another layout.
void KeyFocus::ForgetPixelsAfterResize() {
  const Vector2 newSize(Screen::Width(), Screen::Height());
  if (newSize == screenSize) return;
  screenSize = newSize;
  ForgetPixels();
}

void KeyFocus::UpdateChoice() {
  constexpr double checkInterval = .1;  // s
  constexpr double disabledTime = .3;   // s; buttons are disabled while they work, so the player's choice stays for this long
  ForgetPixelsAfterResize();
  const View newView = CurrentView();
  if (newView != view) EnterView(newView);
  if (Clock::realTime < nextCheckTime) return;
  nextCheckTime = Clock::realTime + checkInterval;

  const bool isUsable = chosen && CanBeUsed(*chosen) && IsInSight();
  if (isUsable) lastUsableTime = Clock::realTime;
  const double unusableTime = Clock::realTime - lastUsableTime;
  const bool keepsPlayersChoice = chosenBy == ChosenBy::Player && (isUsable || unusableTime < disabledTime);
  if (!keepsPlayersChoice) ChooseForPlayer(isUsable, unusableTime);
}

// Chooses what the player probably wants to use next: an earlier choice, or the only yellow button. Any other control gets the
// frame only after a second without a usable one: players who want to go on press Return before the yellow button appears.
void KeyFocus::ChooseForPlayer(bool isChosenUsable, double unusableTime) {
  constexpr double delayWithoutButton = 1;  // s
  if (const ControlRef earlier = FindEarlierChoice(isChosenUsable)) return Choose(earlier, ChosenBy::Player);
  const ControlRef yellow = FindOnlyButton(ReturnKeyUse::Presses);
  if (yellow && !IsFaded(*yellow)) return Choose(yellow, ChosenBy::Game);
  if (FindOnlyButton(ReturnKeyUse::GoesOn)) return Choose(nullptr, ChosenBy::Game);  // for this button, Return needs no frame
  if (!isChosenUsable && unusableTime > delayWithoutButton) Choose(FindFirstChoice(), ChosenBy::Game);
}

// Returns the control that the player used last in this view, or null if it is gone. The list item that was opened last comes
// first, unless another control is already in use (isChosenUsable).
ControlRef KeyFocus::FindEarlierChoice(bool isChosenUsable) const {
  ControlRef candidate = isChosenUsable ? nullptr : LastOpenedItem();
  if (!candidate && lastPixel) candidate = FindControlAt(*lastPixel);
  return candidate && CanRecall(*candidate) ? candidate : nullptr;
}

// Returns true if a control at the place of an earlier choice may get the frame again. The screen may have changed since.
bool KeyFocus::CanRecall(SceneObject& control) {
  return CanBeUsed(control) && !CoversHalfTheScreen(control) && !NeedsExplicitChoice(control);
}

ControlRef KeyFocus::LastOpenedItem() const {
  const ControlRef control = lastOpenedItem.list ? FindControlAt(lastOpenedItem.pixel) : nullptr;
  return control && control->Get<ScrollView>(Scope::Ancestors) == lastOpenedItem.list ? control : nullptr;
}

void KeyFocus::Choose(ControlRef control, ChosenBy by) {
  chosen = control;
  chosenBy = control ? by : ChosenBy::Game;
  scrolling.isActive = false;
  if (chosenBy == ChosenBy::Game) return;
  lastPixel = ScreenBounds(*control).Center();
  std::erase_if(previousChoices, [this](auto& choice) { return choice.view == view || !choice.view.popup.IsAlive(); });
  previousChoices.push_back({view, *lastPixel});
}

// Removes the frame, so that Return continues the conversation instead of pressing the framed control.
void KeyFocus::ClearChoice() {
  Choose(nullptr, ChosenBy::Game);
  lastPixel.reset();
}

// ---- the arrow keys

void KeyFocus::HandleArrows() {
  constexpr double firstRepeatDelay = .4, repeatInterval = .05;  // s
  constexpr double delayAfterDriving = .6;                       // s; arrow keys pressed sooner are still meant for the car
  static constexpr std::pair<Key, Vector2> arrows[] = {
      {Key::Left, {-1, 0}}, {Key::Right, {1, 0}}, {Key::Up, {0, 1}}, {Key::Down, {0, -1}}};
  for (auto& [key, direction] : arrows) {
    const bool isNew = Input::IsPressed(key);
    const bool isRepeated = heldArrow.key == key && Input::IsHeld(key) && Clock::realTime >= heldArrow.nextRepeatTime;
    if (!isNew && !isRepeated) continue;
    if (Clock::realTime - lastDrivingTime < delayAfterDriving) continue;
    heldArrow = {key, Clock::realTime + (isNew ? firstRepeatDelay : repeatInterval)};
    Move(direction);
  }
}

static bool ScrollsAlong(const ScrollView& list, int axis) { return axis == 0 ? list.IsHorizontal() : list.IsVertical(); }

void KeyFocus::Move(Vector2 direction) {
  if (!isLastInputKey) {
    isLastInputKey = true;
    nextCheckTime = lastUsableTime = 0;  // so that UpdateChoice chooses a control at once
    UpdateChoice();
    if (chosen) return;  // the first key only shows which control is chosen
  }
  if (!chosen) return Choose(FindFirstChoice(), ChosenBy::Player);
  const bool hasChangedValue = StepControl(*chosen, direction);
  if (hasChangedValue) return Choose(chosen, ChosenBy::Player);

  // Arrow keys along a list move the frame to its next control, or scroll the list if no control follows in view. The frame leaves
  // the list only at its end. Arrow keys across the list can leave it from anywhere.
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Scope::Ancestors);
  const bool isAlongList = list && list->Content() && ScrollsAlong(*list, /*axis=*/direction.x != 0 ? 0 : 1);
  ControlRef next = isAlongList ? FindNext(*chosen, direction, SearchScope::SameList) : nullptr;
  if (!next && isAlongList && Scroll(*list, direction)) {
    // A scrollable text has no controls to frame, so the frame surrounds the text.
    if (IsScrollableText(*list->object)) return Choose(list->object, ChosenBy::Player);
    revealDirection = direction;
    return Choose(chosen, ChosenBy::Player);
  }

  if (!next) next = FindNext(*chosen, direction, SearchScope::All);
  if (!next && list && !isAlongList) next = FindNext(*chosen, direction, SearchScope::OutsideList);
  if (next) return GoTo(next);
  if (!FindOnlyButton(ReturnKeyUse::Presses) && FindOnlyButton(ReturnKeyUse::GoesOn)) ClearChoice();
}

void KeyFocus::GoTo(ControlRef next) {
  constexpr double maxScrollTime = 1;  // s
  const bool hasSeenOpenedItem = bool(LastOpenedItem());
  if (hasSeenOpenedItem) lastOpenedItem = {};  // the player moves on, so the frame needn't return to it
  Choose(next, ChosenBy::Player);
  scrolling = {.isActive = true, .endTime = Clock::realTime + maxScrollTime};
}

// ---- lists

// Moves the frame to the row that the last key press has scrolled into view. This is a separate step because some lists create
// their rows only when they come into view. See Move.
void KeyFocus::FollowList() {
  const Vector2 direction = std::exchange(revealDirection, Vector2(0));
  if (!chosen || direction == Vector2(0)) return;
  if (const ControlRef next = FindNext(*chosen, direction, SearchScope::SameList)) GoTo(next);
}

// Scrolls the list until all of the chosen control is visible, with a little of the next one.
void KeyFocus::ScrollIntoView() {
  constexpr float speed = 14;       // part of the remaining way per second
  constexpr float tolerance = .5f;  // units
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Scope::Ancestors);
  scrolling.isActive = list && list->Content() && Clock::realTime < scrolling.endTime;
  if (!scrolling.isActive) return;

  const RectTransform& viewport = list->Viewport();
  const Box controlBox = ScreenBounds(*chosen), viewBox = viewport.Rect();
  const Vector2 low = viewport.FromScreen(controlBox.min) - visibleMargin;
  const Vector2 high = viewport.FromScreen(controlBox.max) + visibleMargin;
  Vector2 offset(0);
  for (int axis = 0; axis < 2; ++axis) {
    if (!ScrollsAlong(*list, axis)) continue;
    const float missingAbove = high[axis] - viewBox.max[axis], missingBelow = viewBox.min[axis] - low[axis];
    offset[axis] = missingAbove > 0 ? -missingAbove : std::max(0.f, missingBelow);
  }

  list->StopMovement();
  list->Content()->SetAnchoredPosition(list->Content()->AnchoredPosition() + offset * std::min(1.f, Clock::realDelta * speed));
  scrolling.isActive = glm::length(offset) > tolerance;  // once it has arrived, the next key may scroll the list elsewhere
}
