#include "engine/interface/Canvas.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/interface/Painter.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/window/Screen.h"

namespace engine {

REGISTER(Canvas);

Static<eShape> Canvas::shape{eShape::Portrait};
Static<Event<>> Canvas::laidOut;
Static<Event<bool>> Canvas::resized;
static Static<Vector2> adaptedSize;  // screen size in pixels that canvases and templates have adapted to

// The overlay that the display paints for a root canvas, or for a nested one that is drawn separately. There are three kinds of
// lengths:
//   units, in which templates place elements
//   screen pixels: those of Screen, in which world positions are
//   painted pixels: those of the window. Screen may have fewer, so that the scene is drawn faster.
class Canvas::Layer : public Overlay {
 public:
  explicit Layer(Canvas& canvas) : canvas(canvas) {}
  void Paint(int width, int height) override { canvas.Paint(width, height); }
  bool IsShown() const override {
    return !canvas.IsDestroyed() && canvas.IsEnabled() && canvas.object->IsActive() && (canvas.IsSeparate() || canvas.IsRoot());
  }
  std::vector<Box> ChangedAreas(int width, int height) override {
    try {
      canvas.UpdatePainting(width, height);
    } catch (...) {
      return Overlay::ChangedAreas(width, height);  // Paint throws the same exception again, and it is reported there
    }
    return painting.ChangedAreas();
  }
  Affine ToPainted() const { return {{interfaceScale, 0}, {0, interfaceScale}, {0, 0}}; }  // from screen pixels
  Canvas& canvas;
  Painting painting;
  uint64_t paintedChanges = 0;  // value of RectTransform::ChangeCount() when `painting` was collected
  float interfaceScale = 1;     // painted pixels per screen pixel
};

Canvas::Canvas() : layer(std::make_unique<Layer>(*this)) {
  rect.parts.canvas = this;
  LiveInstances<Canvas>().push_back(this);
}
Canvas::~Canvas() { std::erase(LiveInstances<Canvas>(), this); }

void Canvas::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(reference);
  FIELD(match);
  FIELD(order);
  FIELD(sorts);
  FIELD(receivesTouches);
}

bool Canvas::Excludes(const Canvas& nested) const {
  const bool isDisabled = !nested.IsEnabled();
  return &nested != this && (isDisabled || nested.IsSeparate());
}

Ref<Canvas> Canvas::Outer() const { return object->Parent() ? CanvasOf(*object->Parent()) : nullptr; }
Ref<Canvas> Canvas::Root() const {
  const Canvas* top = this;
  while (Ref<Canvas> outer = top->Outer()) top = outer.Get();
  return const_cast<Canvas*>(top);
}
float Canvas::ScaleFactor() const { return Root()->scaleFactor; }

void Canvas::SetScaling(Vector2 to, float newMatch) {
  reference = to;
  match = newMatch;
  pixels = Vector2(0);  // makes FitToScreen fit the canvas again
  if (IsRoot()) FitToScreen();
}
void Canvas::SetOrder(int to) {
  order = to;
  layer->order = to;
}
void Canvas::DrawSeparately(int newOrder) {
  sorts = true;
  SetOrder(newOrder);
  RectTransform::MarkPictureChanged();
}
void Canvas::DrawWithParent() {
  sorts = false;
  RectTransform::MarkPictureChanged();
}
void Canvas::SetCamera(Ref<Camera> to) {
  layer->camera = to;
  pixels = Vector2(0);  // makes the next update fit the canvas to the camera's picture
}

// ---- size

void Canvas::AtCreation() {
  SetOrder(order);
  AdaptToScreen();
  if (IsRoot()) FitToScreen();
}

static std::vector<Ref<Canvas>> ActiveRoots() {
  std::vector<Ref<Canvas>> roots;
  for (Canvas* canvas : LiveInstances<Canvas>())
    if (!canvas->IsDestroyed() && canvas->object->IsActive() && canvas->IsRoot()) roots.emplace_back(canvas);
  return roots;
}

void Canvas::AdaptToScreen() {
  const Vector2 size(Screen::Width(), Screen::Height());
  if (size.x <= 0 || size.y <= 0 || size == adaptedSize) return;
  adaptedSize = size;
  const eShape newShape = size.x < size.y ? eShape::Portrait : eShape::Landscape;
  const bool isTurned = shape != newShape;
  shape = newShape;
  for (auto& canvas : ActiveRoots()) canvas->FitToScreen();
  resized(isTurned);
}

float Canvas::ScaleFor(Vector2 size) const {
  const bool isLandscape = size.x >= size.y;
  const Vector2 scales = size / (isLandscape ? Vector2(reference.y, reference.x) : reference);
  if (match == fitWhole) return std::min(scales.x, scales.y);
  // Interpolates the logarithms of the scales, so that the middle between 1/2 and 2 is 1, not 1.25.
  return std::exp2(Lerp(std::log2(scales.x), std::log2(scales.y), match));
}

void Canvas::FitToScreen() {
  const Camera* camera = layer->camera.Get();
  const Vector2 size = camera ? Vector2(camera->PixelWidth(), camera->PixelHeight()) : Vector2(Screen::Width(), Screen::Height());
  if (size == pixels || size.x <= 0 || size.y <= 0) return;
  pixels = size;
  scaleFactor = ScaleFor(size);
  // The canvas is anchored to the bottom left of the screen, with its pivot in the middle.
  rect.SetPlace(
      {.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {.5f, .5f}, .position = size / 2.f, .size = size / scaleFactor});
  rect.SetLocalScale(scaleFactor);
  // A root canvas may have a parent in the scene, whose position must not move it.
  rect.SetPosition(Vector3(size / 2.f, 0));
}

void Canvas::UpdateAll() {
  AdaptToScreen();
  for (auto& canvas : ActiveRoots()) {
    if (!canvas) continue;  // destroyed by the layout of another canvas
    canvas->FitToScreen();
    constexpr int maxPasses = 3;  // a layout may change earlier objects; limited, in case two of them keep changing each other
    for (int pass = 0; pass < maxPasses && canvas->rect.needsLayout; ++pass) LayOutChanged(canvas->rect);
  }
}
// Lays out all canvases. Raises laidOut if anything has changed since the last frame.
static void LayOutCanvases() {
  static uint64_t laidOutChanges = 0;
  Canvas::UpdateAll();
  if (laidOutChanges == RectTransform::ChangeCount()) return;
  Canvas::laidOut();
  Canvas::UpdateAll();                            // the listeners may have changed sizes
  laidOutChanges = RectTransform::ChangeCount();  // includes the changes by listeners
}
static const AtStartup registerStage([] { stages[int(Stage::Layout)] = &LayOutCanvases; });

std::vector<Canvas*> Canvas::Layers() {
  std::vector<Canvas*> layers;
  const auto& all = LiveInstances<Canvas>();
  for (size_t i = all.size(); i-- > 0;)  // backwards: among canvases with the same order, the latest is on top
    if (all[i]->layer->IsShown()) layers.push_back(all[i]);
  std::ranges::stable_sort(layers, std::greater(), &Canvas::order);
  return layers;
}

// ---- drawing

// Restricts the elements below a mask: by the clipping rectangle if that suffices, otherwise by a soft mask. Returns false if none
// of them is visible.
static bool ApplyMask(Painter& painter, const Mask& mask, Box bounds, DrawContext& context, SoftMask& softMask) {
  const bool isRectangle = mask.Sprite().empty() && context.toPixels.IsAxisAligned();
  if (!isRectangle) {
    softMask = painter.CreateMask(mask.Sprite().empty() ? "shape/plain" : mask.Sprite(), bounds, context);
    return true;
  }
  const Vector2 a = context.toPixels(bounds.min), b = context.toPixels(bounds.max);
  context.clip = context.clip.Intersection({glm::min(a, b), glm::max(a, b)});
  return context.clip.min.x < context.clip.max.x && context.clip.min.y < context.clip.max.y;
}

// Adds the elements of this object and its descendants to the painting, from back to front.
void Canvas::Collect(Painter& painter, RectTransform& node, DrawContext context, const SoftMask& outer) {
  const auto& parts = node.parts;  // the canvas, group, mask and graphic of this object
  if (parts.canvas && Excludes(*parts.canvas)) return;
  if (parts.group && parts.group->IsEnabled()) context.alpha *= parts.group->Alpha();
  if (context.alpha <= 0) return;
  context.toPixels = layer->ToPainted() * node.ToScreen();
  if (context.toPixels.x == Vector2(0) && context.toPixels.y == Vector2(0)) return;  // scaled to zero

  const Mask* mask = parts.mask && parts.mask->IsEnabled() ? parts.mask : nullptr;
  if (parts.graphic && parts.graphic->IsEnabled() && (!mask || mask->ShowsGraphic())) {
    const ElementMesh& mesh = parts.graphic->MeshFor(painter, context);
    const Ref<Texture> ownTexture = parts.graphic->OwnTexture();
    layer->painting.Add(mesh, {ownTexture ? ownTexture : mesh.ownTexture, parts.graphic->GetMaterial(), outer});
  }

  SoftMask softMask = outer;  // for the descendants; ApplyMask may replace it
  if (mask && !ApplyMask(painter, *mask, node.Rect(), context, softMask)) return;
  for (auto& child : node.object->Children())
    if (auto* childNode = ShownRect(*child)) Collect(painter, *childNode, context, softMask);
}

// Collects all elements of the canvas, to paint them in a picture of this size. width, height: pixels
void Canvas::CollectAll(int width, int height) {
  Painting& painting = layer->painting;
  layer->paintedChanges = RectTransform::ChangeCount();
  painting.Begin();
  const DrawContext context{.toPixels = {},  // set by Collect for each element
      .clip = {{0, 0}, {float(width), float(height)}},
      .alpha = InheritedAlpha(object->Parent()),  // a separate layer also fades with its ancestors
      .scale = ScaleFactor() * layer->interfaceScale};
  Collect(Painter::Get(), rect, context, {});
}

void Canvas::UpdatePainting(int width, int height) {
  const float interfaceScale = layer->camera ? 1 : Screen::InterfaceScale();
  const bool isCurrent = layer->paintedChanges == RectTransform::ChangeCount() && layer->interfaceScale == interfaceScale &&
      layer->painting.IsUploaded();
  layer->interfaceScale = interfaceScale;
  PictureAtlas& atlas = Painter::Get().Atlas();
  if (!isCurrent && !atlas.IsFull()) CollectAll(width, height);  // may fill the atlas
  if (!atlas.IsFull()) return;

  // The atlas is full, so some pictures are missing. It is cleared, and everything that is still shown is painted again.
  atlas.Clear();
  RectTransform::MarkPictureChanged();  // rebuilds the other canvases, too
  CollectAll(width, height);
}

void Canvas::Paint(int width, int height) {
  UpdatePainting(width, height);
  layer->painting.MarkShown();
  Painter::Get().Draw(layer->painting, width, height);
}

}  // namespace engine
