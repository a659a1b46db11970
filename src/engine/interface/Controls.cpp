#include "engine/interface/Controls.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"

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

static void MoveKnob(RectTransform& knob, bool isOn) {
  constexpr float margin = 6;      // units between the knob and the end of the track
  const float end = isOn ? 1 : 0;  // the end of the track where the knob lies
  Placement p = knob.Place();
  p.anchorMin.x = end;
  p.anchorMax.x = end;
  p.pivot.x = end;
  p.position.x = isOn ? -margin : margin;
  knob.SetPlace(p);
  if (Graphic* graphic = knob.parts.graphic) graphic->SetColor(isOn ? colors::Ink : colors::Quiet);
}
void Toggle::UpdateVisuals() {
  if (knob) MoveKnob(*knob, value);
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
  scrollView = object->Get<ScrollView>(Scope::Ancestors);
  const bool competesWithSlider = scrollView && scrollView->IsEnabled() && scrollView->IsVertical();
  if (!competesWithSlider) scrollView = nullptr;
  if (!scrollView) MoveTo(event);
}

// The first clear movement decides: upwards or downwards it scrolls the list, sideways it moves the slider.
void Slider::AtDrag(PointerEvent& event) {
  constexpr float minDistance = 12;  // units
  const Vector2 moved = glm::abs(rect.FromScreen(event.position) - rect.FromScreen(event.pressPosition));
  if (scrollView && moved.y > minDistance && moved.y > moved.x) {  // hands the drag over to the list
    event.dragged = scrollView->object;
    event.eligibleForClick = false;
    scrollView->AtBeginDrag(event);
    return scrollView->AtDrag(event);
  }
  if (moved.x > minDistance) scrollView = nullptr;
  if (!scrollView) MoveTo(event);
}

// In a scroll view, a touch without a movement only sets the value now, since it could have begun to scroll.
void Slider::AtPointerUp(PointerEvent& event) {
  if (scrollView && event.eligibleForClick) MoveTo(event);
}

void Slider::MoveTo(const PointerEvent& event) {
  if (IsInteractable() && rect.Width() > 0)
    SetNormalizedValue(Clamp01((rect.FromScreen(event.position).x - rect.Rect().min.x) / rect.Width()));
}

void Slider::UpdateVisuals() {
  auto setRange = [&](Ref<RectTransform> target, float from) {
    if (!target) return;
    Placement p = target->Place();
    p.anchorMin.x = from;
    p.anchorMax.x = NormalizedValue();
    target->SetPlace(p);
  };
  setRange(fill, 0);
  setRange(handle, NormalizedValue());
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
  FIELD(on);
  FIELD(off);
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
  for (int i = 0; i < int(tabs.size()); ++i) {
    if (!tabs[size_t(i)]) continue;
    SceneObject& tab = *tabs[size_t(i)]->object;
    if (auto mark = tab.Child("Mark")) mark->SetActive(i == selected);
    for (auto name : {"Icon", "Caption"})
      if (auto part = tab.Child(name)) part->Get<Graphic>()->SetColor(i == selected ? on : off);
  }
}

}  // namespace engine
