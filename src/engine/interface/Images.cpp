#include "engine/interface/Images.h"
#include "engine/core/Register.h"
#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

REGISTER(Image);
REGISTER(RawImage);
REGISTER(Polyline);

// ---- sprites

void Image::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(sprite);
  FIELD(lower);
  d.Field("fill", fill.direction);
  d.Field("amount", fill.amount);
  d.Field("backwards", fill.backwards);
  d.Field("quarters", fill.quarters);
}

void Image::CopyLook(const Image& other) {
  sprite = other.sprite;
  fill = other.fill;
  lower = {0, 0, 0, 0};  // no gradient: the other image's lower colour wouldn't fit this image's own colour
  MarkForRedraw();
}

Vector2 Image::NativeSize() const {
  const auto* picture = Sprites::Find(sprite);
  const bool hasOwnSize = picture && picture->kind == engine::Sprite::Icon;
  return hasOwnSize ? picture->size : rect.Size();
}

void Image::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (sprite.empty()) return;
  painter.AddSprite(sprite, box, {TopColor(), BottomColor(lower)}, context, fill);
}

// ---- textures

void RawImage::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(part);
}

Vector2 RawImage::NativeSize() const {
  const Vector2 partSize(part.z, part.w);
  return texture ? Vector2(texture->Width(), texture->Height()) * partSize : rect.Size();
}

void RawImage::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (!texture) return painter.AddSprite("shape/plain", box, {TopColor()}, context);
  const Vector2 partStart(part.x, part.y);
  const Vector2 partSize(part.z, part.w);
  painter.AddTexture(texture, {partStart, partStart + partSize}, box, TopColor(), context);
}

// ---- lines

void Polyline::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(points);
  FIELD(thickness);
  FIELD(closed);
}

void Polyline::Draw(Painter& painter, Box, const DrawContext& context) {
  painter.AddLine(points, {.thickness = thickness, .color = TopColor(), .isClosed = closed}, context);
}

}  // namespace engine
