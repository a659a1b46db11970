#pragma once
#include <string>
#include <utility>
#include <vector>
#include "engine/interface/Fill.h"
#include "engine/interface/Graphic.h"

namespace engine {

// Shows a sprite: a picture that code paints, and that has a name. The default is a plain box.
class Image : public Graphic {
 public:
  const std::string& Sprite() const { return sprite; }
  void SetSprite(const std::string& to) { SetAndRedraw<std::string>(sprite, to); }  // "" shows nothing
  // Sets the colour at the bottom edge; transparent: the same as at the top. SetAlpha doesn't fade it: use a CanvasGroup.
  void SetLower(Color to) { SetAndRedraw(lower, to); }
  float FillAmount() const { return fill.amount; }
  void SetFill(const FillSettings& to) { SetAndRedraw(fill, to); }
  void SetFillAmount(float to) { SetAndRedraw(fill.amount, Clamp01(to)); }
  void CopyLook(const Image& other);  // takes over the other image's sprite and filling, but not its colours

  Vector2 NativeSize() const override;
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;

 private:
  SpriteName sprite = "shape/plain";
  Color lower{0, 0, 0, 0};
  FillSettings fill;
};

// Shows a texture, or a part of it.
class RawImage : public Graphic {
 public:
  Ref<Texture> GetTexture() const { return texture; }
  void SetTexture(Ref<Texture> to) { SetAndRedraw(texture, to); }  // null shows a plain box in the element's colour
  // The visible part of the texture, in shares of its size: x, y (from the bottom left), width, height.
  Vector4 Part() const { return part; }
  void SetPart(Vector4 to) { SetAndRedraw(part, to); }

  Vector2 NativeSize() const override;
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;

 private:
  Ref<Texture> texture;
  Vector4 part{0, 0, 1, 1};
};

// Draws a line through points, which are in units from the pivot.
class Polyline : public Graphic {
 public:
  Polyline() { touchTarget = false; }
  const std::vector<Vector2>& Points() const { return points; }
  void SetPoints(std::vector<Vector2> to) {
    points = std::move(to);
    MarkForRedraw();
  }
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;

 private:
  std::vector<Vector2> points;
  float thickness = 4;  // units
  bool closed = false;  // true: connects the last point with the first
};

}  // namespace engine
