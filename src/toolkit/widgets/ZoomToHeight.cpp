#include "toolkit/widgets/ZoomToHeight.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(ZoomToHeight);

void ZoomToHeight::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(height);
  d.Field("most", maxZoom);
}

void ZoomToHeight::AfterFrame() {
  // At the start and after each rotation of the device, the template sets the place for the current orientation.
  const bool wasSetByTemplate = rect.Place() != zoomed;
  if (wasSetByTemplate) original = rect.Place();

  const Vector2 fullSize = rect.ParentRect()->Size() * (original.anchorMax - original.anchorMin) + original.size;
  const float zoom = height > 0 ? std::clamp(fullSize.y / height, 1.f, maxZoom) : 1;

  // The rectangle is made smaller by the same factor, so that it fills the same space once it is enlarged.
  zoomed = original;
  zoomed.size += fullSize * (1 / zoom - 1);
  if (rect.Place() != zoomed) rect.SetPlace(zoomed);
  if (rect.LocalScale().x != zoom) rect.SetLocalScale(zoom);
}
