#include "engine/interface/CanvasLayer.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/CanvasRenderer.h"
#include "engine/interface/Painter.h"
#include "engine/window/Screen.h"

namespace engine {

bool CanvasLayer::IsShown() const {
  return !canvas.IsDestroyed() && canvas.IsEnabled() && canvas.object->IsActive() && canvas.IsLayer();
}

std::vector<Box> CanvasLayer::ChangedAreas(int width, int height) {
  try {
    UpdatePainting(width, height);
  } catch (...) {
    return Overlay::ChangedAreas(width, height);  // Paint will throw the same exception, and its caller reports that
  }
  return painting.ChangedAreas();
}

void CanvasLayer::Paint(int width, int height) {
  UpdatePainting(width, height);
  painting.MarkShown();
  CanvasRenderer::Get().Draw(painting, width, height);
}

void CanvasLayer::UpdatePainting(int width, int height) {
  const float newScale = camera ? 1 : Screen::InterfaceScale();
  const bool isCurrent = paintedChanges == RectTransform::ChangeCount() && interfaceScale == newScale && painting.IsUploaded();
  interfaceScale = newScale;
  if (!isCurrent) CollectAll(width, height);

  // If the atlas is full, some pictures are missing. It is cleared, and everything that is still shown is painted again.
  PictureAtlas& atlas = CanvasRenderer::Get().Atlas();
  if (!atlas.IsFull()) return;
  atlas.Clear();
  RectTransform::MarkPictureChanged();  // makes the other canvases collect their elements again, too
  CollectAll(width, height);
}

// ---- collecting the elements

void CanvasLayer::CollectAll(int width, int height) {
  const uint64_t changes = RectTransform::ChangeCount();
  painting.Begin();
  const DrawContext context{.toPixels = {},  // set by Collect for each element
      .clip = {{0, 0}, {float(width), float(height)}},
      .alpha = InheritedAlpha(canvas.object->Parent()),  // a nested canvas also fades with its ancestors
      .scale = canvas.ScaleFactor() * interfaceScale};
  Collect(canvas.rect, context, /*softMask=*/{});
  paintedChanges = changes;  // not set after an exception, so that Paint tries again
}

static bool IsEmpty(const Box& box) { return box.min.x >= box.max.x || box.min.y >= box.max.y; }

// Limits what is visible of the descendants of a masked element, which has these bounds.
static void ApplyMask(const std::string& sprite, const Box& bounds, DrawContext& context, SoftMask& softMask) {
  const bool isRectangle = sprite.empty();
  if (isRectangle && context.toPixels.IsAxisAligned()) {
    context.clip = context.clip.Intersection(context.toPixels.BoundsOf(bounds));
    return;
  }
  // This replaces the soft mask of an ancestor, since the shaders only support one.
  softMask = CreateSoftMask(CanvasRenderer::Get().Atlas(), isRectangle ? "shape/plain" : sprite, bounds, context);
}

// Adds the graphics of this object and its descendants to the painting, from back to front. context, softMask: those of the parent
void CanvasLayer::Collect(RectTransform& node, DrawContext context, SoftMask softMask) {
  const auto& parts = node.parts;  // the canvas, group, mask and graphic of this object
  if (parts.canvas && canvas.Excludes(*parts.canvas)) return;
  if (parts.group && parts.group->IsEnabled()) context.alpha *= parts.group->Alpha();
  if (context.alpha <= 0) return;

  const Affine toPaintedPixels{{interfaceScale, 0}, {0, interfaceScale}, {0, 0}};
  context.toPixels = toPaintedPixels * node.ToScreen();
  const bool isScaledToZero = context.toPixels.x == Vector2(0) && context.toPixels.y == Vector2(0);
  if (isScaledToZero) return;

  const Mask* mask = parts.mask && parts.mask->IsEnabled() ? parts.mask : nullptr;
  const bool showsGraphic = parts.graphic && parts.graphic->IsEnabled() && (!mask || mask->ShowsGraphic());
  if (showsGraphic) Add(*parts.graphic, context, softMask);

  if (mask) {
    const Box bounds = node.Rect();
    if (IsEmpty(bounds)) return;
    ApplyMask(mask->Sprite(), bounds, context, softMask);
    if (IsEmpty(context.clip)) return;
  }
  for (auto& child : node.object->Children())
    if (auto* childNode = ShownRect(*child)) Collect(*childNode, context, softMask);
}

void CanvasLayer::Add(Graphic& graphic, const DrawContext& context, const SoftMask& softMask) {
  const ElementMesh& mesh = graphic.MeshFor(CanvasRenderer::Get().Atlas(), context);
  painting.Add(mesh, {.texture = mesh.ownTexture, .material = graphic.GetMaterial(), .softMask = softMask});
}

}  // namespace engine
