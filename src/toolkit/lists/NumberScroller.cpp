#include "toolkit/lists/NumberScroller.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(NumberScroller);
REGISTER(TextScroller);

static int Mod(int a, int n) { return n > 0 ? (a % n + n) % n : 0; }

NumberScroller::NumberScroller() {
  horizontal = true;
  vertical = false;
  movement = Movement::Unrestricted;
  scrollStep = 60;
}
void NumberScroller::Declare(Declaration& d) {
  ScrollView::Declare(d);
  d.Field("template", m_NumberTemplate);
  d.Field("min", m_MinValue);
  d.Field("max", m_MaxValue);
  d.Field("clamped", m_Clamped);
  d.Field("spacing", m_spacingScale);
  d.Field("visibleRange", m_VisibleRange);
  d.Field("minScale", m_MinScale);
  d.Field("falloff", m_FalloffCurve);
}

void NumberScroller::AtEnable() {
  InitialiseNumbers();
  UpdateNumbers();
}

void NumberScroller::InitialiseNumbers() {
  if (!m_Numbers.empty()) return;
  m_spacing = m_NumberTemplate->rect.Width() * m_spacingScale;
  tempColor = m_NumberTemplate->GetColor();
  m_Numbers.push_back(m_NumberTemplate);
  while (m_Numbers.size() < labels)
    m_Numbers.push_back(m_NumberTemplate->object->Copy(m_NumberTemplate->object->Parent())->Get<TextLabel>());
}

void NumberScroller::SetSelectedValue(int value) {
  InitialiseNumbers();
  EndDrag();
  StopMovement();
  if (m_Clamped) value = std::max(m_MinValue, std::min(value, m_MaxValue - 1));
  m_CurrentPos = INT_MIN;
  MoveContent({-m_spacing * float(m_Clamped ? value : value - m_MinValue), 0});
}

// ---- numbers

std::string NumberScroller::TextOf(int value) const { return StringHelpers::TwoDigits(value); }
int NumberScroller::ValueAt(int position) const {
  return m_Clamped ? position : m_MinValue + Mod(position, m_MaxValue - m_MinValue);
}

// A finger can't drag the content further beyond an end.
void NumberScroller::MoveContent(Vector2 to) {
  const bool isBeyondEnd = to.x > X() ? m_CurrentPos < m_MinValue : m_CurrentPos >= m_MaxValue;
  if (m_Clamped && IsDragging() && isBeyondEnd) return;
  ScrollView::MoveContent(to);
  UpdateNumbers();
}

void NumberScroller::UpdateNumbers() {
  const int position = int(std::floor((m_spacing / 2 - X()) / m_spacing));
  if (position != m_CurrentPos) AssignNumbers(position);
  for (auto& label : m_Numbers) {
    const float distance = std::abs(-X() - label->rect.AnchoredPosition().x) + m_spacing / 8;
    const float closeness = m_FalloffCurve.Evaluate(1 - Clamp01(distance / (m_spacing * m_VisibleRange)));
    label->rect.SetLocalScale(m_MinScale + (1 - m_MinScale) * closeness);
    label->SetAlpha(tempColor.a * closeness);
  }
}

void NumberScroller::AssignNumbers(int position) {
  for (int current = position - labels / 2; current <= position + labels / 2; ++current) {
    TextLabel& label = *m_Numbers[size_t(Mod(current, labels))];
    const int value = ValueAt(current);
    const bool isInRange = !m_Clamped || (value >= m_MinValue && value < m_MaxValue);
    label.object->SetActive(isInRange);
    if (isInRange) label.SetText(TextOf(value));
    label.rect.SetAnchoredPosition({m_spacing * float(current), label.rect.AnchoredPosition().y});
  }
  m_CurrentPos = position;
  m_SelectedValue = ValueAt(m_Clamped ? std::max(m_MinValue, std::min(position, m_MaxValue - 1)) : position);
  onValueChanged(m_SelectedValue);
}

// ---- fingers, wheel and motion

// Moves the number under the finger towards the middle.
void NumberScroller::AtPointerClick(PointerEvent& event) {
  if (!IsDragging()) SetVelocity({rect.FromScreen(event.position).x * -2.5f / (m_spacingScale * m_spacingScale), 0});
}
void NumberScroller::AtPointerScroll(PointerEvent& event) {
  const Vector2 offset(-event.HorizontalScroll() * scrollStep, 0);
  MoveContent(content->AnchoredPosition() + offset + Overshoot(offset));
}

void NumberScroller::AfterFrame() {
  if (!IsDragging() && Clock::realDelta > 0) {
    if (m_Clamped) Bounce();
    if (m_controllerScrolling) {
      SetVelocity(Velocity() * std::pow(.25f, Clock::realDelta));  // a quarter remains after a second
      m_controllerScrolling = std::abs(Velocity().x) >= 50;
    } else if (std::abs(Velocity().x) < 100) Glide();
  }
  ScrollView::AfterFrame();
}

// Turns back beyond the first or the last number.
void NumberScroller::Bounce() {
  // The list can be dragged beyond each end by half the distance between two numbers.
  const float first = -m_spacing * (float(m_MinValue) - .5f), last = -m_spacing * (float(m_MaxValue) - .5f);
  if (m_CurrentPos < m_MinValue) {
    MoveContent({std::min(X(), first), 0});
    if (Velocity().x > 0) SetVelocity({-50, 0});
  } else if (m_CurrentPos >= m_MaxValue) {
    MoveContent({std::max(X(), last), 0});
    if (Velocity().x < 0) SetVelocity({50, 0});
  }
}

// Moves on to the nearest number.
void NumberScroller::Glide() {
  const int nearest = m_Clamped ? std::max(m_MinValue, std::min(m_CurrentPos, m_MaxValue - 1)) : m_CurrentPos;
  const float target = -m_spacing * float(nearest), distance = target - X();
  if (distance == 0 && Velocity().x == 0) return;
  if (std::abs(distance) < 5) {
    SetVelocity(Vector2(0));
    MoveContent({target, 0});
  } else SetVelocity({Clamp(Velocity().x + 2 * distance, -1000, 1000), 0});
}

// ---- texts

void TextScroller::SetTextItems(std::vector<std::string> items) {
  textItems = std::move(items);
  SetRange(0, int(textItems.size()), /*clamped=*/true);
  SetSelectedValue(0);
}
std::string TextScroller::GetTextItem(int index) const {
  return index >= 0 && index < int(textItems.size()) ? textItems[size_t(index)] : "";
}
void TextScroller::SetSelectedText(const std::string& text) {
  const auto found = std::ranges::find(textItems, text);
  SetSelectedValue(found == textItems.end() ? 0 : int(found - textItems.begin()));
}
