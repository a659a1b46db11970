/*
 * Finds what a player could press, drag or swipe on the current screen, and collects the texts
 * visible there. FindPressables gives up if touch is locked. Otherwise controls, lists on request,
 * and the gestures of a race are appended to one vector in this order. Controls and lists are kept
 * only if a hit test at their touch point leads back to them, which drops covered ones. Nothing is
 * pressed and no state is kept between calls, so the points hold only for the screen as it was
 * during the call.
 */
#include "tests/player/ScreenContents.h"
#include <algorithm>
#include <optional>
#include "engine/interface/Colors.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/ScrollView.h"
#include "engine/window/Screen.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

static Vector2 ScreenSize() { return {Screen::Width(), Screen::Height()}; }

// The lower bounds belong to the screen and the upper ones don't: with a width of 1920, x = 0 is
// inside and x = 1920 is outside.
static bool IsOnScreen(Vector2 point) {
  return point.x >= 0 && point.y >= 0 && point.x < ScreenSize().x && point.y < ScreenSize().y;
}

// How attractive an element is before its first press. Buttons get up to 1 more for their size.
namespace appeals {
// The steps are wider than the 1 that size can add: a plain button reaches 2 at most and stays
// below a highlighted one, which reaches 5 and stays far below this.
constexpr float pointedAt = 100;
constexpr float highlighted = 4;
constexpr float plain = 1;
constexpr float list = .5f;
}  // namespace appeals

// ---- buttons and other controls

// Returns the middle of the element, or another point that isn't covered; nullopt if all are covered or outside of the screen.
static std::optional<Vector2> FindTouchPoint(Selectable& element) {
  // {0, 0} is the element's lower left corner, {1, 1} the upper right one.
  const Vector2 relativePoints[] = {{.5f, .5f}, {.5f, .1f}, {.5f, .9f}, {.1f, .5f}, {.9f, .5f}, {.1f, .1f}, {.9f, .9f}};
  // The middle is tried first. The points near the edges help if something lies over only a part
  // of the element.
  for (const Vector2& relativePoint : relativePoints) {
    const Vector2 point = element.rect.ToScreen()(element.rect.Rect().At(relativePoint));
    if (!IsOnScreen(point)) continue;
    // The hit is often a label or picture inside a button, so this climbs to the nearest object
    // that handles presses. If that is another object than the element, or none, the point is
    // covered.
    Ref<SceneObject> touched = PointerDispatcher::ObjectAt(point);
    while (touched && !touched->Get<PointerDown>() && !touched->Get<PointerClick>()) touched = touched->Parent();
    if (touched == element.object) return point;
  }
  return std::nullopt;
}

static float AppealOf(Selectable& element) {
  const Ref<SceneObject> pointingHand = SceneObject::Find("Hand");
  // The size is left out here, since the hand outweighs everything else.
  if (pointingHand && element.rect.Covers(Vector2(pointingHand->Transform()->Position()))) return appeals::pointedAt;
  const bool isHighlighted = std::ranges::any_of(
      element.object->All<Graphic>(Scope::Descendants), [](auto& part) { return part->GetColor() == colors::Accent; });
  // One factor serves both directions, which assumes that the element isn't rotated and is scaled
  // evenly.
  const float pixelsPerUnit = element.rect.ToScreen().x.x;
  // An element of 480 by 270 pixels on a screen of 1920 by 1080 has shares of .25 and .25, which
  // adds .0625 to its appeal.
  const Vector2 shareOfScreen = element.rect.Size() * pixelsPerUnit / ScreenSize();
  return (isHighlighted ? appeals::highlighted : appeals::plain) + shareOfScreen.x * shareOfScreen.y;
}

static std::string NameOf(SceneObject& control) {
  const Ref<TextLabel> label = control.Get<TextLabel>(Scope::Descendants);
  return label ? control.Path() + " \"" + label->Text() + "\"" : control.Path();
}

// A name without a text has no such quote. The search then returns npos, and substr keeps the
// whole name.
std::string NameWithoutText(const std::string& name) { return name.substr(0, name.find(" \"")); }

static void AddControls(std::vector<Pressable>& elements) {
  const Vector2 sliderDrag{-100, 0};
  for (auto& control : SceneObject::AllInScenes<Selectable>()) {
    if (!control->IsEnabled() || !control->IsInteractable()) continue;
    if (control->object->Get<VersusLoadingModule>(Scope::Ancestors)) continue;  // the player waits while opponents are found
    const std::optional<Vector2> point = FindTouchPoint(*control);
    if (!point) continue;
    // A slider is dragged to the left by 100 pixels, while other controls get a plain press.
    const Vector2 drag = control.As<Slider>() ? sliderDrag : Vector2(0);
    elements.push_back({.name = NameOf(*control->object), .point = *point, .appeal = AppealOf(*control), .drag = drag});
  }
}

// ---- lists

static bool IsCovered(ScrollView& list, Vector2 point) {
  const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(point);
  // A point where nothing is hit counts as covered too, and so does one that belongs to another
  // list.
  return !touched || touched->Get<ScrollView>(Scope::Ancestors).Get() != &list;
}

static bool HasHiddenRows(const ScrollView& list) {
  constexpr float minOverflow = 10;  // units
  // Content of 810 units in a view of 800 overflows by exactly 10 and doesn't count as hidden rows
  // yet.
  const Vector2 overflow = list.Content()->Size() - list.Viewport().Size();
  return (list.IsVertical() ? overflow.y : overflow.x) > minOverflow;
}

// Returns a drag that scrolls a little further, or far back from the end.
static Vector2 DragToScroll(const ScrollView& list) {
  constexpr float further = .3f, back = .9f;           // distances to scroll, as shares of the screen
  const Vector2 position = list.NormalizedPosition();  // a vertical list begins at y = 1, a horizontal one at x = 0
  // The content follows the finger, so dragging up shows the rows below. On a screen 1000 pixels
  // high, this gives 300 up at y = .5, but 900 down at y = .02, where the list is at its end.
  if (list.IsVertical()) return ScreenSize() * Vector2(0, position.y > .05f ? further : -back);
  return ScreenSize() * Vector2(position.x < .95f ? -further : back, 0);
}

static void AddLists(std::vector<Pressable>& elements) {
  for (auto& list : SceneObject::AllInScenes<ScrollView>()) {
    const Vector2 point = PointerDispatcher::CenterOf(*list->object);
    // The check of the content must precede HasHiddenRows, which uses it without asking.
    if (!list->IsEnabled() || !list->Content() || !IsOnScreen(point)) continue;
    if (IsCovered(*list, point) || !HasHiddenRows(*list)) continue;
    elements.push_back({
        .name = list->object->Path() + " (further)",
        .point = point,
        .appeal = appeals::list,
        .drag = DragToScroll(*list),
    });
  }
}

// ---- races

static void AddRaceGestures(std::vector<Pressable>& elements) {
  constexpr float swipe = 120;
  const struct {
    const char* name;
    Vector2 drag;
  } gestures[] = {
      {"a swipe aside", {swipe, 0}},
      {"a swipe down", {0, -swipe}},
      {"a swipe up", {0, swipe}},
      {"a touch", {0, 0}},
  };
  // The gestures start in the middle of the screen without a hit test. Their appeal puts them
  // above plain controls, which reach 2 at most.
  for (auto& [name, drag] : gestures)
    elements.push_back({.name = name, .point = ScreenSize() / 2.f, .appeal = appeals::highlighted, .drag = drag});
}

// ---- everything

std::vector<Pressable> FindPressables(Lists lists) {
  const auto dispatchers = SceneObject::AllInScenes<PointerDispatcher>();
  // Without any dispatcher, none_of is true as well, so such a screen counts as locked. Not even
  // the gestures of a race are offered then.
  const bool isTouchLocked = std::ranges::none_of(dispatchers, [](auto& dispatcher) { return dispatcher->IsEnabled(); });
  if (isTouchLocked) return {};
  std::vector<Pressable> elements;
  AddControls(elements);
  if (lists == Lists::Scroll) AddLists(elements);
  if (UIScreenManager::CurrentScreen() == UIScreenType::Game) AddRaceGestures(elements);
  return elements;
}

std::string VisibleTexts(const std::vector<Ref<TextLabel>>& labels) {
  std::string texts;
  for (auto& label : labels) {
    // A label counts by its centre alone: one whose centre has left the screen is omitted even if
    // a part still shows.
    const bool isVisible = label->IsEnabled() && label->Alpha() > 0 && IsOnScreen(PointerDispatcher::CenterOf(*label->object));
    if (isVisible) texts += " | " + label->Text();
  }
  // Labels may span several lines. Replacing the breaks keeps the result on one line; without
  // visible labels it is empty.
  std::ranges::replace(texts, '\n', ' ');
  return texts;
}
