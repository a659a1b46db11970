#pragma once
#include <memory>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"

namespace engine {

class Camera;
struct SoftMask;

ENUM(eShape, Portrait, Landscape);

// The root of an interface: fits its units to the screen, and lays out and draws its descendants. World positions on it are screen
// pixels from the bottom left. A nested canvas can hide its part of the interface, or draw it in an order of its own.
class Canvas : public RectPart {
 public:
  Canvas();
  ~Canvas() override;
  float ScaleFactor() const;                 // pixels per unit
  Vector2 Pixels() const { return pixels; }  // its size on the screen; only valid for a root canvas
  static constexpr float fitWhole = -1;
  // Sets how many units the screen has, and so the size of everything.
  // reference: size of a portrait screen in units; the sides are swapped for landscape. match: which side determines the scale,
  // from 0 for the width to 1 for the height; fitWhole: the whole reference fits.
  void SetScaling(Vector2 reference, float match = fitWhole);

  int Order() const { return order; }
  void SetOrder(int to);           // sets the drawing order of a root canvas; higher ones are on top
  void DrawSeparately(int order);  // gives a nested canvas its own place in the drawing order of the root canvases
  void DrawWithParent();           // draws it together with its parent again
  bool IsSeparate() const { return sorts; }
  void SetCamera(Ref<Camera> to);  // paints onto the picture of this camera instead of the screen
  bool ReceivesTouches() const { return receivesTouches; }

  bool IsRoot() const { return !Outer(); }
  // True if `nested` is hidden or drawn separately, so that it isn't drawn or touched together with this canvas around it.
  bool Excludes(const Canvas& nested) const;
  Ref<Canvas> Outer() const;
  Ref<Canvas> Root() const;
  static std::vector<Canvas*> Layers();  // the visible root canvases and separate nested ones, topmost first
  static void UpdateAll();               // runs pending layouts at once; each frame does so by itself
  static Static<eShape> shape;           // shape of the screen; a square counts as landscape
  static Static<Event<>> laidOut;        // raised after the layout, before a new picture is drawn
  // Raised when all canvases have adapted to another screen size. Its argument is true if the shape has changed, too. Sizes and
  // positions are still the old ones: code that needs the new ones listens to laidOut.
  static Static<Event<bool>> resized;

  void Declare(Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override { RectTransform::MarkPictureChanged(); }
  void AtDisable() override { RectTransform::MarkPictureChanged(); }
  void InvalidateRefs() override {
    ClearPart(rect.parts.canvas, this);  // its RectTransform must not refer to a destroyed canvas
    RectPart::InvalidateRefs();
  }

 private:
  static void AdaptToScreen();  // adapts all canvases to a new screen size
  void FitToScreen();
  float ScaleFor(Vector2 size) const;  // size: in pixels

  // ---- painting: Paint calls UpdatePainting, which calls CollectAll if anything has changed, which calls Collect for each object
  class Layer;  // the overlay through which the display paints this canvas
  void Paint(int width, int height);
  void UpdatePainting(int width, int height);  // collects the elements again if anything has changed since the last time
  void CollectAll(int width, int height);
  void Collect(Painter& painter, RectTransform& node, DrawContext context, const SoftMask& softMask);

  Vector2 reference{1080, 1920};  // size of a portrait screen, in units
  Vector2 pixels{0};              // its size on the screen; 0: to be computed again
  float match = fitWhole;         // see SetScaling
  float scaleFactor = 1;          // pixels per unit
  int order = 0;
  bool sorts = false;  // true after DrawSeparately; called so in templates
  bool receivesTouches = true;
  std::unique_ptr<Layer> layer;
};

inline Ref<Canvas> CanvasOf(SceneObject& object) { return object.Get<Canvas>(Scope::Ancestors, Inactive::Include); }

}  // namespace engine
