#include "engine/interface/Graphics.h"
#include "engine/core/Register.h"
#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"
#include "engine/render/Shader.h"

namespace engine {

REGISTER(Image);
REGISTER(RawImage);
REGISTER(Polyline);
REGISTER(TextLabel);
REGISTER(Mask);
REGISTER(CanvasGroup);

void Graphic::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(color);
  FIELD(touchTarget);
  FIELD(shader);
}
void Image::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(sprite);
  FIELD(lower);
  FIELD(fill);
  FIELD(amount);
  FIELD(backwards);
  FIELD(quarters);
  FIELD(hollow);
}
void RawImage::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(part);
}
void Polyline::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(points);
  FIELD(thickness);
  FIELD(closed);
}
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
void Mask::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(sprite);
  FIELD(showGraphic);
}
void CanvasGroup::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(alpha);
  FIELD(interactable);
  FIELD(blocksTouches);
}

bool ReadField(ShaderName& to, std::string_view text, SceneObject&) {
  to = std::string(text);
  return to.empty() || Shader::Find(to);
}

void Graphic::SetShader(const std::string& name) {
  if (shader == name && bool(own) == !name.empty()) return;
  shader = name;
  if (own || !name.empty()) SetMaterial(nullptr);
  own = name.empty() ? nullptr : Material::Create(name);
  if (own) SetMaterial(own.get());
}

const Pieces& Graphic::Drawn(Painter& painter, const Place& place) {
  const Box box = rect.Rect();
  if (!stale && drawn.edition == painter.Edition() && drawn.place == place && drawn.box == box) return drawn.pieces;
  stale = false;
  drawn.edition = painter.Edition();
  drawn.place = place;
  drawn.box = box;
  painter.Begin(drawn.pieces);
  Draw(painter, box, place);
  painter.End(box, place);
  for (auto& part : object->Components())
    if (auto* effect = part->IsEnabled() ? dynamic_cast<MeshEffect*>(part.get()) : nullptr)
      effect->Change(drawn.pieces, box, place);
  drawn.pieces.Judge();
  return drawn.pieces;
}

// ---- pictures

void Image::SetSprite(const std::string& to) {
  if (sprite != to) {
    sprite = to;
    MarkDrawn();
  }
}
void Image::SetFill(eFill way, bool back, int start) {
  fill = way;
  backwards = back;
  quarters = start;
  MarkDrawn();
}
void Image::CopyLook(const Image& o) {
  sprite = o.sprite;
  fill = o.fill;
  amount = o.amount;
  quarters = o.quarters;
  backwards = o.backwards;
  hollow = o.hollow;
  lower = {0, 0, 0, 0};
  MarkDrawn();
}
Vector2 Image::NativeSize() const {
  const engine::Sprite* known = Sprites::Find(sprite);
  return known && known->kind == engine::Sprite::Icon ? known->size : rect.Size();
}
void Image::Draw(Painter& painter, Box box, const Place& place) {
  static constexpr decltype(Filling::way) ways[] = {Filling::Whole, Filling::Across, Filling::Up, Filling::Round};
  if (!sprite.empty())
    painter.Picture(sprite, box, Top(), Bottom(lower), place, {ways[int(fill)], amount, backwards, quarters}, hollow);
}

Vector2 RawImage::NativeSize() const {
  return texture ? Vector2(texture->Width(), texture->Height()) * Vector2(part.z, part.w) : rect.Size();
}
void RawImage::Draw(Painter& painter, Box box, const Place& place) {
  if (!texture) return painter.Picture("shape/plain", box, Top(), Top(), place);
  painter.Whole(box, {part.x, part.y}, {part.x + part.z, part.y + part.w}, Top(), place);
}

void Polyline::Draw(Painter& painter, Box, const Place& place) { painter.Line(points, thickness, Top(), place, closed); }

// ---- text

const RichText& TextLabel::Lay(Vector2 room) {
  const TextStyle style{font, size, smallest, lineHeight, spacing, bold, letters, wrap, tags, align};
  for (auto& k : cachedLayouts)
    if (k.text == text && k.room == room && k.language == RichText::language && k.style == style) return k.laid;
  CachedLayout& k = cachedLayouts[next++ % cachedLayouts.size()];
  k = {text, RichText::language, style, room, RichText::Lay(text, style, room)};
  return k.laid;
}

float TextLabel::Measure(int axis) {
  if (axis == 0) return std::ceil(Lay({0, 0}).size.x);
  return std::ceil(Lay({rect.Width(), 0}).size.y);
}

Box TextLabel::CharacterBox(int index) {
  const Box own = rect.Rect(), box = Laid().characters.at(size_t(index));
  const Vector2 start(own.min.x, own.max.y);
  return {box.min + start, box.max + start};
}

void TextLabel::Draw(Painter& painter, Box box, const Place& place) {
  if (text.empty()) return;
  const Colour foot = Bottom(lower.Alpha(Alpha()));  // fades with the text
  painter.Text(Lay(box.Size()), {box.min.x, box.max.y}, {Top(), foot, outline.Alpha(Top().a), outlineWidth, visible}, place);
}

// ---- groups

void CanvasGroup::SetInteractable(bool to) {
  if (std::exchange(interactable, to) == to) return;
  for (auto& part : object->All<Usable>(Reach::Below, true)) part->AtUsableChanged();
}

bool IsUsable(const SceneObject& object) {
  for (const SceneObject* o = &object; o; o = o->Parent().Get())
    if (auto* rect = dynamic_cast<RectTransform*>(o->Transform().Get()))
      if (rect->parts.group && rect->parts.group->IsEnabled() && !rect->parts.group->IsInteractable()) return false;
  return true;
}

}  // namespace engine
