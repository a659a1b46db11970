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

static constexpr float margin = 8, peek = 24;  // units round the chosen one: of the frame, and seen of its list
static constexpr int finger = -2;              // its own: the mouse may move meanwhile, and is no touch screen's

REGISTER(KeyFocus);

void KeyFocus::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(frame);
}

// ---- what can be chosen

static Box OnScreen(SceneObject& thing) {
  const RectTransform& rect = RectOf(thing);
  const Vector2 a = rect.ToScreen()(rect.Rect().min), b = rect.ToScreen()(rect.Rect().max);
  return {glm::min(a, b), glm::max(a, b)};
}

// A list of which more is to be seen, with nothing to press in sight.
static bool IsReading(SceneObject& thing) {
  const Ref<ScrollView> list = thing.Get<ScrollView>();
  return list && list->IsVertical() && list->Content() && list->Content()->Height() > list->Viewport().Height() + 1 &&
      std::ranges::none_of(thing.All<Selectable>(Reach::Below),
          [&](auto& control) { return list->Viewport().Covers(OnScreen(*control->object).Center()); });
}
static bool Turns(SceneObject& thing) { return thing.Get<Slider>() || thing.Get<BaseSwipeScroller>() || IsReading(thing); }

// It takes touches, whether it can be used or not.
static bool TakesTouches(SceneObject& thing) {
  const Ref<Selectable> control = thing.Get<Selectable>();
  return (control && control->IsEnabled()) || Turns(thing);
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

static bool IsLikeAScreen(SceneObject& thing) {
  if (IsReading(thing)) return false;
  const Vector2 size = OnScreen(thing).Size();
  return size.x * size.y > .5f * float(Screen::Width()) * float(Screen::Height());
}

static Thing TouchedThing(Vector2 pixel) {
  Thing touched = PointerDispatcher::Touched(pixel);
  while (touched && !TakesTouches(*touched)) touched = touched->Parent();
  return touched;
}
// Where a finger touches it and nothing that lies over it or in it. Popups cover the screen only: what waits beyond its edge would
// be pressed behind them.
static std::optional<Vector2> PlaceToTouch(SceneObject& thing) {
  static constexpr Vector2 shares[] = {{.5f, .5f}, {.5f, .2f}, {.5f, .8f}, {.1f, .5f}, {.9f, .5f}, {.1f, .9f}, {.9f, .1f}};
  const Box screen{Vector2(0), Vector2(Screen::Width(), Screen::Height())};
  for (const Vector2& share : shares)
    if (const Vector2 pixel = OnScreen(thing).At(share); screen.Contains(pixel) && TouchedThing(pixel) == &thing) return pixel;
  return std::nullopt;
}
// It waits beyond the edge of that list.
static bool IsScrolledOut(SceneObject& thing, Ref<ScrollView> list) {
  return list && thing.Get<ScrollView>(Reach::Above) == list && !list->Viewport().Covers(OnScreen(thing).Center());
}

static std::vector<Thing> AllThings() {
  std::vector<Thing> things;
  for (const Ref<RectPart>& part : SceneObject::AllInScenes<RectPart>())
    if (part->IsEnabled() && TakesTouches(*part->object) && (things.empty() || things.back() != part->object) &&
        CanBeUsed(*part->object) && !IsLikeAScreen(*part->object))
      things.push_back(part->object);
  return things;
}

static bool IsOnlyChosen(SceneObject& thing) {
  const Ref<KovraButton> button = thing.Get<KovraButton>();
  return button && button->AtReturnKey() == KovraButton::ReturnKeyUse::OnlyChosen;
}
static Thing Nearest(Vector2 pixel) {
  Thing nearest;
  for (const Thing& thing : AllThings()) {
    if (IsOnlyChosen(*thing)) continue;
    const auto far = [&](SceneObject& it) { return Distance(OnScreen(it).Center(), pixel); };
    if ((!nearest || far(*thing) < far(*nearest)) && PlaceToTouch(*thing)) nearest = thing;
  }
  return nearest;
}

// Where to begin: in the middle; of a list, with the first one.
static Thing Beginning() {
  const Thing middle = Nearest(Vector2(Screen::Width(), Screen::Height()) / 2.f);
  const Ref<ScrollView> list = middle ? middle->Get<ScrollView>(Reach::Above) : nullptr;
  if (!list) return middle;
  const std::vector<Thing> all = AllThings();
  const auto first = std::ranges::find_if(
      all, [&](const Thing& thing) { return thing->Get<ScrollView>(Reach::Above) == list && PlaceToTouch(*thing); });
  return first == all.end() ? middle : *first;
}

// By a notch of the wheel. False: it was at its end, or so near that it didn't take a press.
static bool Scroll(ScrollView& list, Vector2 way) {
  const Vector2 before = list.Content()->AnchoredPosition();
  PointerEvent wheel;
  wheel.scroll = way;
  list.AtPointerScroll(wheel);
  return Distance(list.Content()->AnchoredPosition(), before) > 2 * peek;
}

// A slider, pages that follow the finger, or a list to read. False: it goes no further that way.
static bool Turn(SceneObject& thing, Vector2 way) {
  if (way.y != 0) return IsReading(thing) && Scroll(*thing.Get<ScrollView>(), way);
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

// None: there is none in reach, or the player has to choose.
static Thing Only(KovraButton::ReturnKeyUse use) {
  Thing only;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    if (button->AtReturnKey() != use || !button->IsInteractable() || !PlaceToTouch(*button->object)) continue;
    if (only) return nullptr;
    only = button->object;
  }
  return only;
}

// ---- where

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
    arrow = Key::None;  // who still holds one at the race's end doesn't mean the results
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
  if (IsShown() && !Turns(*chosen)) pixel = PlaceToTouch(*chosen);
  for (auto use : {KovraButton::ReturnKeyUse::Presses, KovraButton::ReturnKeyUse::GoesOn})
    if (const Thing only = pixel ? nullptr : Only(use)) pixel = PlaceToTouch(*only);
  isUsed = true;
  lostAt = Clock::realTime;
  if (!pixel) return;
  const Thing now = TouchedThing(*pixel), before = std::exchange(pressed, now);
  // As with a second click, what the first one has uncovered or brought up isn't meant.
  const bool isAgain = Clock::realTime - std::exchange(pressedAt, Clock::realTime) < .5;
  if (isAgain && now != before && !(before && PlaceToTouch(*before))) return;
  if (now && now->Get<ScrollView>(Reach::Above)) opened = {now->Get<ScrollView>(Reach::Above), *pixel};
  isFingerDown = true;
  Input::TouchDown(finger, *pixel);
}

bool KeyFocus::IsShown() const { return isUsed && chosen && chosen->IsActive() && !IsWaiting(); }

// A list brings it into sight, or it can be touched: what fades away or comes over it leaves nothing to be framed.
bool KeyFocus::IsInSight() const {
  const bool isComing = scrolls && IsScrolledOut(*chosen, chosen->Get<ScrollView>(Reach::Above));
  return !IsFaded(*chosen) && (isComing || PlaceToTouch(*chosen));
}

void KeyFocus::AfterFrame() {
  if (IsShown() && scrolls) ScrollAlong();
  frame->object->SetActive(IsShown() && IsInSight());
  if (!frame->object->IsActive()) return;
  const Box room = rect.Rect(), box = OnScreen(*chosen);
  const float knob = chosen->Get<Slider>() ? RectOf(*chosen).Height() / 2 : 0;  // it stands out at both ends
  const Vector2 rim(margin + knob, margin);
  const Vector2 low = glm::max(rect.FromScreen(box.min) - rim, room.min + 2.f);
  const Vector2 high = glm::min(rect.FromScreen(box.max) + rim, room.max - 2.f);
  frame->SetAnchoredPosition((low + high) / 2.f - room.Center());
  frame->SetSize(high - low);
}

// ---- which

// Where the chosen one has gone, another one takes its place; a little later, since buttons rest while they are at work. A quiet
// one gets the frame only when no yellow one comes: whoever wants to go on presses Return before results are counted.
void KeyFocus::KeepChosen() {
  if (const Vector2 now(Screen::Width(), Screen::Height()); std::exchange(screenSize, now) != now) {  // all lies elsewhere
    lastIn.clear();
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
      lastIn.clear();
      opened = {};
    }
    const auto before = std::ranges::find(lastIn, now, &std::pair<Place, Vector2>::first);
    last = before == lastIn.end() ? std::nullopt : std::optional(before->second);
  }
  if (Clock::realTime < looksAt) return;
  looksAt = Clock::realTime + .1;
  const bool isThere = chosen && CanBeUsed(*chosen) && IsInSight();
  if (isThere) lostAt = Clock::realTime;
  if (isPlayersChoice && (isThere || Clock::realTime - lostAt < .3)) return;
  const Thing again = isThere ? nullptr : OpenedBefore();
  const Thing there = again ? again : last ? TouchedThing(*last) : nullptr;
  if (there && CanBeUsed(*there) && !IsLikeAScreen(*there) && !IsOnlyChosen(*there)) Choose(there, true);
  else if (const Thing yellow = Only(KovraButton::ReturnKeyUse::Presses); yellow && !IsFaded(*yellow)) Choose(yellow, false);
  else if (Only(KovraButton::ReturnKeyUse::GoesOn)) chosen = nullptr;
  else if (!isThere && Clock::realTime - lostAt > 1) Choose(Beginning(), false);
}

// None: its list isn't in sight.
Thing KeyFocus::OpenedBefore() const {
  const Thing thing = opened.list ? TouchedThing(opened.pixel) : nullptr;
  return thing && thing->Get<ScrollView>(Reach::Above) == opened.list ? thing : nullptr;
}

void KeyFocus::Choose(Thing thing, bool byPlayer) {
  chosen = thing;
  isPlayersChoice = byPlayer && thing;
  scrolls = false;
  if (!isPlayersChoice) return;
  last = OnScreen(*thing).Center();
  std::erase_if(lastIn, [this](auto& choice) { return choice.first == place || !choice.first.popup.IsAlive(); });
  lastIn.emplace_back(place, *last);
}

// Return goes on again.
void KeyFocus::LetGo() {
  Choose(nullptr, false);
  last.reset();
}

// How far it lies in that direction; what lies aside counts as farther. None: it lies elsewhere, or too far aside.
static std::optional<float> Way(const Box& from, const Box& to, Vector2 way, bool howeverFarAside) {
  const int along = way.x != 0 ? 0 : 1, across = 1 - along;
  const float ahead = (to.Center() - from.Center())[along] * way[along];
  const float gap = way[along] > 0 ? to.min[along] - from.max[along] : from.min[along] - to.max[along];
  const float aside = std::max({0.f, to.min[across] - from.max[across], from.min[across] - to.max[across]});
  if (ahead < 4 || (!howeverFarAside && (aside > 1.5f * ahead || (aside > 0 && gap < -4)))) return std::nullopt;
  const float besides = aside > 0 ? float(Screen::Height()) * .2f + 3 * aside : 0;  // rather far away than round the corner
  return std::max(0.f, gap) + besides + .1f * ahead + .1f * std::abs((to.Center() - from.Center())[across]);
}

enum class Among { All, ItsList, AllBesideItsList };
// None: there is nothing that way.
static Thing Next(SceneObject& from, Vector2 way, Among among) {
  const Ref<ScrollView> list = from.Get<ScrollView>(Reach::Above);
  Thing next;
  float least = INFINITY;
  for (const Thing& thing : AllThings()) {
    const bool isInList = thing->Get<ScrollView>(Reach::Above) == list;
    if (thing == &from || (among != Among::All && isInList != (among == Among::ItsList))) continue;
    const std::optional<float> far = Way(OnScreen(from), OnScreen(*thing), way, among == Among::AllBesideItsList);
    if (!far || *far >= least || !(IsScrolledOut(*thing, list) || PlaceToTouch(*thing))) continue;
    next = thing;
    least = *far;
  }
  return next;
}

void KeyFocus::Move(Vector2 way) {
  if (!std::exchange(isUsed, true)) {
    looksAt = lostAt = 0;
    KeepChosen();
    if (chosen) return;  // the first one only shows where the player is
  }
  if (!chosen) return Choose(Beginning(), true);
  if (Turn(*chosen, way)) return Choose(chosen, true);
  // Along a list the frame leaves it only at its end, also where nothing is to be pressed for a while; across it, from anywhere.
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Reach::Above);
  const bool isAlong = list && list->Content() && (way.x != 0 ? list->IsHorizontal() : list->IsVertical());
  Thing next = isAlong ? Next(*chosen, way, Among::ItsList) : nullptr;
  if (!next && isAlong && Scroll(*list, way)) {
    const bool isReading = IsReading(*list->object);
    if (!isReading) onward = way;
    return Choose(isReading ? Thing(list->object) : chosen, true);
  }
  if (!next) next = Next(*chosen, way, Among::All);
  if (!next && list && !isAlong) next = Next(*chosen, way, Among::AllBesideItsList);
  if (!next) {
    if (!Only(KovraButton::ReturnKeyUse::Presses) && Only(KovraButton::ReturnKeyUse::GoesOn)) LetGo();
    return;
  }
  GoTo(next);
}

// Some lists make their rows as they come into sight: what the last press has brought up is the next one.
void KeyFocus::FollowList() {
  const Vector2 way = std::exchange(onward, Vector2(0));
  if (const Thing next = chosen && way != Vector2(0) ? Next(*chosen, way, Among::ItsList) : nullptr) GoTo(next);
}

void KeyFocus::GoTo(Thing next) {
  if (OpenedBefore()) opened = {};  // the player goes on from there
  Choose(next, true);
  scrolls = true;
  scrollsUntil = Clock::realTime + 1;
}

// The list glides until the chosen one is seen whole, with a little of the next one.
void KeyFocus::ScrollAlong() {
  const Ref<ScrollView> list = chosen->Get<ScrollView>(Reach::Above);
  scrolls = list && list->Content() && Clock::realTime < scrollsUntil;
  if (!scrolls) return;
  const RectTransform& view = list->Viewport();
  const Box box = OnScreen(*chosen), room = view.Rect();
  const Vector2 low = view.FromScreen(box.min) - peek, high = view.FromScreen(box.max) + peek;
  Vector2 by(0);
  for (int axis = 0; axis < 2; ++axis)
    if (axis ? list->IsVertical() : list->IsHorizontal())
      by[axis] = high[axis] > room.max[axis] ? room.max[axis] - high[axis] : std::max(0.f, room.min[axis] - low[axis]);
  list->StopMovement();
  list->Content()->SetAnchoredPosition(list->Content()->AnchoredPosition() + by * std::min(1.f, Clock::realDelta * 14));
  scrolls = glm::length(by) > .5f;  // then the list is free: a press may send it elsewhere
}
