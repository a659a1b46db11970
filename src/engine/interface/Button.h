#pragma once
#include "engine/interface/Action.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"

namespace engine {

// Base of controls for the pointer. It is usable while its own flag and all groups around it allow that, and greyed out otherwise.
class Selectable : public RectPart, public Usable {
 public:
  bool IsInteractable() const { return interactable && IsUsable(*object); }
  void SetInteractable(bool to) {
    interactable = to;
    UpdateColors();
  }
  Ref<Graphic> TargetGraphic() const { return targetGraphic ? targetGraphic : Ref<Graphic>(rect.parts.graphic); }
  void Declare(Declaration& d) override;

  // Each of these may have made it usable or unusable.
  void AtUsableChanged() override { UpdateColors(); }
  void AtEnable() override { UpdateColors(); }
  void AtParentChanged() override { UpdateColors(); }
  void AtLoaded() override {
    RectPart::AtLoaded();
    UpdateColors();
  }

 protected:
  virtual void UpdateColors();  // shows whether it is usable
  bool interactable = true;
  Ref<Graphic> targetGraphic;
  Color disabledPlate = colors::Raised;  // colour of its background while it isn't usable
  Color disabledInk = colors::Quiet;     // colour of its texts and icons while it isn't usable
};

// A control that reacts to a click. While it is pressed, it shrinks a little and gets darker.
class Button : public Selectable, public PointerDown, public PointerUp, public PointerExit, public PointerClick {
 public:
  ControlEvent onClick;
  void Press();  // what a tap does: a click, if the button is active and usable
  void Click();  // a click, whether or not the button is usable
  void AtPointerDown(PointerEvent& event) override;
  void AtPointerUp(PointerEvent& event) override;
  void AtPointerExit(PointerEvent& event) override;
  void AtPointerClick(PointerEvent& event) override;
  void AtDisable() override { ShowPressed(false); }
  void Declare(Declaration& d) override;

 protected:
  void UpdateColors() override;  // also shows a press
  void ShowPressed(bool to);
  virtual void AtClick() {}   // called before onClick, which may destroy the button
  bool shadesOnPress = true;  // false if a subclass shows itself that a finger is on the button

 private:
  bool isPressed = false;
};

}  // namespace engine
