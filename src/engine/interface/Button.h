#pragma once
#include "engine/interface/Action.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"

namespace engine {

// Base of controls for the pointer. A control is interactable while its own flag and all groups around it allow that. Otherwise it
// ignores clicks, and is greyed out.
class Selectable : public RectPart {
 public:
  bool IsInteractable() const { return interactable && AreGroupsInteractable(*object); }
  void SetInteractable(bool to) {
    interactable = to;
    UpdateColors();
  }
  void UpdateColors();  // shows whether the control is interactable; called after everything that may have changed it
  // The background of the control. By default, this is the graphic on its own object.
  Ref<Graphic> TargetGraphic() const { return targetGraphic ? targetGraphic : Ref<Graphic>(rect.parts.graphic); }

  void Declare(Declaration& d) override;
  void AtEnable() override { UpdateColors(); }
  void AtParentChanged() override { UpdateColors(); }
  void AtLoaded() override {
    RectPart::AtLoaded();
    UpdateColors();
  }

 private:
  bool interactable = true;
  Ref<Graphic> targetGraphic;
};

// A control that reacts to clicks. It looks the same while it is pressed, unless a subclass changes that.
class Button : public Selectable, public PointerDown, public PointerClick {
 public:
  ControlEvent onClick;
  void Press();                                  // clicks the button as a tap would: only if it is active and interactable
  void Click();                                  // clicks the button in any case
  void AtPointerDown(PointerEvent&) override {}  // accepts the press, which would otherwise go to a control around the button
  void AtPointerClick(PointerEvent&) override { Press(); }
  void Declare(Declaration& d) override;

 protected:
  virtual void AtClick() {}  // called before onClick, which may destroy the button
};

}  // namespace engine
