#pragma once
#include <optional>
#include <string>
#include "engine/interface/ElementMesh.h"
#include "engine/interface/Fields.h"
#include "engine/interface/RectTransform.h"
#include "engine/render/Material.h"

namespace engine {

class Painter;
class PictureAtlas;

// Base of visible elements. Later siblings are drawn over earlier ones, children over their parent.
class Graphic : public RectPart {
 public:
  Graphic() { rect.parts.graphic = this; }

  // ---- colour
  Color GetColor() const { return color; }
  void SetColor(Color to) { SetAndRedraw(color, to); }
  float Alpha() const { return color.a; }  // without the multiplier and the groups around the element
  void SetAlpha(float to) { SetColor({color.r, color.g, color.b, to}); }
  Color Multiplier() const { return multiplier; }
  void SetMultiplier(Color to) { SetAndRedraw(multiplier, to); }  // multiplies all colours of the element, for temporary effects
  // Sets a temporary colour in place of the element's own, for pressed or disabled elements; empty: ends it.
  void SetOverrideColor(std::optional<Color> to) { SetAndRedraw(overrideColor, to); }

  // ---- material. Its shader has to begin with interface.glsl. null: the default shader
  Ref<Material> GetMaterial() const { return material; }
  void SetMaterial(Ref<Material> to) { SetAndRedraw(material, to); }
  void SetShader(const std::string& name);  // creates a material with this shader for the element; "": the default shader

  // ---- touches
  bool IsTouchTarget() const { return touchTarget; }  // receives pointer events instead of the elements behind it
  void SetTouchTarget(bool to) { touchTarget = to; }

  // ---- size in units
  virtual Vector2 NativeSize() const { return rect.Size(); }  // size of the picture that the element shows
  void SetNativeSize() { rect.SetSize(NativeSize()); }

  // ---- drawing
  void MarkForRedraw() {  // subclasses call this after each change of the appearance
    needsRedraw = true;
    RectTransform::MarkPictureChanged();
  }
  virtual void Draw(Painter& painter, Box box, const DrawContext& context) = 0;  // box: the element's rectangle
  // Returns the element's triangles. They are only built again if the element or its context has changed.
  const ElementMesh& MeshFor(PictureAtlas& atlas, const DrawContext& context);

  void Declare(Declaration& d) override;
  void AtLoaded() override {
    SetShader(shader);
    MarkForRedraw();
    RectPart::AtLoaded();
  }
  void AtEnable() override { MarkForRedraw(); }
  void AtDisable() override { RectTransform::MarkPictureChanged(); }
  void InvalidateRefs() override {
    ClearPart(rect.parts.graphic, this);
    RectPart::InvalidateRefs();
  }

 protected:
  // Returns true if the value has changed.
  template <class T> bool SetAndRedraw(T& field, const std::type_identity_t<T>& to) {
    if (field == to) return false;
    field = to;
    MarkForRedraw();
    return true;
  }
  // The colours at the element's top and bottom edges. lower: its own colour at the bottom; transparent: the same as at the top
  Color TopColor() const { return overrideColor.value_or(color) * multiplier; }
  Color BottomColor(Color lower) const { return overrideColor || lower.a <= 0 ? TopColor() : lower * multiplier; }

  bool touchTarget = true;

 private:
  Color color{1, 1, 1, 1};
  Color multiplier{1, 1, 1, 1};
  std::optional<Color> overrideColor;
  Ref<Material> material;       // set by SetMaterial or SetShader
  Owned<Material> ownMaterial;  // created by SetShader
  ShaderName shader;            // the last argument of SetShader, or the name in the template

  void BuildMesh(PictureAtlas& atlas, const DrawContext& context, const Box& box);

  struct MeshInputs {  // what the mesh depends on, apart from the fields of the element
    DrawContext context;
    Box box;
    int atlasVersion = 0;
    bool operator==(const MeshInputs&) const = default;
  };
  ElementMesh mesh;         // the last result of MeshFor
  MeshInputs meshInputs;    // what `mesh` was built for
  bool needsRedraw = true;  // the element has changed since `mesh` was built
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

}  // namespace engine
