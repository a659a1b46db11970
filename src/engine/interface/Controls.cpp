#include "engine/interface/Controls.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/interface/Colors.h"

namespace engine {

REGISTER(Toggle);
REGISTER(Slider);
REGISTER(FillBar);
REGISTER(TabBar);

// ---- toggle

void Toggle::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(value);
  OPTIONAL(track);
  OPTIONAL(knob);
  FIELD(onChange);
}

void Toggle::SetValue(bool to) {
  if (value == to) return;
  value = to;
  UpdateVisuals();
  onChange(value ? "true" : "false");
}

// Moves the knob to the right end of the track if the toggle is on, otherwise to the left end.
static void MoveKnob(RectTransform& knob, bool isOn) {
  constexpr float margin = 6;  // units between the knob and the end of the track
  const float end = isOn ? 1 : 0;
  Placement p = knob.Place();
  p.anchorMin.x = end;
  p.anchorMax.x = end;
  p.pivot.x = end;
  p.position.x = isOn ? -margin : margin;
  knob.SetPlace(p);
}

void Toggle::UpdateVisuals() {
  if (knob) MoveKnob(*knob, value);
  if (knob && knob->parts.graphic) knob->parts.graphic->SetColor(value ? colors::Ink : colors::Quiet);
  if (track) track->SetColor(value ? colors::Accent : colors::Raised.Lighter(.12f));
}

// ---- slider

void Slider::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(value);
  FIELD(min);
  FIELD(max);
  FIELD(wholeNumbers);
  OPTIONAL(fill);
  OPTIONAL(handle);
  FIELD(onChange);
}

void Slider::SetValue(float to) {
  to = Clamp(wholeNumbers ? std::nearbyint(to) : to, min, max);
  const bool changed = value != to;
  value = to;
  UpdateVisuals();
  if (!changed) return;
  std::string text;
  AppendNumber(text, value);
  onChange(text);
}

void Slider::AtPointerDown(PointerEvent& event) {
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Ancestors);
  const bool canScroll = list && list->IsEnabled() && list->IsVertical();
  competingList = canScroll ? list : nullptr;
  if (!competingList) FollowFinger(event);
}

// Hands a drag that the slider has received over to the list.
static void ScrollInstead(ScrollView& list, PointerEvent& event) {
  event.dragged = list.object;
  event.eligibleForClick = false;
  list.AtBeginDrag(event);
  list.AtDrag(event);
}

void Slider::AtDrag(PointerEvent& event) {
  if (competingList) {  // the first clear movement decides: upwards or downwards it scrolls, sideways it moves the slider
    constexpr float minDistance = 12;  // units
    const Vector2 moved = glm::abs(rect.FromScreen(event.position) - rect.FromScreen(event.pressPosition));
    if (moved.y > minDistance && moved.y > moved.x) return ScrollInstead(*competingList, event);
    if (moved.x <= minDistance) return;
    competingList = nullptr;
  }
  FollowFinger(event);
}

void Slider::AtPointerUp(PointerEvent& event) {
  const bool isTapInList = competingList && event.eligibleForClick;
  if (isTapInList) FollowFinger(event);
}

void Slider::FollowFinger(const PointerEvent& event) {
  if (!IsInteractable() || rect.Width() <= 0) return;
  const float distanceFromLeft = rect.FromScreen(event.position).x - rect.Rect().min.x;
  SetNormalizedValue(Clamp01(distanceFromLeft / rect.Width()));
}

// Anchors a part of a slider between two points, which are shares of the slider's width.
static void AnchorBetween(RectTransform& part, float left, float right) {
  Placement p = part.Place();
  p.anchorMin.x = left;
  p.anchorMax.x = right;
  part.SetPlace(p);
}

void Slider::UpdateVisuals() {
  const float position = NormalizedValue();
  if (fill) AnchorBetween(*fill, 0, position);
  if (handle) AnchorBetween(*handle, position, position);
}

// ---- fill bar

void FillBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(value);
  FIELD(gain);
  FIELD(bar);
  OPTIONAL(more);
}

void FillBar::SetValue(float to, float newGain) {
  value = Clamp01(to);
  gain = newGain;
  if (bar) bar->SetFillAmount(value);
  if (more) more->SetFillAmount(value + gain);
}

// ---- tabs

void TabBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(selected);
  FIELD(tabs);
  FIELD(onSelect);
}

void TabBar::Select(int index) {
  if (selected == index) return;
  selected = index;
  UpdateVisuals();
  onSelect(std::to_string(index));
}

void TabBar::AtPointerClick(PointerEvent& event) {
  for (size_t i = 0; i < tabs.size(); ++i)
    if (tabs[i] && tabs[i]->Covers(event.position)) return Select(int(i));
}

void TabBar::UpdateVisuals() {
  for (size_t i = 0; i < tabs.size(); ++i) {
    if (!tabs[i]) continue;
    const bool isSelected = int(i) == selected;
    SceneObject& tab = *tabs[i]->object;
    if (auto mark = tab.Child("Mark")) mark->SetActive(isSelected);
    for (auto name : {"Icon", "Caption"})
      if (auto part = tab.Child(name)) part->Get<Graphic>()->SetColor(isSelected ? colors::Accent : colors::Quiet);
  }
}

}  // namespace engine
