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
using Thing = Ref<SceneObject>;

static constexpr float margin = 8, peek = 24;  // units around the chosen control: to its frame, and to keep visible of its list
static constexpr int finger = -2;  // a touch ID of its own: the mouse may move meanwhile, and touch screens use other IDs

REGISTER(KeyFocus);

void KeyFocus::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(frame);
}

// ---- controls that can be chosen

static Box OnScreen(SceneObject& thing) {
  const RectTransform& rect = RectOf(thing);
  const Vector2 a = rect.ToScreen()(rect.Rect().min), b = rect.ToScreen()(rect.Rect().max);
  return {glm::min(a, b), glm::max(a, b)};
}

// True for a list that scrolls and has nothing to press in view, such as a long text.
static bool IsScrollableText(SceneObject& thing) {
  const Ref<ScrollView> list = thing.Get<ScrollView>();
  return list && list->IsVertical() && list->Content() && list->Content()->Height() > list->Viewport().Height() + 1 &&
      std::ranges::none_of(thing.All<Selectable>(Reach::Below),
          [&](auto& control) { return list->Viewport().Covers(OnScreen(*control->object).Center()); });
}
static bool TakesArrowKeys(SceneObject& thing) {
  return thing.Get<Slider>() || thing.Get<BaseSwipeScroller>() || IsScrollableText(thing);
}

// True if it takes touches, even while it is disabled.
static bool TakesTouches(SceneObject& thing) {
  const Ref<Selectable> control = thing.Get<Selectable>();
  return (control && control->IsEnabled()) || TakesArrowKeys(thing);
}
static bool IsFaded(SceneObject& thing) {
  return std::ranges::any_of(
      thing.All<CanvasGroup>(Reach::Above), [](auto& group) { return group->IsEnabled() && group->Alpha() < .05f; });
}
static bool CanBeUsed(SceneObject& thing) {
  const Ref<Selectable> control = thing.Get<Selectable>();
  const Ref<BaseSwipeScroller> pages = thing.Get<BaseSwipeScroller>();
  return thing.IsActive() && !IsFaded(thing) && (!control || control->IsInteractable()) &&
      (!pages || (pages->ScrollHorizontal() && pages->GetData().size() > 1));
}

static bool CoversHalfTheScreen(SceneObject& thing) {
  if (IsScrollableText(thing)) return false;
  const Vector2 size = OnScreen(thing).Size();
  return size.x * size.y > .5f * float(Screen::Width()) * float(Screen::Height());
}

static Thing TouchedThing(Vector2 pixel) {
  Thing touched = PointerDispatcher::Touched(pixel);
  while (touched && !TakesTouches(*touched)) touched = touched->Parent();
  return touched;
}
// Returns a pixel where a touch reaches this object, rather than one over it or in it. Pixels beyond the screen don't count: popups
// cover the screen only, so controls beyond its edge would be pressed behind them.
static std::optional<Vector2> PlaceToTouch(SceneObject& thing) {
  static constexpr Vector2 shares[] = {{.5f, .5f}, {.5f, .2f}, {.5f, .8f}, {.1f, .5f}, {.9f, .5f}, {.1f, .9f}, {.9f, .1f}};
  const Box screen{Vector2(0), Vector2(Screen::Width(), Screen::Height())};
  for (const Vector2& share : shares)
    if (const Vector2 pixel = OnScreen(thing).At(share); screen.Contains(pixel) && TouchedThing(pixel) == &thing) return pixel;
  return std::nullopt;
}
// True if the object belongs to that list, but is scrolled out of view.
static bool IsScrolledOut(SceneObject& thing, Ref<ScrollView> list) {
  return list && thing.Get<ScrollView>(Reach::Above) == list && !list->Viewport().Covers(OnScreen(thing).Center());
}

static std::vector<Thing> FindControls() {
  std::vector<Thing> things;
  for (const Ref<RectPart>& part : SceneObject::AllInScenes<RectPart>())
    if (part->IsEnabled() && TakesTouches(*part->object) && (things.empty() || things.back() != part->object) &&
        CanBeUsed(*part->object) && !CoversHalfTheScreen(*part->object))
      things.push_back(part->object);
  return things;
}

static bool IsOnlyChosen(SceneObject& thing) {
  const Ref<KovraButton> button = thing.Get<KovraButton>();
  return button && button->AtReturnKey() == KovraButton::ReturnKeyUse::OnlyChosen;
}
static Thing FindNearest(Vector2 pixel) {
  Thing nearest;
  for (const Thing& thing : FindControls()) {
    if (IsOnlyChosen(*thing)) continue;
    const auto distance = [&](SceneObject& it) { return Distance(OnScreen(it).Center(), pixel); };
    if ((!nearest || distance(*thing) < distance(*nearest)) && PlaceToTouch(*thing)) nearest = thing;
  }
  return nearest;
}

// Returns the control that gets the frame first: the one in the middle of the screen; if that is in a list, the list's first.
static Thing FindFirstChoice() {
  const Thing middle = FindNearest(Vector2(Screen::Width(), Screen::Height()) / 2.f);
  const Ref<ScrollView> list = middle ? middle->Get<ScrollView>(Reach::Above) : nullptr;
  if (!list) return middle;
  const std::vector<Thing> all = FindControls();
  const auto first = std::ranges::find_if(
      all, [&](const Thing& thing) { return thing->Get<ScrollView>(Reach::Above) == list && PlaceToTouch(*thing); });
  return first == all.end() ? middle : *first;
}

// Scrolls by a notch of the mouse wheel. False if the list was so close to its end that it hardly moved.
static bool Scroll(ScrollView& list, Vector2 way) {
  const Vector2 before = list.Content()->AnchoredPosition();
  PointerEvent wheel;
  wheel.scroll = way;
  list.AtPointerScroll(wheel);
  return Distance(list.Content()->AnchoredPosition(), before) > 2 * peek;
}

// Changes a slider, turns pages or scrolls a text by one step. False if it goes no further in that direction.
static bool StepControl(SceneObject& thing, Vector2 way) {
  if (way.y != 0) return IsScrollableText(thing) && Scroll(*thing.Get<ScrollView>(), way);
  const int by = int(way.x);
  if (const Ref<Slider> slider = thing.Get<Slider>()) {
    slider->Step(by);
    return true;
  }
  const Ref<BaseSwipeScroller> pages = thing.Get<BaseSwipeScroller>();
  const int page = pages ? pages->CurrentIndex() + by : -1;
  if (page < 0 || page >= int(pages->GetData().size())) return false;
  pages->SetScrollTarget(page);
  return true;
}

// Returns the only button with this use; null if none is in reach, or several, so that the player has to choose.
static Thing FindOnlyButton(KovraButton::ReturnKeyUse use) {
  Thing only;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    if (button->AtReturnKey() != use || !button->IsInteractable() || !PlaceToTouch(*button->object)) continue;
    if (only) return nullptr;
    only = button->object;
  }
  return only;
}

// ---- state of the interface

static bool IsWaiting() {
  const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault();
  const bool isBetweenScreens = UIScreenManager::Transitioning() && !UIPopupManager::IsAnyPopupOpen();
  return UI::Spinner::IsVisible() || isBetweenScreens || (screens && screens->IsInputLocked());
}

KeyFocus::Place KeyFocus::CurrentPlace() {
  const Ref<UIPopupBase> popup = UIPopupManager::IsAnyPopupOpen() ? UIPopupManager::Instance()->CurrentPopup() : nullptr;
  return {popup ? popup->object->Id() : Identity(), UIScreenManager::GetActiveScreen()};
}

// ---- each frame

void KeyFocus::EachFrame() {
  if (!isFingerDown && Input::IsMousePressed()) isUsed = false;
  if (isFingerDown && !Input::IsHeld(Key::Return)) {
    isFingerDown = false;
    Input::TouchUp(finger);
  }
  PressWithReturn();
  if (const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance(); screen && screen->TakesKeys()) {
    arrow = Key::None;  // an arrow key still held at the end of the race isn't meant for the results
    drivenUntil = Clock::realTime;
    if (!UIPopupManager::IsAnyPopupOpen()) {
      chosen = nullptr;
      return;
    }
  }
  if (IsWaiting()) return;
  if (isUsed) KeepChosen();
  FollowList();
  static constexpr std::pair<Key, Vector2> arrows[] = {
      {Key::Left, {-1, 0}}, {Key::Right, {1, 0}}, {Key::Up, {0, 1}}, {Key::Down, {0, -1}}};
  for (auto& [key, way] : arrows) {
    const bool isNew = Input::IsPressed(key);
    if (!isNew && !(arrow == key && Input::IsHeld(key) && Clock::realTime >= repeatsAt)) continue;
    if (Clock::realTime - drivenUntil < .6) continue;
    arrow = key;
    repeatsAt = Clock::realTime + (isNew ? .4 : .05);
    Move(way);
  }
}

void KeyFocus::PressWithReturn() {
  if (!Input::IsPressed(Key::Return) || !Input::Touches().empty()) return;
  std::optional<Vector2> pixel;
  if (IsShown() && !TakesArrowKeys(*chosen)) pixel = PlaceToTouch(*chosen);
  for (auto use : {KovraButton::ReturnKeyUse::Presses, KovraButton::ReturnKeyUse::GoesOn})
    if (const Thing only = pixel ? nullptr : FindOnlyButton(use)) pixel = PlaceToTouch(*only);
  isUsed = true;
  lostAt = Clock::realTime;
  if (!pixel) return;
  const Thing now = TouchedThing(*pixel), before = std::exchange(pressed, now);
  // Like a double click: a second press isn't meant for what the first one has uncovered or opened.
  const bool isAgain = Clock::realTime - std::exchange(pressedAt, Clock::realTime) < .5;
  if (isAgain && now != before && !(before && PlaceToTouch(*before))) return;
  if (now && now->Get<ScrollView>(Reach::Above)) opened = {now->Get<ScrollView>(Reach::Above), *pixel};
  isFingerDown = true;
  Input::TouchDown(finger, *pixel);
}

bool KeyFocus::IsShown() const { return isUsed && chosen && chosen->IsActive() && !IsWaiting(); }

// True if the control can be touched, or its list is scrolling it into view. One that fades out or is covered gets no frame.
bool KeyFocus::IsInSight() const {
  const bool isComing = isScrolling && IsScrolledOut(*chosen, chosen->Get<ScrollView>(Reach::Above));
  return !IsFaded(*chosen) && (isComing || PlaceToTouch(*chosen));
}

void KeyFocus::AfterFrame() {
  if (IsShown() && isScrolling) ScrollAlong();
  frame->object->SetActive(IsShown() && IsInSight());
  if (!frame->object->IsActive()) return;
  const Box room = rect.Rect(), box = OnScreen(*chosen);
  const float knob = chosen->Get<Slider>() ? RectOf(*chosen).Height() / 2 : 0;  // the knob sticks out at both ends
  const Vector2 rim(margin + knob, margin);
  const Vector2 low = glm::max(rect.FromScreen(box.min) - rim, room.min + 2.f);
  const Vector2 high = glm::min(rect.FromScreen(box.max) + rim, room.max - 2.f);
  frame->SetAnchoredPosition((low + high) / 2.f - room.Center());
  frame->SetSize(high - low);
}

// ---- choosing a control

// Replaces the chosen control once it has gone; after a short delay, since buttons are disabled while they work. A quiet button
// gets the frame only if no yellow one appears: players who want to go on press Return before the results are counted.
void KeyFocus::KeepChosen() {
  if (const Vector2 now(Screen::Width(), Screen::Height()); std::exchange(screenSize, now) != now) {  // the layout has changed
    lastPixels.clear();
    last.reset();
    opened = {};
  }
  if (const Place now = CurrentPlace(); now != place) {
    place = now;
    chosen = nullptr;
    isPlayersChoice = false;
    lostAt = Clock::realTime;
    const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance();
    if (std::exchange(lastScreen, screen) != screen) {
      lastPixels.clear();
      opened = {};
    }
    const auto before = std::ranges::find(lastPixels, now, &std::pair<Place, Vector2>::first);
    last = before == lastPixels.end() ? std::nullopt : std::optional(before->second);
  }
  if (Clock::realTime < looksAt) return;
  looksAt = Clock::realTime + .1;
  const bool isThere = chosen && CanBeUsed(*chosen) && IsInSight();
  if (isThere) lostAt = Clock::realTime;
  if (isPlayersChoice && (isThere || Clock::realTime - lostAt < .3)) return;
  const Thing again = isThere ? nullptr : OpenedBefore();
  const Thing there = again ? again : last ? TouchedThing(*last) : nullptr;
  if (there && CanBeUsed(*there) && !CoversHalfTheScreen(*there) && !IsOnlyChosen(*there)) Choose(there, true);
  else if (const Thing yellow = FindOnlyButton(KovraButton::ReturnKeyUse::Presses); yellow && !IsFaded(*yellow))
    Choose(yellow, false);
  else if (FindOnlyButton(KovraButton::ReturnKeyUse::GoesOn)) chosen = nullptr;
  else if (!isThere && Clock::realTime - lostAt > 1) Choose(FindFirstChoice(), false);
}

// Returns the list item that Return pressed last; null if its list isn't visible.
Thing KeyFocus::OpenedBefore() const {
  const Thing thing = opened.list ? TouchedThing(opened.pixel) : nullptr;
  return thing && thing->Get<ScrollView>(Reach::Above) == opened.list ? thing : nullptr;
}

void KeyFocus::Choose(Thing thing, bool byPlayer) {
  chosen = thing;
  isPlayersChoice = byPlayer && thing;
  isScrolling = false;
  if (!isPlayersChoice) return;
  last = OnScreen(*thing).Center();
  std::erase_if(lastPixels, [this](auto& choice) { return choice.first == place || !choice.first.popup.IsAlive(); });
  lastPixels.emplace_back(place, *last);
}

// Removes the frame, so that Return goes on again.
void KeyFocus::ClearChoice() {
  Choose(nullptr, false);
  last.reset();
}

// Returns how far a control lies in that direction; a sideways offset counts as additional distance. None if it lies in another
// direction, or too far aside.
static std::optional<float> WeightedDistance(const Box& from, const Box& to, Vector2 way, bool howeverFarAside) {
  const int along = way.x != 0 ? 0 : 1, across = 1 - along;
  const float ahead = (to.Center() - from.Center())[along] * way[along];
  const float gap = way[along] > 0 ? to.min[along] - from.max[along] : from.min[along] - to.max[along];
  const float aside = std::max({0.f, to.min[across] - from.max[across], from.min[across] - to.max[across]});
  if (ahead < 4 || (!howeverFarAside && (aside > 1.5f * ahead || (aside > 0 && gap < -4)))) return std::nullopt;
  // Prefers a distant control straight ahead to a close one off to the side.
  const float sidewaysPenalty = aside > 0 ? float(Screen::Height()) * .2f + 3 * aside : 0;
  return std::max(0.f, gap) + sidewaysPenalty + .1f * ahead + .1f * std::abs((to.Center() - from.Center())[across]);
}

enum class Among { All, ItsList, AllBesideItsList };
// Returns the closest control in that direction, or null.
static Thing FindNext(SceneObject& from, Vector2 way, Among among) {
  const Ref<ScrollView> list = from.Get<ScrollView>(Reach::Above);
  Thing next;
  float minDistance = INFINITY;
  for (const Thing& thing : FindControls()) {
    const bool isInList = thing->Get<ScrollView>(Reach::Above) == list;
    if (thing == &from || (among != Among::All && isInList != (among == Among::ItsList))) continue;
    const std::optional<float> distance = WeightedDistance(OnScreen(from), OnScreen(*thing), way, among == Among::AllBesideItsList);
    if (!distance || *distance >= minDistance || !(IsScrolledOut(*thing, list) || PlaceToTouch(*thing))) continue;
    next = thing;
    minDistance = *distance;
  }
  return next;
}

void KeyFocus::Move(Vector2 way) {
  if (!std::exchange(isUsed, true)) {
    looksAt = lostAt = 0;
    KeepChosen();
    if (chosen) return;  // the first key only shows which control is chosen
  }
  if (!chosen) return Choose(FindFirstChoice(), true);
  if (StepControl(*chosen, way)) return Choose(chosen, true);
  // Along its direction, the frame leaves a list only at its end, even across stretches without controls; in the other direction,
  // from anywhere.
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Reach::Above);
  const bool isAlong = list && list->Content() && (way.x != 0 ? list->IsHorizontal() : list->IsVertical());
  Thing next = isAlong ? FindNext(*chosen, way, Among::ItsList) : nullptr;
  if (!next && isAlong && Scroll(*list, way)) {
    const bool isText = IsScrollableText(*list->object);
    if (!isText) scrolledDirection = way;
    return Choose(isText ? Thing(list->object) : chosen, true);
  }
  if (!next) next = FindNext(*chosen, way, Among::All);
  if (!next && list && !isAlong) next = FindNext(*chosen, way, Among::AllBesideItsList);
  if (!next) {
    if (!FindOnlyButton(KovraButton::ReturnKeyUse::Presses) && FindOnlyButton(KovraButton::ReturnKeyUse::GoesOn)) ClearChoice();
    return;
  }
  GoTo(next);
}

// Some lists create their rows only when they come into view. Moves the frame to the row that the last key has revealed.
void KeyFocus::FollowList() {
  const Vector2 way = std::exchange(scrolledDirection, Vector2(0));
  if (const Thing next = chosen && way != Vector2(0) ? FindNext(*chosen, way, Among::ItsList) : nullptr) GoTo(next);
}

void KeyFocus::GoTo(Thing next) {
  if (OpenedBefore()) opened = {};  // from now on, the player continues from the new choice
  Choose(next, true);
  isScrolling = true;
  scrollsUntil = Clock::realTime + 1;
}

// Scrolls the list until all of the chosen control is visible, with a little of the next one.
void KeyFocus::ScrollAlong() {
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Reach::Above);
  isScrolling = list && list->Content() && Clock::realTime < scrollsUntil;
  if (!isScrolling) return;
  const RectTransform& view = list->Viewport();
  const Box box = OnScreen(*chosen), room = view.Rect();
  const Vector2 low = view.FromScreen(box.min) - peek, high = view.FromScreen(box.max) + peek;
  Vector2 by(0);
  for (int axis = 0; axis < 2; ++axis)
    if (axis ? list->IsVertical() : list->IsHorizontal())
      by[axis] = high[axis] > room.max[axis] ? room.max[axis] - high[axis] : std::max(0.f, room.min[axis] - low[axis]);
  list->StopMovement();
  list->Content()->SetAnchoredPosition(list->Content()->AnchoredPosition() + by * std::min(1.f, Clock::realDelta * 14));
  isScrolling = glm::length(by) > .5f;  // once it has arrived, the next key may scroll the list elsewhere
}
