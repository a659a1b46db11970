#pragma once
#include <memory>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"

namespace engine {

class Camera;
struct Stencil;

ENUM(eShape, Portrait, Landscape);

// The root of an interface: fits its units to the screen, lays out and draws what stands below it. On it, a world position
// is a pixel of the screen from the bottom left. A canvas below another one can switch its part off, and give it an order
// of its own.
class Canvas : public RectPart {
 public:
  Canvas();
  ~Canvas() override;
  float ScaleFactor() const;                 // pixels to a unit
  Vector2 Pixels() const { return pixels; }  // of the root
  // Units of a portrait screen; turned for a landscape one. Match: which side decides, 0 the width to 1 the height; below 0
  // the whole reference fits.
  void SetScaling(Vector2 reference, float match = -1);

  int Order() const { return order; }
  bool IsSorting() const { return sorts; }
  void SetOrder(int to);                 // of a root; higher ones lie on top
  void SetSorting(bool own, int order);  // below another canvas: drawn apart from it, in an order of its own
  void SetCamera(Ref<Camera> to);        // paints over what this camera draws, instead of over the screen
  bool ReceivesTouches() const { return receivesTouches; }
  void SetReceivesTouches(bool to) { receivesTouches = to; }

  bool IsRoot() const { return !Outer(); }
  Ref<Canvas> Outer() const;
  Ref<Canvas> Root() const;
  static std::vector<Canvas*> Layers();  // that are drawn apart, topmost first
  static void UpdateAll();               // lays out whatever asked for it, now; each frame does so by itself
  static Static<eShape> shape;           // of the screen; a square counts as landscape
  static Static<Event<>> LaidOut;        // before each new picture
  // The canvases have taken another screen (true: of the other shape). For what templates say alone: whoever places things by
  // hand is told once all have followed and are laid out.
  static Static<Event<bool>> TemplatesFollow;

  void Declare(Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override { ++RectTransform::changes; }
  void AtDisable() override { ++RectTransform::changes; }
  void Forget() override {
    Leave(rect.parts.canvas, this);
    RectPart::Forget();
  }
  int pieces = 0;  // triangles of its last picture

 private:
  class Layer;
  static void TakeScreen();
  void FitScreen();
  void Refresh(int width, int height);  // the painting, when anything may have changed
  void Paint(int width, int height);
  void Collect(Painter& painter, RectTransform& below, Place place, const Stencil& stencil);
  Vector2 reference{1080, 1920}, pixels{0};
  float match = -1, scaleFactor = 1;
  int order = 0;
  bool sorts = false, receivesTouches = true;
  std::unique_ptr<Layer> layer;
};

inline Ref<Canvas> CanvasOf(SceneObject& object) { return object.Get<Canvas>(Reach::Above, true); }

// Texts that don't fit their rectangle, or run into another text under the same parent: a line for each.
std::vector<std::string> FindCrowdedTexts(SceneObject& root);

}  // namespace engine
