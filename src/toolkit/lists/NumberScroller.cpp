#include "toolkit/lists/NumberScroller.h"
#include "core/WrapIndex.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(NumberScroller);
REGISTER(TextScroller);

NumberScroller::NumberScroller() {
  horizontal = true;
  vertical = false;
  isEndless = true;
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

void NumberScroller::SetClampedRange(int minValue, int maxValue) {
  m_MinValue = minValue;
  m_MaxValue = maxValue;
  m_Clamped = true;
}

void NumberScroller::SetSelectedValue(int value) {
  InitialiseNumbers();
  EndDrag();
  StopMovement();
  const int position = m_Clamped ? ClosestPosition(value) : value - m_MinValue;
  _position = INT_MIN;  // so that the labels are filled again, and onValueChanged is raised
  MoveContent({XOf(float(position)), 0});
}

// ---- positions

int NumberScroller::ValueAt(int position) const {
  return m_Clamped ? position : m_MinValue + WrapIndex(position, m_MaxValue - m_MinValue);
}
int NumberScroller::ClosestPosition(int position) const {
  return m_Clamped ? std::max(m_MinValue, std::min(position, m_MaxValue - 1)) : position;
}
int NumberScroller::PositionAt(float x) const { return int(std::floor((_spacing / 2 - x) / _spacing)); }

// Moves the row of numbers, unless a finger would drag it further beyond its first or last number.
void NumberScroller::MoveContent(Vector2 to) {
  const bool movesRight = to.x > X();  // towards the first number
  const bool isBeyondEnd = movesRight ? _position < m_MinValue : _position >= m_MaxValue;
  if (m_Clamped && IsDragging() && isBeyondEnd) return;
  ScrollView::MoveContent(to);
  UpdateNumbers();
}

// ---- labels

std::string NumberScroller::TextOf(int value) const { return StringHelpers::TwoDigits(value); }

void NumberScroller::InitialiseNumbers() {
  if (!_labels.empty()) return;
  _spacing = m_NumberTemplate->rect.Width() * m_spacingScale;
  _middleColor = m_NumberTemplate->GetColor();
  _labels.push_back(m_NumberTemplate);
  while (_labels.size() < labelCount)
    _labels.push_back(m_NumberTemplate->object->Copy(m_NumberTemplate->object->Parent())->Get<TextLabel>());
}

void NumberScroller::UpdateNumbers() {
  // Added to each distance: the curve is flat near the middle, but numbers have to shrink as soon as they leave it.
  const float extraDistance = _spacing / 8;
  const float fadingDistance = _spacing * m_VisibleRange;
  const int position = PositionAt(X());
  if (position != _position) AssignNumbers(position);
  for (auto& label : _labels) {
    const float distance = std::abs(-X() - label->rect.AnchoredPosition().x) + extraDistance;
    const float closeness = m_FalloffCurve.Evaluate(1 - Clamp01(distance / fadingDistance));
    label->rect.SetLocalScale(m_MinScale + (1 - m_MinScale) * closeness);
    label->SetAlpha(_middleColor.a * closeness);
  }
}

void NumberScroller::AssignNumbers(int position) {
  const int first = position - labelCount / 2;
  for (int current = first; current < first + labelCount; ++current) {
    TextLabel& label = *_labels[size_t(WrapIndex(current, labelCount))];
    const int value = ValueAt(current);
    const bool isInRange = !m_Clamped || (value >= m_MinValue && value < m_MaxValue);
    label.object->SetActive(isInRange);
    if (isInRange) label.SetText(TextOf(value));
    label.rect.SetAnchoredPosition({_spacing * float(current), label.rect.AnchoredPosition().y});
  }
  _position = position;
  _selectedValue = ValueAt(ClosestPosition(position));
  onValueChanged(_selectedValue);
}

// ---- clicks and the wheel

// Moves the number under the finger towards the middle; more slowly in rows with wide gaps.
void NumberScroller::AtPointerClick(PointerEvent& event) {
  if (IsDragging()) return;
  const float distance = rect.FromScreen(event.position).x;       // units from the middle
  const float factor = 2.5f / (m_spacingScale * m_spacingScale);  // 1/s; found by trying
  SetVelocity({-distance * factor, 0});
}

void NumberScroller::AtPointerScroll(PointerEvent& event) { ScrollBy({-event.HorizontalScroll() * scrollStep, 0}); }

// ---- motion after the finger was lifted

void NumberScroller::AfterFrame() {
  if (!IsDragging() && Clock::realDelta > 0) UpdateMotion();
  ScrollView::AfterFrame();
}

void NumberScroller::UpdateMotion() {
  constexpr float minControllerSpeed = 50;  // units/s
  constexpr float maxGlideSpeed = 100;      // units/s
  if (m_Clamped) Bounce();
  if (_isControllerScrolling) {
    SetVelocity(Velocity() * std::pow(.25f, Clock::realDelta));  // a quarter remains after a second
    _isControllerScrolling = std::abs(Velocity().x) >= minControllerSpeed;
  } else if (std::abs(Velocity().x) < maxGlideSpeed) GlideToNumber();
}

// Makes the row move back if it is beyond its first or last number, even if it is still moving away.
void NumberScroller::Bounce() {
  constexpr float bounceSpeed = 50;  // units/s
  // The row can be dragged beyond each end by half the distance between two numbers.
  const float highestX = XOf(float(m_MinValue) - .5f);
  const float lowestX = XOf(float(m_MaxValue) - .5f);
  if (_position < m_MinValue) {
    MoveContent({std::min(X(), highestX), 0});
    if (Velocity().x > 0) SetVelocity({-bounceSpeed, 0});
  } else if (_position >= m_MaxValue) {
    MoveContent({std::max(X(), lowestX), 0});
    if (Velocity().x < 0) SetVelocity({bounceSpeed, 0});
  }
}

// Moves on to the nearest number, and stops there.
void NumberScroller::GlideToNumber() {
  constexpr float tolerance = 5;    // units
  constexpr float maxSpeed = 1000;  // units/s
  constexpr float pull = 2;         // speed that each frame adds, in units/s per unit of the remaining distance
  const float target = XOf(float(ClosestPosition(_position)));
  const float distance = target - X();
  if (distance == 0 && Velocity().x == 0) return;
  if (std::abs(distance) < tolerance) {
    SetVelocity(Vector2(0));
    MoveContent({target, 0});
  } else SetVelocity({Clamp(Velocity().x + pull * distance, -maxSpeed, maxSpeed), 0});
}

// ---- texts

void TextScroller::SetTextItems(std::vector<std::string> items) {
  textItems = std::move(items);
  SetClampedRange(0, int(textItems.size()));
  SetSelectedValue(0);
}

std::string TextScroller::GetTextItem(int index) const {
  return index >= 0 && index < int(textItems.size()) ? textItems[size_t(index)] : "";
}

void TextScroller::SetSelectedText(const std::string& text) {
  const auto found = std::ranges::find(textItems, text);
  SetSelectedValue(found == textItems.end() ? 0 : int(found - textItems.begin()));
}
