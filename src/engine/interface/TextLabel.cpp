#include "engine/interface/TextLabel.h"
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

const RichText& TextLabel::LayoutFor(Vector2 maxSize) {
  const TextStyle style{.font = font,
      .size = size,
      .minSize = smallest,
      .lineHeight = lineHeight,
      .spacing = spacing,
      .bold = bold,
      .letters = letters,
      .wraps = wrap,
      .tags = tags,
      .align = align};
  for (auto& cached : cachedLayouts)
    if (cached.text == text && cached.maxSize == maxSize && cached.language == RichText::language && cached.style == style)
      return cached.layout;
  CachedLayout& cached = cachedLayouts[nextCachedLayout];
  nextCachedLayout = (nextCachedLayout + 1) % cachedLayouts.size();
  cached = {text, RichText::language, style, maxSize, RichText::Layout(text, style, maxSize)};
  return cached.layout;
}

float TextLabel::Measure(int axis) {
  constexpr float unlimited = 0;
  const bool isWidth = axis == 0;
  if (isWidth) return std::ceil(LayoutFor({unlimited, unlimited}).size.x);
  return std::ceil(LayoutFor({rect.Width(), unlimited}).size.y);
}

Box TextLabel::CharacterBox(int index) {
  const Box bounds = rect.Rect(), character = Layout().characters.at(size_t(index));
  const Vector2 start(bounds.min.x, bounds.max.y);
  return {character.min + start, character.max + start};
}

void TextLabel::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (text.empty()) return;
  const float opacity = Alpha();
  const Color bottom = BottomColor(lower.Alpha(opacity));  // fades with the text
  const Vector2 topLeft(box.min.x, box.max.y);
  painter.AddText(LayoutFor(box.Size()), topLeft,
      {.tint = {TopColor(), bottom}, .outline = outline.Alpha(TopColor().a), .outlineWidth = outlineWidth, .visibleCount = visible},
      context);
}

}  // namespace engine
