#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/interface/ElementMesh.h"
#include "engine/interface/Layout.h"
#include "engine/render/Material.h"
#include "engine/text/RichText.h"

namespace engine {

class Painter;

// Base of visible elements. Later siblings are drawn over earlier ones, children over their parent.
class Graphic : public RectPart {
 public:
  Graphic() { rect.parts.graphic = this; }
  Color GetColor() const { return color; }
  float Alpha() const { return color.a; }
  Color Multiplier() const { return multiplier; }     // applied to its colours, for temporary effects
  bool IsTouchTarget() const { return touchTarget; }  // receives pointer events instead of the elements behind it
  Ref<Material> GetMaterial() const { return material; }
  void SetColor(Color to) { SetAndRedraw(color, to); }
  void SetAlpha(float to) { SetColor({color.r, color.g, color.b, to}); }
  void SetMultiplier(Color to) { SetAndRedraw(multiplier, to); }
  // Sets a temporary colour in place of its own, for pressed or disabled elements.
  void SetOverrideColor(std::optional<Color> to) { SetAndRedraw(overrideColor, to); }
  void SetTouchTarget(bool to) { touchTarget = to; }
  // its shader begins with interface.glsl; null: the default shader
  void SetMaterial(Ref<Material> to) { SetAndRedraw(material, to); }
  void SetShader(const std::string& name);                    // creates a material with that shader; "": the default shader
  virtual Vector2 NativeSize() const { return rect.Size(); }  // units
  void SetNativeSize() { rect.SetSize(NativeSize()); }

  virtual void Draw(Painter& painter, Box box, const DrawContext& context) = 0;
  virtual Ref<Texture> OwnTexture() const { return nullptr; }  // null: the painter's texture
  void MarkForRedraw() {                                       // to be called after each change of its appearance
    needsRedraw = true;
    ++RectTransform::changeCount;
  }
  const ElementMesh& MeshFor(Painter& painter, const DrawContext& context);  // rebuilt only after changes

  void Declare(Declaration& d) override;
  void AtLoaded() override {
    SetShader(shader);
    MarkForRedraw();
    RectPart::AtLoaded();
  }
  void AtEnable() override { MarkForRedraw(); }
  void AtDisable() override { ++RectTransform::changeCount; }
  void InvalidateRefs() override {
    ClearPart(rect.parts.graphic, this);
    RectPart::InvalidateRefs();
  }

 protected:
  template <class T> void SetAndRedraw(T& field, const std::type_identity_t<T>& to) {
    if (!(field == to)) {
      field = to;
      MarkForRedraw();
    }
  }
  bool touchTarget = true;
  // The colours at its top and bottom edges. A transparent `lower` means the same colour as at the top.
  Color Top() const { return overrideColor.value_or(color) * multiplier; }
  Color Bottom(Color lower) const { return overrideColor ? Top() : (lower.a > 0 ? lower : color) * multiplier; }

 private:
  Color color{1, 1, 1, 1};
  Color multiplier{1, 1, 1, 1};
  std::optional<Color> overrideColor;
  Ref<Material> material;
  Owned<Material> ownMaterial;
  ShaderName shader;
  bool needsRedraw = true;
  struct {  // the last result of MeshFor, and what it depends on
    ElementMesh mesh;
    DrawContext context;
    Box box;
    int atlasVersion = 0;  // of the painter
  } cached;
};

// Changes the vertices of its object's graphic before they are drawn: gradients, sheens. Several effects run in component order.
class MeshEffect : public RectPart {
 public:
  virtual void Modify(ElementMesh& mesh, Box box, const DrawContext& context) = 0;
  void MarkForRedraw() {
    if (rect.parts.graphic) rect.parts.graphic->MarkForRedraw();
  }
  void AtEnable() override { MarkForRedraw(); }
  void AtDisable() override { MarkForRedraw(); }
};

ENUM(eFill, None, Horizontal, Vertical, Radial);

// A sprite, which code paints, by its name; or a plain box in one colour.
class Image : public Graphic {
 public:
  const std::string& Sprite() const { return sprite; }
  float FillAmount() const { return amount; }
  void SetSprite(const std::string& to);                // "" shows nothing
  void SetLower(Color to) { SetAndRedraw(lower, to); }  // colour at the bottom edge; transparent: the same as at the top
  // quarters: start of a radial fill in quarter turns, clockwise from the top
  void SetFill(eFill direction, bool backwards = false, int quarters = 0);
  void SetFillAmount(float to) { SetAndRedraw(amount, Clamp01(to)); }
  void SetHollow(bool to) { SetAndRedraw(hollow, to); }  // leaves out the middle of sprites whose corners keep their size
  Vector2 NativeSize() const override;
  void CopyLook(const Image& other);  // sprite and filling
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;

 private:
  SpriteName sprite = "shape/plain";
  Color lower{0, 0, 0, 0};
  eFill fill = eFill::None;
  float amount = 1;
  int quarters = 0;
  bool backwards = false;
  bool hollow = false;
};

// A texture, or a part of it.
class RawImage : public Graphic {
 public:
  Ref<Texture> GetTexture() const { return texture; }
  void SetTexture(Ref<Texture> to) { SetAndRedraw(texture, to); }  // null shows a plain box in its colour
  void SetPart(Vector4 to) { SetAndRedraw(part, to); }             // x, y, width, height as shares, from the bottom left
  Vector4 Part() const { return part; }
  Vector2 NativeSize() const override;
  Ref<Texture> OwnTexture() const override { return texture; }
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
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
    MarkForRedraw();
  }
  void SetThickness(float to) { SetAndRedraw(thickness, to); }
  void SetClosed(bool to) { SetAndRedraw(closed, to); }
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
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
  void SetText(const std::string& to) { SetTextProperty(text, to); }
  float FontSize() const { return size; }  // the maximum, if the text shrinks to fit
  void SetFontSize(float to) { SetTextProperty(size, to); }
  // minimum font size when shrinking to fit the rectangle; 0: doesn't shrink
  void SetSmallest(float to) { SetTextProperty(smallest, to); }
  void SetFont(eFont to) { SetTextProperty(font, to); }
  void SetBold(bool to) { SetTextProperty(bold, to); }
  eLetters Letters() const { return letters; }
  void SetLetters(eLetters to) { SetTextProperty(letters, to); }
  void SetWrap(bool to) { SetTextProperty(wrap, to); }
  void SetTags(bool to) { SetTextProperty(tags, to); }  // false: shows tags as text
  void SetAlign(Point to) { SetTextProperty(align, to); }
  void SetSpacing(float to) { SetTextProperty(spacing, to); }        // extra space between characters, as a share of the font size
  void SetLineHeight(float to) { SetTextProperty(lineHeight, to); }  // share of the font size
  void SetLower(Color to) { SetAndRedraw(lower, to); }               // colour at the bottom of capital letters, for a gradient
  void SetOutline(Color color, float width) {
    SetAndRedraw(outline, color);
    SetAndRedraw(outlineWidth, width);
  }
  void SetVisible(int characters) { SetAndRedraw(visible, characters); }  // number of visible characters, without tags

  const RichText& Layout() { return LayoutFor(rect.Size()); }       // for the current size
  int CharacterCount() { return int(Layout().characters.size()); }  // without tags
  Box CharacterBox(int index);                                      // relative to the pivot
  Vector2 PreferredSize() { return {Measure(0), Measure(1)}; }
  bool HasAllCharacters(std::string_view of) const { return Fonts::HaveAll(font, bold, of); }

  float Measure(int axis) override;
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;
  void InvalidateRefs() override {
    ClearPart(rect.parts.measured, static_cast<Measured*>(this));
    Graphic::InvalidateRefs();
  }

 private:
  template <class T> void SetTextProperty(T& field, const std::type_identity_t<T>& to) {
    if (!(field == to)) {
      field = to;
      MarkForRedraw();
      rect.MarkLayout();
    }
  }
  const RichText& LayoutFor(Vector2 maxSize);
  std::string text;
  eFont font = eFont::Body;
  float size = 32;          // units; the maximum, if it shrinks to fit
  float smallest = 0;       // see SetSmallest
  float lineHeight = 1.3f;  // share of the font size
  float spacing = 0;        // see SetSpacing
  bool bold = false;
  bool wrap = true;
  bool tags = true;
  eLetters letters = eLetters::AsWritten;
  Point align{0, 1};
  Color lower{0, 0, 0, 0};
  Color outline{0, 0, 0, 1};
  float outlineWidth = 0;
  int visible = 1 << 30;
  struct CachedLayout {
    std::string text;
    std::string language;
    TextStyle style;
    Vector2 maxSize{-1};
    RichText layout;
  };
  std::array<CachedLayout, 3> cachedLayouts;  // measuring and drawing need layouts for different sizes
  size_t nextCachedLayout = 0;                // to be replaced next
};

// Clips its descendants to its rectangle, or to the shape of a sprite that fills it.
class Mask : public RectPart {
 public:
  Mask() { rect.parts.mask = this; }
  const std::string& Sprite() const { return sprite; }
  void SetSprite(const std::string& to) {  // masks by the sprite's alpha; "": clips to the axis-aligned rectangle
    sprite = to;
    ++RectTransform::changeCount;
  }
  bool ShowsGraphic() const { return showGraphic; }
  void Declare(Declaration& d) override;
  void AtEnable() override { ++RectTransform::changeCount; }
  void AtDisable() override { ++RectTransform::changeCount; }
  void InvalidateRefs() override {
    ClearPart(rect.parts.mask, this);
    RectPart::InvalidateRefs();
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
  void SetAlpha(float to) {                             // clamped: above 1, translucent elements would become too opaque
    to = Clamp01(to);
    if (alpha == to) return;
    alpha = to;
    ++RectTransform::changeCount;
  }
  void SetInteractable(bool to);
  void SetBlocksTouches(bool to) { blocksTouches = to; }
  void Declare(Declaration& d) override;
  void AtEnable() override { ++RectTransform::changeCount; }
  void AtDisable() override { ++RectTransform::changeCount; }
  void InvalidateRefs() override {
    ClearPart(rect.parts.group, this);
    RectPart::InvalidateRefs();
  }

 private:
  float alpha = 1;
  bool interactable = true;
  bool blocksTouches = true;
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
