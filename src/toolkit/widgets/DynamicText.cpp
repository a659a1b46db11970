/*
 * Shows texts of unknown content in one of two labels, scrolls texts wider than their box, and
 * puts pictures into texts. SetText of the handler enables one label, and later calls reach that
 * label through Shown. A marquee keeps the label's resting position in Init, measures text and box
 * in Setup, and moves the label in EachFrame by an offset from that position. DynamicMarqueeText
 * scrolls whichever label the handler shows.
 */
#include "toolkit/widgets/DynamicText.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"

using namespace engine;

REGISTER(DynamicTextHandler);
REGISTER(MarqueeText);
REGISTER(DynamicMarqueeText);

// ---- names

void DynamicTextHandler::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(richText);
  FIELD(plainText);
}

void DynamicTextHandler::AtCreation() {
  plainText->SetTags(false);
  if (Text().empty()) {
    richText->SetEnabled(false);
    plainText->SetEnabled(false);
  }
}

void DynamicTextHandler::SetText(const std::string& value) {
  const bool isRich = richText->HasAllCharacters(value);
  richText->SetEnabled(isRich);
  plainText->SetEnabled(!isRich);
  if (!isRich) plainText->object->SetActive(true);
  // Has to follow the switch above, since Shown picks the label by its enabled state.
  Shown()->SetText(value);
}

std::string DynamicTextHandler::FilterMissingCharacterAndSurrogate(const std::string& text) const {
  std::string filtered;
  size_t end = 0;  // end of the last supported character
  std::string_view rest = text;
  while (!rest.empty()) {
    const char32_t c = TakeCharacter(rest);
    std::string character;
    AppendCharacter(character, c);
    const bool isShown = c <= 0xFFFF && plainText->HasAllCharacters(character);
    // Drops unsupported characters before the first supported one, and keeps later ones until the
    // final cut at end. If only letters were supported, "?a?b?" would become "a?b".
    if (isShown || !filtered.empty()) filtered += character;
    if (isShown) end = filtered.size();
  }
  return filtered.substr(0, end);
}

// ---- long texts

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
  // Read once, before any scrolling, because a later reading would include the scrolled offset.
  if (!awakeCalled) labelInitialPosition = Label().rect.AnchoredPosition();
  awakeCalled = true;
  if (originalText.empty()) originalText = Label().Text();
}

float MarqueeText::Fit(const std::string& text) {
  Show(text);
  TextLabel& visibleLabel = Label();
  visibleLabel.SetWrap(false);
  visibleLabel.SetSmallest(0);
  const float width = visibleLabel.Measure(0);
  visibleLabel.rect.SetSize(0, width);
  return width;
}

void MarqueeText::Setup() {
  offset = marqueeCurrentSpeed = 0;
  startDelayElapsed = startDelay;
  marqueeWidth = rect.Width();
  const float width = Fit(originalText);
  // A box without a width counts as not needing to scroll; EachFrame runs Setup again when the
  // width changes.
  isNeeded = marqueeWidth > 0 && marqueeWidth < width;
  // One loop is the text plus the delimiter. With a text of 300 and a delimiter of 40, the doubled
  // text measures 640 and the loop 340, so at offset 340 the second copy stands where the first
  // began and the jump back can't be seen.
  if (isNeeded) labelWidth = Fit(originalText + delimiter + originalText) - width;
  Label().rect.SetAnchoredPosition(labelInitialPosition);
}

void MarqueeText::SetText(const std::string& text) {
  const size_t begin = std::min(text.find_first_not_of("\r\n"), text.size());
  // For a text of line breaks only, npos + 1 wraps to 0 while begin equals the size, so the result
  // is empty.
  originalText = text.substr(begin, text.find_last_not_of("\r\n") + 1 - begin);
  if (awakeCalled) Setup();
  else Show(originalText);
}

void MarqueeText::EachFrame() {
  if (rect.Width() != marqueeWidth) Setup();
  if (!isNeeded) return;
  if (startDelayElapsed >= 0) {
    startDelayElapsed -= Clock::delta;
    return;
  }
  UpdateCpt();
  offset += marqueeCurrentSpeed * Clock::delta;
  if (offset >= labelWidth) {  // pauses at the beginning of each loop
    offset -= labelWidth;
    startDelayElapsed = 1;
  }
  Label().rect.SetAnchoredPosition(labelInitialPosition - Vector2(offset, 0));
}

// Scrolls the text: it speeds up a little in each frame, and slows down towards the end of a loop.
void MarqueeText::UpdateCpt() {
  static const Curve easing = Curve::Ease(0, 0, 1, 1);
  const float remaining = labelWidth - offset;
  if (offset < easingDistance / 3) marqueeCurrentSpeed += .5f;
  else if (remaining > 0 && remaining < easingDistance)
    marqueeCurrentSpeed = marqueeSpeed * easing.Evaluate(remaining / easingDistance);
  else marqueeCurrentSpeed += .1f;
  // The lower bound keeps the text moving at the end of a loop, where the easing approaches 0.
  marqueeCurrentSpeed = Clamp(marqueeCurrentSpeed, 5, marqueeSpeed);
}

// ---- pictures in texts

void RichTextHelpers::PlaceImageAtCharacter(Ref<TextLabel> label, Ref<Graphic> image, float yOffset) {
  std::string text = label->Text();
  if (const size_t position = text.find('*'); position != text.npos) {
    label->SetText(text.substr(0, position));
    // The length of the part before '*' is the index of '*' among the label's characters, which
    // may differ from its byte position in the string.
    const int characterIndex = label->CharacterCount();
    label->SetText(text);
    Rebuild(label->rect);
    image->rect.SetPosition(
        label->rect.TransformPoint(Vector3(label->CharacterBox(characterIndex).Center() + Vector2(0, yOffset), 0)));
  }
  // Comes last, since the '*' must still be in the label while its box is read.
  std::ranges::replace(text, '*', ' ');
  label->SetText(text);
}
