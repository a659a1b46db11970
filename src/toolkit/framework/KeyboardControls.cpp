#include "toolkit/framework/KeyboardControls.h"
#include <algorithm>
#include <cmath>
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "toolkit/lists/BaseSwipeScroller.h"

using namespace engine;

namespace keyboard {

// ---- properties of a control

Box ScreenBounds(SceneObject& control) {
  const RectTransform& rect = RectOf(control);
  const Vector2 a = rect.ToScreen()(rect.Rect().min);
  const Vector2 b = rect.ToScreen()(rect.Rect().max);
  return {glm::min(a, b), glm::max(a, b)};
}

bool IsScrollableText(SceneObject& control) {
  const Ref<ScrollView> list = control.Get<ScrollView>();
  if (!list || !list->IsVertical() || !list->Content()) return false;
  const RectTransform& viewport = list->Viewport();
  if (list->Content()->Height() <= viewport.Height() + 1) return false;
  return std::ranges::none_of(control.All<Selectable>(Scope::Descendants),
      [&](auto& selectable) { return viewport.Covers(ScreenBounds(*selectable->object).Center()); });
}

bool TakesArrowKeys(SceneObject& control) {
  return control.Get<Slider>() || control.Get<BaseSwipeScroller>() || IsScrollableText(control);
}

// Returns true for controls that take touches, even while they aren't interactable.
static bool TakesTouches(SceneObject& control) {
  const Ref<Selectable> selectable = control.Get<Selectable>();
  return (selectable && selectable->IsEnabled()) || TakesArrowKeys(control);
}

bool IsFaded(SceneObject& control) {
  constexpr float minAlpha = .05f;
  return std::ranges::any_of(
      control.All<CanvasGroup>(Scope::Ancestors), [](auto& group) { return group->IsEnabled() && group->Alpha() < minAlpha; });
}

bool CanBeUsed(SceneObject& control) {
  if (!control.IsActive() || IsFaded(control)) return false;
  const Ref<Selectable> selectable = control.Get<Selectable>();
  if (selectable && !selectable->IsInteractable()) return false;
  const Ref<BaseSwipeScroller> pages = control.Get<BaseSwipeScroller>();
  return !pages || (pages->ScrollHorizontal() && pages->GetData().size() > 1);
}

bool CoversHalfTheScreen(SceneObject& control) {
  if (IsScrollableText(control)) return false;
  const Vector2 size = ScreenBounds(control).Size();
  return size.x * size.y > .5f * float(Screen::Width()) * float(Screen::Height());
}

bool NeedsExplicitChoice(SceneObject& control) {
  const Ref<KovraButton> button = control.Get<KovraButton>();
  return button && button->ReturnKey() == KovraButton::ReturnKeyUse::OnlyChosen;
}

static Ref<ScrollView> ListOf(SceneObject& control) { return control.Get<ScrollView>(Scope::Ancestors); }

bool IsScrolledOut(SceneObject& control, Ref<ScrollView> list) {
  return list && ListOf(control) == list && !list->Viewport().Covers(ScreenBounds(control).Center());
}

// ---- searching

ControlRef FindControlAt(Vector2 pixel) {
  ControlRef touched = PointerDispatcher::ObjectAt(pixel);
  while (touched && !TakesTouches(*touched)) touched = touched->Parent();
  return touched;
}

std::optional<Vector2> FindTouchPoint(SceneObject& control) {
  // Points of the control that are tried in this order: the middle first, then others in case something covers it.
  static constexpr Vector2 fractions[] = {{.5f, .5f}, {.5f, .2f}, {.5f, .8f}, {.1f, .5f}, {.9f, .5f}, {.1f, .9f}, {.9f, .1f}};
  // Popups cover only the screen. Beyond its edge, a touch would reach controls that are behind a popup.
  const Box screen{Vector2(0), Vector2(Screen::Width(), Screen::Height())};
  for (const Vector2& fraction : fractions) {
    const Vector2 pixel = ScreenBounds(control).At(fraction);
    if (screen.Contains(pixel) && FindControlAt(pixel) == &control) return pixel;
  }
  return std::nullopt;
}

static std::vector<ControlRef> FindControls() {
  std::vector<ControlRef> controls;
  for (const Ref<RectPart>& part : SceneObject::AllInScenes<RectPart>()) {
    const bool isKnown = !controls.empty() && controls.back() == part->object;  // the parts of an object follow each other
    if (isKnown || !part->IsEnabled()) continue;
    SceneObject& object = *part->object;
    if (TakesTouches(object) && CanBeUsed(object) && !CoversHalfTheScreen(object)) controls.push_back(&object);
  }
  return controls;
}

static ControlRef FindNearest(Vector2 pixel) {
  const auto distance = [&](SceneObject& control) { return Distance(ScreenBounds(control).Center(), pixel); };
  ControlRef nearest;
  for (const ControlRef& control : FindControls()) {
    if (NeedsExplicitChoice(*control)) continue;
    if ((!nearest || distance(*control) < distance(*nearest)) && FindTouchPoint(*control)) nearest = control;
  }
  return nearest;
}

ControlRef FindFirstChoice() {
  const ControlRef middle = FindNearest(Vector2(Screen::Width(), Screen::Height()) / 2.f);
  const Ref<ScrollView> list = middle ? ListOf(*middle) : nullptr;
  if (!list) return middle;
  for (const ControlRef& control : FindControls())
    if (ListOf(*control) == list && !NeedsExplicitChoice(*control) && FindTouchPoint(*control)) return control;
  return middle;
}

ControlRef FindOnlyButton(KovraButton::ReturnKeyUse use) {
  ControlRef only;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    if (button->ReturnKey() != use || !button->IsInteractable() || !FindTouchPoint(*button->object)) continue;
    if (only) return nullptr;
    only = button->object;
  }
  return only;
}

// Returns how well a control suits an arrow key, as a distance in pixels: smaller is better. None if it lies in another direction,
// or too far to the side.
static std::optional<float> WeightedDistance(const Box& from, const Box& to, Vector2 direction, bool ignoresSideDistance) {
  constexpr float minForwardDistance = 4, maxOverlap = 4;  // pixels
  constexpr float maxSideRatio = 1.5f;                     // sideways to forward
  constexpr float sidewaysFactor = 3;                      // a pixel to the side counts as much as three forward
  const float minSidewaysPenalty = float(Screen::Height()) * .2f;
  const int along = direction.x != 0 ? 0 : 1, across = 1 - along;
  const float forwardDistance = (to.Center() - from.Center())[along] * direction[along];
  // Distance of the edges that face each other; negative if the controls overlap in that direction.
  const float gap = direction[along] > 0 ? to.min[along] - from.max[along] : from.min[along] - to.max[along];
  const float sideDistance = std::max({0.f, to.min[across] - from.max[across], from.min[across] - to.max[across]});
  if (forwardDistance < minForwardDistance) return std::nullopt;
  const bool isTooFarAside = sideDistance > maxSideRatio * forwardDistance || (sideDistance > 0 && gap < -maxOverlap);
  if (isTooFarAside && !ignoresSideDistance) return std::nullopt;
  // Prefers a distant control straight ahead to a close one off to the side.
  const float sidewaysPenalty = sideDistance > 0 ? minSidewaysPenalty + sidewaysFactor * sideDistance : 0;
  // Decides between controls at the same distance.
  const float tieBreaker = .1f * forwardDistance + .1f * std::abs((to.Center() - from.Center())[across]);
  return std::max(0.f, gap) + sidewaysPenalty + tieBreaker;
}

static bool IsInScope(SceneObject& control, Ref<ScrollView> list, SearchScope scope) {
  if (scope == SearchScope::All) return true;
  const bool isInList = ListOf(control) == list;
  return isInList == (scope == SearchScope::SameList);
}

ControlRef FindNext(SceneObject& from, Vector2 direction, SearchScope scope) {
  const Ref<ScrollView> list = ListOf(from);
  ControlRef next;
  float minDistance = Infinity;
  for (const ControlRef& control : FindControls()) {
    if (control == &from || !IsInScope(*control, list, scope)) continue;
    const std::optional<float> distance =
        WeightedDistance(ScreenBounds(from), ScreenBounds(*control), direction, scope == SearchScope::OutsideList);
    if (!distance || *distance >= minDistance) continue;
    if (!IsScrolledOut(*control, list) && !FindTouchPoint(*control)) continue;
    next = control;
    minDistance = *distance;
  }
  return next;
}

// ---- using a control

bool Scroll(ScrollView& list, Vector2 direction) {
  const Vector2 previousPosition = list.Content()->AnchoredPosition();
  PointerEvent wheel;
  wheel.scroll = direction;
  list.AtPointerScroll(wheel);
  const float minMovement = 2 * visibleMargin;  // a shorter movement reveals only the padding at the list's end
  return Distance(list.Content()->AnchoredPosition(), previousPosition) > minMovement;
}

bool StepControl(SceneObject& control, Vector2 direction) {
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

}  // namespace keyboard
