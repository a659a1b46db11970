#pragma once
#include "engine/interface/Action.h"
#include "engine/interface/Colours.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"

namespace engine {

// Something to operate with a pointer. It can be used while its own flag and all groups above say so, and shows when not.
class Selectable : public RectPart, public Usable {
 public:
  bool IsInteractable() const { return interactable && IsUsable(*object); }
  void SetInteractable(bool to) {
    interactable = to;
    ShowUse();
  }
  Ref<Graphic> TargetGraphic() const { return targetGraphic ? targetGraphic : Ref<Graphic>(rect.parts.graphic); }
  void SetTargetGraphic(Ref<Graphic> to) { targetGraphic = to; }
  void AtUsableChanged() override { ShowUse(); }
  void AtLoaded() override {
    RectPart::AtLoaded();
    ShowUse();
  }
  void AtEnable() override { ShowUse(); }
  void AtParentChanged() override { ShowUse(); }  // out of a group, or into one
  void Declare(Declaration& d) override;

 protected:
  virtual void ShowUse();
  bool interactable = true;
  Ref<Graphic> targetGraphic;
  Colour disabledPlate = colours::Raised, disabledInk = colours::Quiet;
};

// A plate to press.
class Button : public Selectable, public PointerDown, public PointerUp, public PointerExit, public PointerClick {
 public:
  ControlEvent onClick;
  void Press();  // as a click, if it can be used
  void Click();  // whether it can be used or not
  void AtPointerDown(PointerEvent& event) override;
  void AtPointerUp(PointerEvent& event) override;
  void AtPointerExit(PointerEvent& event) override;
  void AtPointerClick(PointerEvent& event) override;
  void AtDisable() override { ShowDown(false); }
  void Declare(Declaration& d) override;

 protected:
  void ShowUse() override;
  void ShowDown(bool to);
  virtual void AtClick() {}   // before anyone else hears of it: the button may be gone after that
  bool shadesOnPress = true;  // false: whoever derives from it shows a press in another way
 private:
  bool down = false;
};

}  // namespace engine
