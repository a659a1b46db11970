#pragma once
#include <optional>
#include <string>
#include "engine/interface/ElementMesh.h"
#include "engine/interface/Fields.h"
#include "engine/interface/RectTransform.h"
#include "engine/render/Material.h"

namespace engine {

class Painter;

// Base of visible elements. Later siblings are drawn over earlier ones, children over their parent.
class Graphic : public RectPart {
 public:
  Graphic() { rect.parts.graphic = this; }
  Color GetColor() const { return color; }
  float Alpha() const { return color.a; }             // without the multiplier and the groups around it
  Color Multiplier() const { return multiplier; }     // all colours of the element are multiplied by it, for temporary effects
  bool IsTouchTarget() const { return touchTarget; }  // receives pointer events instead of the elements behind it
  Ref<Material> GetMaterial() const { return material; }
  void SetColor(Color to) { SetAndRedraw(color, to); }
  void SetAlpha(float to) { SetColor({color.r, color.g, color.b, to}); }
  void SetMultiplier(Color to) { SetAndRedraw(multiplier, to); }
  // Sets a temporary colour in place of its own, for pressed or disabled elements.
  void SetOverrideColor(std::optional<Color> to) { SetAndRedraw(overrideColor, to); }
  void SetTouchTarget(bool to) { touchTarget = to; }
  // The material's shader has to begin with interface.glsl; null: the default shader.
  void SetMaterial(Ref<Material> to) { SetAndRedraw(material, to); }
  void SetShader(const std::string& name);                    // creates a material with that shader; "": the default shader
  virtual Vector2 NativeSize() const { return rect.Size(); }  // units
  void SetNativeSize() { rect.SetSize(NativeSize()); }

  virtual void Draw(Painter& painter, Box box, const DrawContext& context) = 0;
  virtual Ref<Texture> OwnTexture() const { return nullptr; }  // null: its pictures are in the painter's atlas
  void MarkForRedraw() {                                       // call this after each change of the appearance
    needsRedraw = true;
    RectTransform::MarkPictureChanged();
  }
  const ElementMesh& MeshFor(Painter& painter, const DrawContext& context);  // rebuilt only after changes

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
  Color TopColor() const { return overrideColor.value_or(color) * multiplier; }  // colour at its top edge
  // Colour at the bottom edge. lower: the element's colour for it; transparent: the same as at the top
  Color BottomColor(Color lower) const {
    if (overrideColor || lower.a <= 0) return TopColor();
    return lower * multiplier;
  }
  bool touchTarget = true;

 private:
  struct MeshInputs {  // what its mesh depends on, apart from its own fields
    DrawContext context;
    Box box;
    int atlasVersion = 0;  // version of the painter's picture atlas
    bool operator==(const MeshInputs&) const = default;
  };
  Color color{1, 1, 1, 1};
  Color multiplier{1, 1, 1, 1};
  std::optional<Color> overrideColor;
  Ref<Material> material;       // set by SetMaterial or SetShader; null: the default shader
  Owned<Material> ownMaterial;  // made by SetShader
  ShaderName shader;            // name of the shader that ownMaterial has, or will get in AtLoaded; "": none
  bool needsRedraw = true;
  ElementMesh mesh;       // the last result of MeshFor
  MeshInputs meshInputs;  // what `mesh` was made for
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
