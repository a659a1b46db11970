#pragma once
#include <array>
#include <optional>
#include "engine/interface/Layout.h"
#include "engine/interface/Pieces.h"
#include "engine/render/Material.h"
#include "engine/text/RichText.h"

namespace engine {

class Painter;

// Something to see in a rectangle. Later siblings lie on earlier ones, children on their parent.
class Graphic : public RectPart {
 public:
  Graphic() { rect.parts.graphic = this; }
  Colour Color() const { return color; }
  float Alpha() const { return color.a; }
  Colour Multiplier() const { return multiplier; }    // of its own colours, for effects that come and go
  bool IsTouchTarget() const { return touchTarget; }  // pointers stop at it, and what lies behind gets none
  Ref<Material> GetMaterial() const { return material; }
  void SetColor(Colour to) { SetAndDraw(color, to); }
  void SetAlpha(float to) { SetColor({color.r, color.g, color.b, to}); }
  void SetMultiplier(Colour to) { SetAndDraw(multiplier, to); }
  void SetInstead(std::optional<Colour> to) { SetAndDraw(instead, to); }  // shown in place of its own colours: pressed, disabled
  void SetTouchTarget(bool to) { touchTarget = to; }
  void SetMaterial(Ref<Material> to) { SetAndDraw(material, to); }  // its shader begins with interface.glsl; none: plain
  void SetShader(const std::string& name);                          // a material of its own, with that shader; "": plain
  virtual Vector2 NativeSize() const { return rect.Size(); }        // units
  void SetNativeSize() { rect.SetSize(NativeSize()); }

  virtual void Draw(Painter& painter, Box box, const Place& place) = 0;
  virtual Ref<Texture> OwnTexture() const { return nullptr; }
  void MarkDrawn() {  // what it looks like has changed
    stale = true;
    ++RectTransform::changes;
  }
  const Pieces& Drawn(Painter& painter, const Place& place);  // made only when something has changed

  void Declare(Declaration& d) override;
  void AtLoaded() override {
    SetShader(shader);
    MarkDrawn();
    RectPart::AtLoaded();
  }
  void AtEnable() override { MarkDrawn(); }
  void AtDisable() override { ++RectTransform::changes; }
  void Forget() override {
    Leave(rect.parts.graphic, this);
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
  Colour Top() const { return instead.value_or(color) * multiplier; }
  Colour Bottom(Colour lower) const { return instead ? Top() : (lower.a > 0 ? lower : color) * multiplier; }

 private:
  Colour color{1, 1, 1, 1}, multiplier{1, 1, 1, 1};
  std::optional<Colour> instead;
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

// Changes the corners of the graphic on its object before they are drawn: gradients, sheens. Several run in their order.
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

// A picture made by code, by its name; or a plain box in a colour.
class Image : public Graphic {
 public:
  const std::string& Sprite() const { return sprite; }
  float FillAmount() const { return amount; }
  void SetSprite(const std::string& to);               // "" shows nothing
  void SetLower(Colour to) { SetAndDraw(lower, to); }  // colour at the bottom edge; fully clear: the same as at the top
  void SetFill(eFill way, bool backwards = false, int quarters = 0);  // quarters: where a radial one begins, clockwise from the top
  void SetFillAmount(float to) { SetAndDraw(amount, Clamp01(to)); }
  void SetHollow(bool to) { SetAndDraw(hollow, to); }  // without its middle, when its corners keep their size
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
  void SetTexture(Ref<Texture> to) { SetAndDraw(texture, to); }  // none shows a plain box in its colour
  void SetPart(Vector4 to) { SetAndDraw(part, to); }             // x, y, width, height as shares, from the low left
  Vector4 Part() const { return part; }
  Vector2 NativeSize() const override;
  Ref<Texture> OwnTexture() const override { return texture; }
  void Draw(Painter& painter, Box box, const Place& place) override;
  void Declare(Declaration& d) override;

 private:
  Ref<Texture> texture;
  Vector4 part{0, 0, 1, 1};
};

// A line through points of its rectangle's space, around the pivot.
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

// A text with its tags, set in its rectangle. Measures are in units.
class TextLabel : public Graphic, public Measured {
 public:
  TextLabel() {
    touchTarget = false;
    rect.parts.measured = this;
  }
  const std::string& Text() const { return text; }
  void SetText(const std::string& to) { SetAndSet(text, to); }
  float FontSize() const { return size; }  // the largest one, when it shrinks to fit
  void SetFontSize(float to) { SetAndSet(size, to); }
  void SetSmallest(float to) { SetAndSet(smallest, to); }  // above 0: shrinks down to this to fit its rectangle
  void SetFont(eFont to) { SetAndSet(font, to); }
  void SetBold(bool to) { SetAndSet(bold, to); }
  eLetters Letters() const { return letters; }
  void SetLetters(eLetters to) { SetAndSet(letters, to); }
  void SetWrap(bool to) { SetAndSet(wrap, to); }
  void SetTags(bool to) { SetAndSet(tags, to); }  // false: shows them as they are written
  void SetAlign(Point to) { SetAndSet(align, to); }
  void SetSpacing(float to) { SetAndSet(spacing, to); }        // between characters, share of the size
  void SetLineHeight(float to) { SetAndSet(lineHeight, to); }  // share of the size
  void SetLower(Colour to) { SetAndDraw(lower, to); }          // second colour, at the foot of the capitals
  void SetOutline(Colour colour, float width) {
    SetAndDraw(outline, colour);
    SetAndDraw(outlineWidth, width);
  }
  void SetVisible(int characters) { SetAndDraw(visible, characters); }  // how many show, tags not counted

  const RichText& Laid() { return Lay(rect.Size()); }             // as it stands now
  int CharacterCount() { return int(Laid().characters.size()); }  // without tags
  Box CharacterBox(int index);                                    // in its rectangle's space
  Vector2 PreferredSize() { return {Measure(0), Measure(1)}; }
  bool HasAllCharacters(std::string_view of) const { return Fonts::HaveAll(font, bold, of); }

  float Measure(int axis) override;
  void Draw(Painter& painter, Box box, const Place& place) override;
  void Declare(Declaration& d) override;
  void Forget() override {
    Leave(rect.parts.measured, static_cast<Measured*>(this));
    Graphic::Forget();
  }

 private:
  template <class T> void SetAndSet(T& field, const std::type_identity_t<T>& to) {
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
  struct Kept {
    std::string text, language;
    TextStyle style;
    Vector2 room{-1};
    RichText laid;
  };
  std::array<Kept, 3> kept;  // measuring and drawing ask for different rooms
  size_t next = 0;
};

// Hides what lies outside its rectangle, or outside the shape of a picture that fills it.
class Mask : public RectPart {
 public:
  Mask() { rect.parts.mask = this; }
  const std::string& Sprite() const { return sprite; }
  void SetSprite(const std::string& to) {  // its alpha decides; "": the upright rectangle
    sprite = to;
    ++RectTransform::changes;
  }
  bool ShowsGraphic() const { return showGraphic; }
  void Declare(Declaration& d) override;
  void AtEnable() override { ++RectTransform::changes; }
  void AtDisable() override { ++RectTransform::changes; }
  void Forget() override {
    Leave(rect.parts.mask, this);
    RectPart::Forget();
  }

 private:
  SpriteName sprite;
  bool showGraphic = true;  // of its own object
};

// Fades all below it, and says whether it can be used.
class CanvasGroup : public RectPart {
 public:
  CanvasGroup() { rect.parts.group = this; }
  float Alpha() const { return alpha; }
  bool IsInteractable() const { return interactable; }
  bool BlocksTouches() const { return blocksTouches; }  // false: pointers go through all of it
  void SetAlpha(float to) {  // above 1 all that is half clear would be too strong
    to = Clamp01(to);
    if (std::exchange(alpha, to) != to) ++RectTransform::changes;
  }
  void SetInteractable(bool to);
  void SetBlocksTouches(bool to) { blocksTouches = to; }
  void Declare(Declaration& d) override;
  void AtEnable() override { ++RectTransform::changes; }
  void AtDisable() override { ++RectTransform::changes; }
  void Forget() override {
    Leave(rect.parts.group, this);
    RectPart::Forget();
  }

 private:
  float alpha = 1;
  bool interactable = true, blocksTouches = true;
};

// Hears when it can be used or no longer: by a group above it.
class Usable {
 public:
  virtual void AtUsableChanged() = 0;

 protected:
  ~Usable() = default;
};
bool IsUsable(const SceneObject& object);  // no group above it says otherwise

}  // namespace engine
