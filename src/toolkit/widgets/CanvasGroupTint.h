#pragma once
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

// Tints all graphics of its object and of the objects below.
class CanvasGroupTint : public engine::RectPart {
 public:
  engine::Color GetColor() const { return m_Color; }
  void SetColor(engine::Color to) {  // takes effect in the next frame
    m_Color = to;
    mDirty = true;
  }
  // Finds the graphics to tint. Must be called after a graphic was added below a child; changes of direct children are detected
  // automatically.
  void UpdateRendererList();

  void AtCreation() override { UpdateRendererList(); }
  void AtEnable() override { UpdateTint(); }
  void AtChildrenChanged() override { UpdateRendererList(); }
  void EachFrame() override { UpdateTint(); }
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateTint();
  std::vector<engine::Ref<engine::Graphic>> mRenderers;  // the graphics to tint
  engine::Color m_Color;
  bool mDirty = false;  // the colour or the list of graphics has changed since the graphics were tinted
};

// Tweens whose target is the tint. Not called by the game yet.
namespace CanvasGroupTintExtensions {
engine::Ref<engine::Tween> DOColor(engine::Ref<CanvasGroupTint> tint, engine::Color endValue, float duration);
engine::Ref<engine::Tween> DOFade(engine::Ref<CanvasGroupTint> tint, float endValue, float duration);
}  // namespace CanvasGroupTintExtensions

}  // namespace UI
