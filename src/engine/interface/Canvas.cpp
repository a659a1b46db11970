#include "engine/interface/Canvas.h"
#include "engine/core/Frame.h"
#include "engine/core/Living.h"
#include "engine/core/Register.h"
#include "engine/interface/Painter.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/window/Screen.h"

namespace engine {

REGISTER(Canvas);

Static<eShape> Canvas::shape{eShape::Portrait};
Static<Event<>> Canvas::LaidOut;
Static<Event<bool>> Canvas::TemplatesFollow;
static Static<Vector2> adaptedSize;  // screen size in pixels that canvases and templates have adapted to

// The overlay that the display paints for a canvas that is drawn separately.
class Canvas::Layer : public Overlay {
 public:
  explicit Layer(Canvas& canvas) : canvas(canvas) {}
  void Paint(int width, int height) override { canvas.Paint(width, height); }
  bool IsShown() const override {
    return !canvas.IsGone() && canvas.IsEnabled() && canvas.object->IsActive() && (canvas.sorts || canvas.IsRoot());
  }
  std::vector<Vector4> Changed(int width, int height) override {
    try {
      canvas.Refresh(width, height);
    } catch (...) {
      return Overlay::Changed(width, height);  // painting reports the error
    }
    return painting.Changed();
  }
  Canvas& canvas;
  Painting painting;
  uint64_t paintedChanges = 0;  // value of RectTransform::changes in the current painting
  float fineness = 1;           // painted pixels per canvas pixel
};

Canvas::Canvas() : layer(std::make_unique<Layer>(*this)) {
  rect.parts.canvas = this;
  Living<Canvas>().push_back(this);
}
Canvas::~Canvas() { std::erase(Living<Canvas>(), this); }

void Canvas::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(reference);
  FIELD(match);
  FIELD(order);
  FIELD(sorts);
  FIELD(receivesTouches);
}

Ref<Canvas> Canvas::Outer() const { return object->Parent() ? CanvasOf(*object->Parent()) : nullptr; }
Ref<Canvas> Canvas::Root() const {
  const Canvas* top = this;
  while (Ref<Canvas> outer = top->Outer()) top = outer.Get();
  return const_cast<Canvas*>(top);
}
float Canvas::ScaleFactor() const { return Root()->scaleFactor; }

void Canvas::SetScaling(Vector2 to, float by) {
  reference = to;
  match = by;
  pixels = Vector2(0);
  if (IsRoot()) FitScreen();
}
void Canvas::SetOrder(int to) { order = layer->order = to; }
void Canvas::SetSorting(bool own, int to) {
  sorts = own;
  SetOrder(to);
  ++RectTransform::changes;
}
void Canvas::SetCamera(Ref<Camera> to) {
  layer->camera = to;
  pixels = Vector2(0);
}

// ---- size

void Canvas::AtCreation() {
  SetOrder(order);
  TakeScreen();
  if (IsRoot()) FitScreen();
}

static std::vector<Ref<Canvas>> ActiveRoots() {
  std::vector<Ref<Canvas>> roots;
  for (Canvas* canvas : Living<Canvas>())
    if (!canvas->IsGone() && canvas->object->IsActive() && canvas->IsRoot()) roots.emplace_back(canvas);
  return roots;
}

void Canvas::TakeScreen() {
  const Vector2 now(Screen::Width(), Screen::Height());
  if (now.x <= 0 || now.y <= 0 || std::exchange<Vector2>(adaptedSize, now) == now) return;
  const eShape held = now.x < now.y ? eShape::Portrait : eShape::Landscape;
  const bool isTurned = std::exchange(shape.value, held) != held;
  for (auto& canvas : ActiveRoots()) canvas->FitScreen();
  TemplatesFollow(isTurned);
}

void Canvas::FitScreen() {
  const Camera* camera = layer->camera.Get();
  const Vector2 now = camera ? Vector2(camera->PixelWidth(), camera->PixelHeight()) : Vector2(Screen::Width(), Screen::Height());
  if (now == pixels || now.x <= 0 || now.y <= 0) return;
  pixels = now;
  const bool wide = now.x >= now.y;
  const Vector2 shares = now / (wide ? Vector2(reference.y, reference.x) : reference);
  scaleFactor = match < 0 ? std::min(shares.x, shares.y) : std::exp2(Lerp(std::log2(shares.x), std::log2(shares.y), match));
  rect.SetPlace({{0, 0}, {0, 0}, {.5f, .5f}, now / 2.f, now / scaleFactor});
  rect.SetLocalScale(scaleFactor);
  rect.SetPosition(Vector3(now / 2.f, 0));  // regardless of its parent
}

void Canvas::UpdateAll() {
  TakeScreen();
  for (auto& canvas : ActiveRoots()) {
    if (!canvas) continue;  // destroyed by the layout of another canvas
    canvas->FitScreen();
    for (int pass = 0; pass < 3 && canvas->rect.layoutDue; ++pass) LayOut(canvas->rect);
  }
}
static uint64_t laidOutChanges = 0;
static const bool isLaidOut = (
    stages[int(Stage::Layout)] =
        [] {
          Canvas::UpdateAll();
          if (laidOutChanges == RectTransform::changes) return;
          Canvas::LaidOut();
          Canvas::UpdateAll();
          laidOutChanges = RectTransform::changes;
        },
    true);

std::vector<Canvas*> Canvas::Layers() {
  std::vector<Canvas*> layers;
  for (size_t i = Living<Canvas>().size(); i-- > 0;)
    if (Living<Canvas>()[i]->layer->IsShown()) layers.push_back(Living<Canvas>()[i]);
  std::stable_sort(layers.begin(), layers.end(), [](Canvas* a, Canvas* b) { return a->order > b->order; });
  return layers;
}

// ---- drawing

void Canvas::Collect(Painter& painter, RectTransform& below, Place place, const Stencil& outer) {
  const auto& parts = below.parts;
  if (parts.canvas && parts.canvas != this && (!parts.canvas->IsEnabled() || parts.canvas->sorts)) return;
  if (parts.group && parts.group->IsEnabled()) place.alpha *= parts.group->Alpha();
  if (place.alpha <= 0) return;
  place.toPixels = Affine({layer->fineness, 0}, {0, layer->fineness}, {0, 0}) * below.ToScreen();
  if (place.toPixels.x == Vector2(0) && place.toPixels.y == Vector2(0)) return;  // scaled to zero
  Stencil stencil = outer;
  const Mask* mask = parts.mask && parts.mask->IsEnabled() ? parts.mask : nullptr;
  if (parts.graphic && parts.graphic->IsEnabled() && (!mask || mask->ShowsGraphic())) {
    const Pieces& pieces = parts.graphic->Drawn(painter, place);
    const Ref<Texture> own = parts.graphic->OwnTexture();
    layer->painting.Add(pieces, {own ? own : painter.TextureOf(pieces), parts.graphic->GetMaterial(), stencil});
  }
  if (mask) {
    const Box box = below.Rect();
    if (mask->Sprite().empty() && place.toPixels.IsUpright()) {
      const Vector2 a = place.toPixels(box.min), b = place.toPixels(box.max);
      place.clip = place.clip.Common({glm::min(a, b), glm::max(a, b)});
      if (place.clip.min.x >= place.clip.max.x || place.clip.min.y >= place.clip.max.y) return;
    } else stencil = painter.Mask(mask->Sprite().empty() ? "shape/plain" : mask->Sprite(), box, place);
  }
  for (auto& child : below.object->Children())
    if (auto* next = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr)
      Collect(painter, *next, place, stencil);
}

// Product of the alpha values of all groups around an object.
static float InheritedAlpha(Ref<SceneObject> object) {
  float alpha = 1;
  for (; object; object = object->Parent())
    if (auto* r = dynamic_cast<RectTransform*>(object->Transform().Get()))
      if (r->parts.group && r->parts.group->IsEnabled()) alpha *= r->parts.group->Alpha();
  return alpha;
}

void Canvas::Refresh(int width, int height) {
  Painter& painter = Painter::Get();
  Painting& painting = layer->painting;
  const float fineness = layer->camera ? 1 : Screen::Fineness();
  if (std::exchange(layer->fineness, fineness) != fineness) layer->paintedChanges = 0;
  for (int attempt = 0;
       attempt < 2 && (layer->paintedChanges != RectTransform::changes || painter.IsFull() || !painting.IsOnCard()); ++attempt) {
    if (painter.IsFull()) {
      painter.MakeRoom();
      ++RectTransform::changes;
    }
    layer->paintedChanges = RectTransform::changes;
    painting.Begin();
    // A separate layer also fades with its ancestors.
    Collect(painter, rect,
        {{}, {{0, 0}, {float(width), float(height)}}, InheritedAlpha(object->Parent()), ScaleFactor() * fineness}, {});
    pieces = painting.Triangles();
    if (!painter.IsFull()) break;
  }
}

void Canvas::Paint(int width, int height) {
  Refresh(width, height);
  layer->painting.Remember();
  Painter::Get().Show(layer->painting, width, height);
}

// ---- checking

std::vector<std::string> FindCrowdedTexts(SceneObject& root) {
  struct Shown {
    TextLabel* label;
    Box ink;
  };
  std::vector<Shown> shown;
  std::vector<std::string> faults;
  for (auto& label : root.All<TextLabel>(Reach::Below)) {
    if (label->Text().empty() || label->Alpha() * InheritedAlpha(label->object) <= 0) continue;
    const RichText& laid = label->Laid();
    if (!laid.fits) faults.push_back(label->object->Path() + ": \"" + label->Text() + "\" is too long");
    const Box box = label->rect.Rect();
    const Vector2 start(box.min.x, box.max.y);
    const Affine m = label->rect.ToScreen();
    shown.push_back({label.Get(), {m(start + laid.ink.min), m(start + laid.ink.max)}});
  }
  for (size_t a = 0; a < shown.size(); ++a)
    for (size_t b = a + 1; b < shown.size(); ++b) {
      const Vector2 common = shown[a].ink.Common(shown[b].ink).Size();
      if (shown[a].label->object->Parent() == shown[b].label->object->Parent() && common.x > 1 && common.y > 1)
        faults.push_back(shown[a].label->object->Path() + " runs into " + shown[b].label->object->name);
    }
  return faults;
}

}  // namespace engine
