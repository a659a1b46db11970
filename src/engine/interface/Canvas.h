#pragma once
#include <memory>
#include <optional>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"

namespace engine {

class Camera;
class CanvasLayer;

ENUM(eShape, Portrait, Landscape);

// The root of an interface: fits its units to the screen, and lays out and draws its descendants. World positions on it are screen
// pixels from the bottom left. A nested canvas can hide its part of the interface, or draw it in an order of its own.
class Canvas : public RectPart {
 public:
  Canvas();
  ~Canvas() override;

  // ---- size
  // Sets how many units the screen has, and so the size of everything. portraitSize: size of a portrait screen in units; the sides
  // are swapped for landscape. match: which side determines the scale, from 0 for the width to 1 for the height; empty: the one
  // that lets the whole size fit
  void SetScaling(Vector2 portraitSize, std::optional<float> match = {});
  float ScaleFactor() const;                 // pixels per unit
  Vector2 Pixels() const { return pixels; }  // its size on the screen; only valid for a root canvas

  // ---- drawing order
  // A layer has a place of its own in the drawing order: a root canvas, or a nested one that is drawn separately.
  bool IsLayer() const { return isSeparate || IsRoot(); }
  int Order() const;
  void SetOrder(int to);           // layers with a higher order are drawn over the others
  void DrawSeparately(int order);  // makes a nested canvas a layer
  void DrawWithParent();           // reverts DrawSeparately
  void SetCamera(Ref<Camera> to);  // paints onto the picture of this camera instead of the screen

  // ---- nested canvases
  bool IsRoot() const { return !Outer(); }
  Ref<Canvas> Outer() const;  // the nearest canvas around it
  // True if `nested` is hidden or drawn separately, so that it isn't drawn or touched together with this canvas around it.
  bool Excludes(const Canvas& nested) const;
  bool ReceivesTouches() const { return receivesTouches; }

  // ---- all canvases
  static std::vector<Canvas*> Layers();  // the visible layers, topmost first
  static void UpdateAll();               // runs pending layouts at once; each frame does so by itself
  static Static<eShape> shape;           // shape of the screen; a square counts as landscape
  static Static<Event<>> laidOut;        // raised after the layout, before a new picture is drawn
  // Raised when all canvases have adapted to another screen size. Its argument is true if the shape has changed, too. Sizes and
  // positions aren't updated yet: code that needs the new values listens to laidOut.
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
  static void AdaptToScreen();         // adapts all canvases to a new screen size
  void FitToScreen();                  // does nothing if the size is still the same
  float ScaleFor(Vector2 size) const;  // size: in pixels

  Vector2 portraitSize{1080, 1920};  // units
  std::optional<float> match;        // see SetScaling
  Vector2 pixels{0};                 // its size on the screen; 0: not fitted to the screen yet
  float scaleFactor = 1;             // pixels per unit
  bool isSeparate = false;           // true after DrawSeparately
  bool receivesTouches = true;
  std::unique_ptr<CanvasLayer> layer;
};

inline Ref<Canvas> CanvasOf(SceneObject& object) { return object.Get<Canvas>(Scope::Ancestors, Inactive::Include); }

}  // namespace engine
