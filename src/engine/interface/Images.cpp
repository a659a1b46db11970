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
  FIELD(fill);
  FIELD(amount);
  FIELD(backwards);
  FIELD(quarters);
  FIELD(hollow);
}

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
  lower = {0, 0, 0, 0};  // ends a gradient, which belongs to the colours
  MarkForRedraw();
}
Vector2 Image::NativeSize() const {
  const auto* spriteInfo = Sprites::Find(sprite);
  return spriteInfo && spriteInfo->kind == engine::Sprite::Icon ? spriteInfo->size : rect.Size();
}
void Image::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (sprite.empty()) return;
  const FillSettings fillSettings{.direction = fill, .amount = amount, .backwards = backwards, .quarters = quarters};
  painter.DrawSprite(sprite, box, {TopColor(), BottomColor(lower)}, context, fillSettings, hollow);
}

// ---- textures

void RawImage::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(part);
}

Vector2 RawImage::NativeSize() const {
  return texture ? Vector2(texture->Width(), texture->Height()) * Vector2(part.z, part.w) : rect.Size();
}
void RawImage::Draw(Painter& painter, Box box, const DrawContext& context) {
  if (!texture) return painter.DrawSprite("shape/plain", box, {TopColor()}, context);
  painter.DrawTexture(box, {part.x, part.y}, {part.x + part.z, part.y + part.w}, TopColor(), context);
}

// ---- lines

void Polyline::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(points);
  FIELD(thickness);
  FIELD(closed);
}

void Polyline::Draw(Painter& painter, Box, const DrawContext& context) {
  painter.DrawLine(points, thickness, TopColor(), context, closed);
}

}  // namespace engine
