#pragma once
#include "engine/interface/RectTransform.h"

namespace engine {

// Fades its object with all descendants, and determines whether they can be used.
class CanvasGroup : public RectPart {
 public:
  CanvasGroup() { rect.parts.group = this; }
  float Alpha() const { return alpha; }
  bool IsInteractable() const { return interactable; }  // false: all controls in it are unusable; see IsUsable
  bool BlocksTouches() const { return blocksTouches; }  // false: pointers reach what is behind the group
  void SetAlpha(float to) {                             // clamped: above 1, translucent elements would become too opaque
    to = Clamp01(to);
    if (alpha == to) return;
    alpha = to;
    RectTransform::MarkPictureChanged();
  }
  void SetInteractable(bool to);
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

// Interface of components that are notified when a group above them makes them usable or unusable.
class Usable {
 public:
  virtual void AtUsableChanged() = 0;

 protected:
  ~Usable() = default;
};
bool IsUsable(const SceneObject& object);       // false if a group on the object or an ancestor isn't interactable
float InheritedAlpha(Ref<SceneObject> object);  // product of the alpha values of all groups on the object and its ancestors

}  // namespace engine
