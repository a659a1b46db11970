#include "engine/interface/TextLabel.h"
#include <algorithm>
#include "engine/core/Register.h"
#include "engine/interface/Painter.h"

namespace engine {

REGISTER(TextLabel);

void TextLabel::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(text);
  FIELD(font);
  FIELD(size);
  FIELD(smallest);
  FIELD(lineHeight);
  FIELD(spacing);
  FIELD(bold);
  FIELD(letters);
  FIELD(wrap);
  FIELD(tags);
  FIELD(align);
  FIELD(lower);
  FIELD(outline);
  FIELD(outlineWidth);
  FIELD(visible);
}

TextStyle TextLabel::Style() const {
  return {.font = font,
      .size = size,
      .minSize = smallest,
      .lineHeight = lineHeight,
      .spacing = spacing,
      .bold = bold,
      .letters = letters,
      .wraps = wrap,
      .tags = tags,
      .align = align};
}

const RichText& TextLabel::LayoutFor(Vector2 maxSize) {
  const LayoutInputs inputs{.text = text, .language = RichText::language, .style = Style(), .maxSize = maxSize};
  const auto cached = std::ranges::find(cachedLayouts, inputs, &CachedLayout::inputs);
  if (cached != cachedLayouts.end()) return cached->layout;
  CachedLayout& replaced = cachedLayouts[nextCachedLayout];
  nextCachedLayout = (nextCachedLayout + 1) % cachedLayouts.size();
  replaced = {.inputs = inputs, .layout = RichText::Layout(text, inputs.style, maxSize)};
  return replaced.layout;
}

float TextLabel::Measure(int axis) {
  constexpr float unlimited = 0;
  const bool isWidth = axis == horizontalAxis;
  if (isWidth) return std::ceil(LayoutFor({unlimited, unlimited}).size.x);
  return std::ceil(LayoutFor({rect.Width(), unlimited}).size.y);
}

Box TextLabel::CharacterBox(int index) {
  const Box character = Layout().characters.at(size_t(index));  // relative to the label's top left
  const Box bounds = rect.Rect();
  const Vector2 topLeft(bounds.min.x, bounds.max.y);
  return {character.min + topLeft, character.max + topLeft};
}

void TextLabel::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (text.empty()) return;
  const Color top = TopColor();
  const Color bottom = BottomColor(lower.TimesAlpha(Alpha()));  // fades with the text
  const Vector2 topLeft(box.min.x, box.max.y);
  painter.AddText(LayoutFor(box.Size()), topLeft,
      {.tint = {top, bottom}, .outline = outline.TimesAlpha(top.a), .outlineWidth = outlineWidth, .visibleCount = visible},
      context);
}

}  // namespace engine
