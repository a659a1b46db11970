#include "toolkit/widgets/MarqueeText.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Curve.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(MarqueeText);
REGISTER(DynamicMarqueeText);

void MarqueeText::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(label);
  FIELD(marqueeSpeed);
}
void DynamicMarqueeText::Declare(Declaration& d) {
  MarqueeText::Declare(d);
  FIELD(dynamicLabel);
}

void MarqueeText::Init() {
  SceneObjectExtensions::GetOrAddComponent<Mask>(object);
  if (!awakeCalled) labelInitialPosition = Label().rect.AnchoredPosition();
  awakeCalled = true;
  if (originalText.empty()) originalText = Label().Text();
}

float MarqueeText::Fit(const std::string& text) {
  Show(text);
  TextLabel& visibleLabel = Label();
  visibleLabel.SetWrap(false);
  visibleLabel.SetSmallest(0);  // the letters keep their size
  const float width = visibleLabel.Measure(0);
  visibleLabel.rect.SetWidth(width);
  return width;
}

void MarqueeText::Setup() {
  constexpr float startDelay = 2;  // s
  const std::string gap(10, ' ');  // space between the end of the text and its repetition
  offset = marqueeCurrentSpeed = 0;
  pauseLeft = startDelay;

  marqueeWidth = rect.Width();
  const float width = Fit(originalText);
  isNeeded = marqueeWidth > 0 && marqueeWidth < width;
  // The label has the text twice, so that the text seems endless. One loop is the text and the gap.
  if (isNeeded) labelWidth = Fit(originalText + gap + originalText) - width;
  Label().rect.SetAnchoredPosition(labelInitialPosition);
}

static std::string WithoutOuterLineBreaks(const std::string& text) {
  const size_t begin = text.find_first_not_of("\r\n");
  if (begin == std::string::npos) return "";
  return text.substr(begin, text.find_last_not_of("\r\n") + 1 - begin);
}

void MarqueeText::SetText(const std::string& text) {
  originalText = WithoutOuterLineBreaks(text);
  if (awakeCalled) Setup();
  else Show(originalText);
}

void MarqueeText::EachFrame() {
  if (rect.Width() != marqueeWidth) Setup();
  if (!isNeeded) return;

  const bool isPausing = pauseLeft >= 0;
  if (isPausing) {
    pauseLeft -= Clock::delta;
    return;
  }

  UpdateCpt();
  offset += marqueeCurrentSpeed * Clock::delta;
  if (offset >= labelWidth) {
    constexpr float pauseBetweenLoops = 1;  // s
    offset -= labelWidth;
    pauseLeft = pauseBetweenLoops;
  }
  Label().rect.SetAnchoredPosition(labelInitialPosition - Vector2(offset, 0));
}

// The text speeds up, quickly at first, and slows down towards the end of a loop.
void MarqueeText::UpdateCpt() {
  constexpr float startDistance = 13;                        // units; until then, the text speeds up quickly
  constexpr float easingDistance = 40;                       // the text slows down this many units before the end of a loop
  constexpr float startAcceleration = 30, acceleration = 6;  // units/s²
  constexpr float minSpeed = 5;                              // units/s
  static const Curve easing = Curve::Ease(0, 0, 1, 1);
  const float remaining = labelWidth - offset;
  const bool isAtStart = offset < startDistance;
  const bool isAtEnd = remaining > 0 && remaining < easingDistance;
  if (isAtStart) marqueeCurrentSpeed += startAcceleration * Clock::delta;
  else if (isAtEnd) marqueeCurrentSpeed = marqueeSpeed * easing.Evaluate(remaining / easingDistance);
  else marqueeCurrentSpeed += acceleration * Clock::delta;
  marqueeCurrentSpeed = Clamp(marqueeCurrentSpeed, minSpeed, marqueeSpeed);
}
