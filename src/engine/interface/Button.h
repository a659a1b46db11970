#pragma once
#include "engine/interface/Action.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"

namespace engine {

// Base of controls for the pointer. It is usable while its own flag and all groups around it allow that, and grayed out otherwise.
class Selectable : public RectPart, public Usable {
 public:
  bool IsInteractable() const { return interactable && IsUsable(*object); }
  void SetInteractable(bool to) {
    interactable = to;
    UpdateColors();
  }
  // The graphic that changes its colour; by default, that on its own object.
  Ref<Graphic> TargetGraphic() const { return targetGraphic ? targetGraphic : Ref<Graphic>(rect.parts.graphic); }
  void Declare(Declaration& d) override;

  // It may be usable or unusable after each of these events, so its colours are updated.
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
  void Press();  // clicks the button as a tap would: only if it is active and usable
  void Click();  // a click, whether or not the button is usable
  void AtPointerDown(PointerEvent& event) override;
  void AtPointerUp(PointerEvent& event) override;
  void AtPointerExit(PointerEvent& event) override;
  void AtPointerClick(PointerEvent& event) override;
  void AtDisable() override { ShowPressed(false); }
  void Declare(Declaration& d) override;

 protected:
  void UpdateColors() override;  // also shows a press
  void ShowPressed(bool pressed);
  virtual void AtClick() {}   // called before onClick, which may destroy the button
  bool shadesOnPress = true;  // false if a subclass has its own way to show a press

 private:
  bool isPressed = false;
};

}  // namespace engine
