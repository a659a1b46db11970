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

void Graphic::SetShader(const std::string& name) {
  if (shader == name && bool(ownMaterial) == !name.empty()) return;
  shader = name;
  if (ownMaterial || !name.empty()) SetMaterial(nullptr);
  ownMaterial = name.empty() ? nullptr : Material::Create(name);
  if (ownMaterial) SetMaterial(ownMaterial.get());
}

const ElementMesh& Graphic::MeshFor(Painter& painter, const DrawContext& context) {
  const Box box = rect.Rect();
  if (!needsRedraw && cached.atlasVersion == painter.AtlasVersion() && cached.context == context && cached.box == box)
    return cached.mesh;
  needsRedraw = false;
  cached.atlasVersion = painter.AtlasVersion();
  cached.context = context;
  cached.box = box;
  painter.Begin(cached.mesh);
  Draw(painter, box, context);
  painter.End(box, context);
  for (auto& part : object->Components()) {
    auto* effect = dynamic_cast<MeshEffect*>(part.get());
    if (effect && effect->IsEnabled()) effect->Modify(cached.mesh, box, context);
  }
  cached.mesh.UpdateBounds();
  return cached.mesh;
}

// ---- pictures

void Image::SetSprite(const std::string& to) {
  if (sprite != to) {
    sprite = to;
    MarkForRedraw();
  }
}
void Image::SetFill(eFill direction, bool isBackwards, int startQuarter) {
  fill = direction;
  backwards = isBackwards;
  quarters = startQuarter;
  MarkForRedraw();
}
void Image::CopyLook(const Image& other) {
  sprite = other.sprite;
  fill = other.fill;
  amount = other.amount;
  quarters = other.quarters;
  backwards = other.backwards;
  hollow = other.hollow;
  lower = {0, 0, 0, 0};
  MarkForRedraw();
}
Vector2 Image::NativeSize() const {
  const engine::Sprite* spriteInfo = Sprites::Find(sprite);
  return spriteInfo && spriteInfo->kind == engine::Sprite::Icon ? spriteInfo->size : rect.Size();
}
void Image::Draw(Painter& painter, Box box, const DrawContext& context) {
  static constexpr decltype(FillSettings::direction) directions[] = {
      FillSettings::None, FillSettings::Horizontal, FillSettings::Vertical, FillSettings::Radial};
  if (!sprite.empty())
    painter.DrawSprite(sprite, box, Top(), Bottom(lower), context, {directions[int(fill)], amount, backwards, quarters}, hollow);
}

Vector2 RawImage::NativeSize() const {
  return texture ? Vector2(texture->Width(), texture->Height()) * Vector2(part.z, part.w) : rect.Size();
}
void RawImage::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (!texture) return painter.DrawSprite("shape/plain", box, Top(), Top(), context);
  painter.DrawTexture(box, {part.x, part.y}, {part.x + part.z, part.y + part.w}, Top(), context);
}

void Polyline::Draw(Painter& painter, Box, const DrawContext& context) {
  painter.DrawLine(points, thickness, Top(), context, closed);
}

// ---- text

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
  painter.DrawText(
      LayoutFor(box.Size()), {box.min.x, box.max.y}, {Top(), bottom, outline.Alpha(Top().a), outlineWidth, visible}, context);
}

// ---- groups

void CanvasGroup::SetInteractable(bool to) {
  if (interactable == to) return;
  interactable = to;
  for (auto& part : object->All<Usable>(Scope::Descendants, Inactive::Include)) part->AtUsableChanged();
}

bool IsUsable(const SceneObject& object) {
  for (const SceneObject* o = &object; o; o = o->Parent().Get())
    if (auto* rect = dynamic_cast<RectTransform*>(o->Transform().Get()))
      if (rect->parts.group && rect->parts.group->IsEnabled() && !rect->parts.group->IsInteractable()) return false;
  return true;
}

}  // namespace engine
