#pragma once
#include "engine/interface/RectTransform.h"

namespace engine {

// Fades its object with all descendants, and determines whether they react to pointers.
class CanvasGroup : public RectPart {
 public:
  CanvasGroup() { rect.parts.group = this; }
  float Alpha() const { return alpha; }
  void SetAlpha(float to) {
    to = Clamp01(to);  // above 1, translucent elements would become too opaque
    if (alpha == to) return;
    alpha = to;
    RectTransform::MarkPictureChanged();
  }
  bool IsInteractable() const { return interactable; }  // false: no control within the group is interactable
  void SetInteractable(bool to);
  bool BlocksTouches() const { return blocksTouches; }  // false: pointers reach what is behind the group
  void SetBlocksTouches(bool to) { blocksTouches = to; }

  void Declare(Declaration& d) override;
  void AtEnable() override { RectTransform::MarkPictureChanged(); }
  void AtDisable() override { RectTransform::MarkPictureChanged(); }
  void InvalidateRefs() override {
    ClearPart(rect.parts.group, this);
    RectPart::InvalidateRefs();
  }

 private:
  float alpha = 1;
  bool interactable = true;
  bool blocksTouches = true;
};

// These consider the enabled groups on an object and its ancestors.
bool AreGroupsInteractable(const SceneObject& object);  // true if all these groups are interactable
float InheritedAlpha(Ref<SceneObject> object);          // product of their alpha values; 1 for null

}  // namespace engine
