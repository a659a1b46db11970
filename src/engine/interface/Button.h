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
    ShowInteractable();
  }
  Ref<Graphic> TargetGraphic() const { return targetGraphic ? targetGraphic : Ref<Graphic>(rect.parts.graphic); }
  void AtUsableChanged() override { ShowInteractable(); }
  void AtLoaded() override {
    RectPart::AtLoaded();
    ShowInteractable();
  }
  void AtEnable() override { ShowInteractable(); }
  void AtParentChanged() override { ShowInteractable(); }  // may have joined or left a group
  void Declare(Declaration& d) override;

 protected:
  virtual void ShowInteractable();
  bool interactable = true;
  Ref<Graphic> targetGraphic;
  Color disabledPlate = colors::Raised;  // colour of its background while it isn't usable
  Color disabledInk = colors::Quiet;     // colour of its texts and icons then
};

// A control that reacts to a click. While it is pressed, it shrinks a little and gets darker.
class Button : public Selectable, public PointerDown, public PointerUp, public PointerExit, public PointerClick {
 public:
  ControlEvent onClick;
  void Press();  // like a click, if the button is usable
  void Click();  // a click, whether or not the button is usable
  void AtPointerDown(PointerEvent& event) override;
  void AtPointerUp(PointerEvent& event) override;
  void AtPointerExit(PointerEvent& event) override;
  void AtPointerClick(PointerEvent& event) override;
  void AtDisable() override { ShowPressed(false); }
  void Declare(Declaration& d) override;

 protected:
  void ShowInteractable() override;
  void ShowPressed(bool to);
  virtual void AtClick() {}   // called before onClick, which may destroy the button
  bool shadesOnPress = true;  // false if a subclass shows a press in another way

 private:
  bool isPressed = false;
};

}  // namespace engine
