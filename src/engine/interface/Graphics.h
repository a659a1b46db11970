#pragma once
#include <array>
#include <optional>
#include "engine/interface/Layout.h"
#include "engine/interface/Pieces.h"
#include "engine/render/Material.h"
#include "engine/text/RichText.h"

namespace engine {

class Painter;

// Base of visible elements. Later siblings are drawn over earlier ones, children over their parent.
class Graphic : public RectPart {
 public:
  Graphic() { rect.parts.graphic = this; }
  Colour Color() const { return color; }
  float Alpha() const { return color.a; }
  Colour Multiplier() const { return multiplier; }    // applied to its colours, for temporary effects
  bool IsTouchTarget() const { return touchTarget; }  // receives pointer events instead of the elements behind it
  Ref<Material> GetMaterial() const { return material; }
  void SetColor(Colour to) { SetAndDraw(color, to); }
  void SetAlpha(float to) { SetColor({color.r, color.g, color.b, to}); }
  void SetMultiplier(Colour to) { SetAndDraw(multiplier, to); }
  // Sets a temporary colour in place of its own, for pressed or disabled elements.
  void SetInstead(std::optional<Colour> to) { SetAndDraw(overrideColour, to); }
  void SetTouchTarget(bool to) { touchTarget = to; }
  // its shader begins with interface.glsl; null: the default shader
  void SetMaterial(Ref<Material> to) { SetAndDraw(material, to); }
  void SetShader(const std::string& name);                    // creates a material with that shader; "": the default shader
  virtual Vector2 NativeSize() const { return rect.Size(); }  // units
  void SetNativeSize() { rect.SetSize(NativeSize()); }

  virtual void Draw(Painter& painter, Box box, const Place& place) = 0;
  virtual Ref<Texture> OwnTexture() const { return nullptr; }
  void MarkDrawn() {  // to be called after each change of its appearance
    stale = true;
    ++RectTransform::changes;
  }
  const Pieces& Drawn(Painter& painter, const Place& place);  // rebuilt only after changes

  void Declare(Declaration& d) override;
  void AtLoaded() override {
    SetShader(shader);
    MarkDrawn();
    RectPart::AtLoaded();
  }
  void AtEnable() override { MarkDrawn(); }
  void AtDisable() override { ++RectTransform::changes; }
  void Forget() override {
    ClearPart(rect.parts.graphic, this);
    RectPart::Forget();
  }

 protected:
  template <class T> void SetAndDraw(T& field, const std::type_identity_t<T>& to) {
    if (!(field == to)) {
      field = to;
      MarkDrawn();
    }
  }
  bool touchTarget = true;
  Colour Top() const { return overrideColour.value_or(color) * multiplier; }
  Colour Bottom(Colour lower) const { return overrideColour ? Top() : (lower.a > 0 ? lower : color) * multiplier; }

 private:
  Colour color{1, 1, 1, 1}, multiplier{1, 1, 1, 1};
  std::optional<Colour> overrideColour;
  Ref<Material> material;
  Owned<Material> own;
  ShaderName shader;
  bool stale = true;
  struct {
    Pieces pieces;
    Place place;
    Box box;
    int edition = 0;
  } drawn;
};

// Changes the vertices of its object's graphic before they are drawn: gradients, sheens. Several effects run in component order.
class MeshEffect : public RectPart {
 public:
  virtual void Change(Pieces& pieces, Box box, const Place& place) = 0;
  void MarkDrawn() {
    if (rect.parts.graphic) rect.parts.graphic->MarkDrawn();
  }
  void AtEnable() override { MarkDrawn(); }
  void AtDisable() override { MarkDrawn(); }
};

ENUM(eFill, None, Horizontal, Vertical, Radial);

// A sprite, which code paints, by its name; or a plain box in one colour.
class Image : public Graphic {
 public:
  const std::string& Sprite() const { return sprite; }
  float FillAmount() const { return amount; }
  void SetSprite(const std::string& to);               // "" shows nothing
  void SetLower(Colour to) { SetAndDraw(lower, to); }  // colour at the bottom edge; transparent: the same as at the top
  // quarters: start of a radial fill in quarter turns, clockwise from the top
  void SetFill(eFill way, bool backwards = false, int quarters = 0);
  void SetFillAmount(float to) { SetAndDraw(amount, Clamp01(to)); }
  void SetHollow(bool to) { SetAndDraw(hollow, to); }  // leaves out the middle of sprites whose corners keep their size
  Vector2 NativeSize() const override;
  void CopyLook(const Image& other);  // sprite and filling
  void Draw(Painter& painter, Box box, const Place& place) override;
  void Declare(Declaration& d) override;

 private:
  SpriteName sprite = "shape/plain";
  Colour lower{0, 0, 0, 0};
  eFill fill = eFill::None;
  float amount = 1;
  int quarters = 0;
  bool backwards = false, hollow = false;
};

// A texture, or a part of it.
class RawImage : public Graphic {
 public:
  Ref<Texture> GetTexture() const { return texture; }
  void SetTexture(Ref<Texture> to) { SetAndDraw(texture, to); }  // null shows a plain box in its colour
  void SetPart(Vector4 to) { SetAndDraw(part, to); }             // x, y, width, height as shares, from the bottom left
  Vector4 Part() const { return part; }
  Vector2 NativeSize() const override;
  Ref<Texture> OwnTexture() const override { return texture; }
  void Draw(Painter& painter, Box box, const Place& place) override;
  void Declare(Declaration& d) override;

 private:
  Ref<Texture> texture;
  Vector4 part{0, 0, 1, 1};
};

// A line through points, in units from the pivot.
class Polyline : public Graphic {
 public:
  Polyline() { touchTarget = false; }
  const std::vector<Vector2>& Points() const { return points; }
  void SetPoints(std::vector<Vector2> to) {
    points = std::move(to);
    MarkDrawn();
  }
  void SetThickness(float to) { SetAndDraw(thickness, to); }
  void SetClosed(bool to) { SetAndDraw(closed, to); }
  void Draw(Painter& painter, Box box, const Place& place) override;
  void Declare(Declaration& d) override;

 private:
  std::vector<Vector2> points;
  float thickness = 4;  // units
  bool closed = false;
};

// A text with tags, laid out in its rectangle. Lengths are in units.
class TextLabel : public Graphic, public Measured {
 public:
  TextLabel() {
    touchTarget = false;
    rect.parts.measured = this;
  }
  const std::string& Text() const { return text; }
  void SetText(const std::string& to) { SetAndLayOut(text, to); }
  float FontSize() const { return size; }  // the maximum, if the text shrinks to fit
  void SetFontSize(float to) { SetAndLayOut(size, to); }
  // minimum font size when shrinking to fit the rectangle; 0: doesn't shrink
  void SetSmallest(float to) { SetAndLayOut(smallest, to); }
  void SetFont(eFont to) { SetAndLayOut(font, to); }
  void SetBold(bool to) { SetAndLayOut(bold, to); }
  eLetters Letters() const { return letters; }
  void SetLetters(eLetters to) { SetAndLayOut(letters, to); }
  void SetWrap(bool to) { SetAndLayOut(wrap, to); }
  void SetTags(bool to) { SetAndLayOut(tags, to); }  // false: shows tags as text
  void SetAlign(Point to) { SetAndLayOut(align, to); }
  void SetSpacing(float to) { SetAndLayOut(spacing, to); }        // extra space between characters, as a share of the font size
  void SetLineHeight(float to) { SetAndLayOut(lineHeight, to); }  // share of the font size
  void SetLower(Colour to) { SetAndDraw(lower, to); }             // colour at the bottom of capital letters, for a gradient
  void SetOutline(Colour colour, float width) {
    SetAndDraw(outline, colour);
    SetAndDraw(outlineWidth, width);
  }
  void SetVisible(int characters) { SetAndDraw(visible, characters); }  // number of visible characters, without tags

  const RichText& Laid() { return Lay(rect.Size()); }             // for the current size
  int CharacterCount() { return int(Laid().characters.size()); }  // without tags
  Box CharacterBox(int index);                                    // relative to the pivot
  Vector2 PreferredSize() { return {Measure(0), Measure(1)}; }
  bool HasAllCharacters(std::string_view of) const { return Fonts::HaveAll(font, bold, of); }

  float Measure(int axis) override;
  void Draw(Painter& painter, Box box, const Place& place) override;
  void Declare(Declaration& d) override;
  void Forget() override {
    ClearPart(rect.parts.measured, static_cast<Measured*>(this));
    Graphic::Forget();
  }

 private:
  template <class T> void SetAndLayOut(T& field, const std::type_identity_t<T>& to) {
    if (!(field == to)) {
      field = to;
      MarkDrawn();
      rect.MarkLayout();
    }
  }
  const RichText& Lay(Vector2 room);
  std::string text;
  eFont font = eFont::Body;
  float size = 32, smallest = 0, lineHeight = 1.3f, spacing = 0;
  bool bold = false, wrap = true, tags = true;
  eLetters letters = eLetters::AsWritten;
  Point align{0, 1};
  Colour lower{0, 0, 0, 0}, outline{0, 0, 0, 1};
  float outlineWidth = 0;
  int visible = 1 << 30;
  struct CachedLayout {
    std::string text, language;
    TextStyle style;
    Vector2 room{-1};
    RichText laid;
  };
  std::array<CachedLayout, 3> cachedLayouts;  // measuring and drawing need layouts for different sizes
  size_t next = 0;
};

// Clips its descendants to its rectangle, or to the shape of a sprite that fills it.
class Mask : public RectPart {
 public:
  Mask() { rect.parts.mask = this; }
  const std::string& Sprite() const { return sprite; }
  void SetSprite(const std::string& to) {  // masks by the sprite's alpha; "": clips to the axis-aligned rectangle
    sprite = to;
    ++RectTransform::changes;
  }
  bool ShowsGraphic() const { return showGraphic; }
  void Declare(Declaration& d) override;
  void AtEnable() override { ++RectTransform::changes; }
  void AtDisable() override { ++RectTransform::changes; }
  void Forget() override {
    ClearPart(rect.parts.mask, this);
    RectPart::Forget();
  }

 private:
  SpriteName sprite;
  bool showGraphic = true;  // whether the graphic of its own object is visible
};

// Fades its descendants, and determines whether they can be used.
class CanvasGroup : public RectPart {
 public:
  CanvasGroup() { rect.parts.group = this; }
  float Alpha() const { return alpha; }
  bool IsInteractable() const { return interactable; }
  bool BlocksTouches() const { return blocksTouches; }  // false: pointers pass through all of it
  void SetAlpha(float to) {                             // above 1, translucent elements would become too opaque
    to = Clamp01(to);
    if (std::exchange(alpha, to) != to) ++RectTransform::changes;
  }
  void SetInteractable(bool to);
  void SetBlocksTouches(bool to) { blocksTouches = to; }
  void Declare(Declaration& d) override;
  void AtEnable() override { ++RectTransform::changes; }
  void AtDisable() override { ++RectTransform::changes; }
  void Forget() override {
    ClearPart(rect.parts.group, this);
    RectPart::Forget();
  }

 private:
  float alpha = 1;
  bool interactable = true, blocksTouches = true;
};

// Interface of components that are notified when a group above them makes them usable or unusable.
class Usable {
 public:
  virtual void AtUsableChanged() = 0;

 protected:
  ~Usable() = default;
};
bool IsUsable(const SceneObject& object);  // false if a group on the object or an ancestor isn't interactable

}  // namespace engine
