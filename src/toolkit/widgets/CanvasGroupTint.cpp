/*
 * Passes one colour on to a cached list of graphics. A new colour or list only sets mDirty;
 * UpdateTint, run each frame and on enabling, then applies it once.
 */
#include "toolkit/widgets/CanvasGroupTint.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(CanvasGroupTint);

void CanvasGroupTint::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("color", m_Color);
}

void CanvasGroupTint::UpdateRendererList() {
  // Inactive graphics are included, so that they already have the tint when they appear.
  mRenderers = object->All<Graphic>(Scope::Descendants, Inactive::Include);
  mDirty = true;
}

void CanvasGroupTint::UpdateTint() {
  if (!mDirty) return;
  mDirty = false;
  for (auto& graphic : mRenderers)
    if (graphic) graphic->SetMultiplier(m_Color);
}

Ref<Tween> CanvasGroupTintExtensions::DOColor(Ref<CanvasGroupTint> tint, Color endValue, float duration) {
  return Tween::Value<Color>(
      tint, [tint] { return tint->GetColor(); }, [tint](Color color) { tint->SetColor(color); }, endValue, duration);
}
Ref<Tween> CanvasGroupTintExtensions::DOFade(Ref<CanvasGroupTint> tint, float endValue, float duration) {
  // Reads the colour anew at each step, so changes of red, green and blue during the fade are
  // kept.
  const auto setAlpha = [tint](float alpha) {
    Color color = tint->GetColor();
    color.a = alpha;
    tint->SetColor(color);
  };
  return Tween::Value<float>(
      tint, [tint] { return tint->GetColor().a; }, setAlpha, endValue, duration);
}

}  // namespace UI
