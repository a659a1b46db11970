#include "engine/interface/Canvas.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/interface/CanvasLayer.h"
#include "engine/render/Camera.h"
#include "engine/window/Screen.h"

namespace engine {

REGISTER(Canvas);

Static<eShape> Canvas::shape{eShape::Portrait};
Static<Event<>> Canvas::laidOut;
Static<Event<bool>> Canvas::resized;
static Static<Vector2> adaptedSize;  // screen size in pixels that canvases and templates have adapted to

Canvas::Canvas() : layer(std::make_unique<CanvasLayer>(*this)) {
  rect.parts.canvas = this;
  LiveInstances<Canvas>().push_back(this);
}
Canvas::~Canvas() { std::erase(LiveInstances<Canvas>(), this); }

void Canvas::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("order", layer->order);
  d.Field("sorts", isSeparate);
  FIELD(receivesTouches);
}

void Canvas::AtCreation() {
  AdaptToScreen();
  if (IsRoot()) FitToScreen();
}

// ---- nested canvases and the drawing order

Ref<Canvas> Canvas::Outer() const { return object->Parent() ? CanvasOf(*object->Parent()) : nullptr; }

bool Canvas::Excludes(const Canvas& nested) const {
  const bool isHidden = !nested.IsEnabled();
  return &nested != this && (isHidden || nested.isSeparate);
}

int Canvas::Order() const { return layer->order; }
void Canvas::SetOrder(int to) { layer->order = to; }

void Canvas::DrawSeparately(int order) {
  isSeparate = true;
  SetOrder(order);
  RectTransform::MarkPictureChanged();
}
void Canvas::DrawWithParent() {
  isSeparate = false;
  RectTransform::MarkPictureChanged();
}

void Canvas::SetCamera(Ref<Camera> to) { layer->camera = to; }

std::vector<Canvas*> Canvas::Layers() {
  std::vector<Canvas*> layers;
  const auto& all = LiveInstances<Canvas>();
  for (size_t i = all.size(); i-- > 0;)  // backwards: among canvases with the same order, the latest is on top
    if (all[i]->layer->IsShown()) layers.push_back(all[i]);
  std::ranges::stable_sort(layers, std::greater(), &Canvas::Order);
  return layers;
}

// ---- size

void Canvas::SetScaling(Vector2 newPortraitSize, std::optional<float> newMatch) {
  portraitSize = newPortraitSize;
  match = newMatch;
  pixels = Vector2(0);  // makes FitToScreen compute the scale again
  if (IsRoot()) FitToScreen();
}

float Canvas::ScaleFactor() const {
  const Ref<Canvas> outer = Outer();
  return outer ? outer->ScaleFactor() : scaleFactor;
}

float Canvas::ScaleFor(Vector2 size) const {
  const bool isLandscape = size.x >= size.y;
  const Vector2 scales = size / (isLandscape ? Vector2(portraitSize.y, portraitSize.x) : portraitSize);
  if (!match) return std::min(scales.x, scales.y);
  // Interpolates the logarithms of the scales, so that the middle between 1/2 and 2 is 1, not 1.25.
  return std::exp2(Lerp(std::log2(scales.x), std::log2(scales.y), *match));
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
  // A root canvas may have a parent in the scene. The parent's position must not move the canvas.
  rect.SetPosition(Vector3(size / 2.f, 0));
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

// ---- layout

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
  static uint64_t laidOutChanges = 0;  // value of RectTransform::ChangeCount() at the end of the last call
  Canvas::UpdateAll();
  if (laidOutChanges == RectTransform::ChangeCount()) return;
  Canvas::laidOut();
  Canvas::UpdateAll();  // the listeners may have changed sizes
  laidOutChanges = RectTransform::ChangeCount();
}
static const AtStartup registerStage([] { stages[int(Stage::Layout)] = &LayOutCanvases; });

}  // namespace engine
