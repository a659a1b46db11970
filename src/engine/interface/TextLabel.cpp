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
  const TextStyle style{font, size, smallest, lineHeight, spacing, bold, letters, wrap, tags, align};
  for (auto& cached : cachedLayouts)
    if (cached.text == text && cached.maxSize == maxSize && cached.language == RichText::language && cached.style == style)
      return cached.layout;
  CachedLayout& cached = cachedLayouts[nextCachedLayout];
  nextCachedLayout = (nextCachedLayout + 1) % cachedLayouts.size();
  cached = {text, RichText::language, style, maxSize, RichText::Layout(text, style, maxSize)};
  return cached.layout;
}

float TextLabel::Measure(int axis) {
  if (axis == 0) return std::ceil(LayoutFor({0, 0}).size.x);
  return std::ceil(LayoutFor({rect.Width(), 0}).size.y);
}

Box TextLabel::CharacterBox(int index) {
  const Box bounds = rect.Rect(), character = Layout().characters.at(size_t(index));
  const Vector2 start(bounds.min.x, bounds.max.y);
  return {character.min + start, character.max + start};
}

void TextLabel::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (text.empty()) return;
  const Color bottom = Bottom(lower.Alpha(Alpha()));  // fades with the text
  const Vector2 topLeft(box.min.x, box.max.y);
  painter.DrawText(LayoutFor(box.Size()), topLeft,
      {.tint = {Top(), bottom}, .outline = outline.Alpha(Top().a), .outlineWidth = outlineWidth, .visible = visible}, context);
}

}  // namespace engine
