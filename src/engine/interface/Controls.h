#pragma once
#include <vector>
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"

namespace engine {

// An on/off switch with a sliding knob.
class Toggle : public Selectable, public PointerClick {
 public:
  ControlEvent onChange;  // whenever the value changes, also by code
  bool Value() const { return value; }
  void SetValue(bool to);
  void AtPointerClick(PointerEvent&) override {
    if (IsInteractable()) SetValue(!value);
  }
  void AtLoaded() override {
    Selectable::AtLoaded();
    UpdateVisuals();
  }
  void Declare(Declaration& d) override;

 private:
  void UpdateVisuals();
  bool value = false;
  Ref<Image> track;
  Ref<RectTransform> knob;
};

// A value within a range, set by dragging. In a vertical list, a finger may touch the slider by accident: there the value only
// changes once the finger has moved along the slider, or is lifted without having moved.
class Slider : public Selectable, public PointerDown, public PointerUp, public PointerDrag {
 public:
  ControlEvent onChange;  // whenever the value changes, also by code
  float Value() const { return value; }
  float NormalizedValue() const { return InverseLerp(min, max, value); }  // 0 to 1
  void SetValue(float to);                                                // clamped, and rounded if wholeNumbers is set
  void SetNormalizedValue(float to) { SetValue(min + (max - min) * to); }
  // Changes the value by this many steps, as the arrow keys do. A step is 1 for whole numbers, otherwise a hundredth of the range.
  void Step(int by) { SetValue(value + float(by) * (wholeNumbers ? 1 : (max - min) / 100)); }
  void SetRange(float from, float to) {
    min = from;
    max = to;
    SetValue(value);
  }

  void AtPointerDown(PointerEvent& event) override;
  void AtPointerUp(PointerEvent& event) override;
  void AtPotentialDrag(PointerEvent& event) override { event.useDragThreshold = false; }  // AtDrag has a threshold of its own
  void AtDrag(PointerEvent& event) override;
  void AtLoaded() override {
    Selectable::AtLoaded();
    UpdateVisuals();
  }
  void Declare(Declaration& d) override;

 private:
  void UpdateVisuals();
  void FollowFinger(const PointerEvent& event);

  float value = 0;
  float min = 0;
  float max = 1;
  bool wholeNumbers = false;
  Ref<RectTransform> fill;
  Ref<RectTransform> handle;
  // The list around the slider, while it is unclear whether the finger is going to scroll the list or to move the slider.
  Ref<ScrollView> competingList;
};

// A bar that is full at 1. It can also show by how much the value is about to grow.
class FillBar : public RectPart {
 public:
  float Value() const { return value; }
  void SetValue(float to, float newGain = 0);
  void AtLoaded() override {
    RectPart::AtLoaded();
    SetValue(value, gain);
  }
  void Declare(Declaration& d) override;

 private:
  float value = 0.5f;
  float gain = 0;   // what is about to be added to the value
  Ref<Image> bar;   // shows the value
  Ref<Image> more;  // lies behind `bar`, and shows value + gain
};

// A row of tabs. Each may have children called Icon, Caption and Mark, which show whether it is selected. A click selects a tab.
class TabBar : public RectPart, public PointerClick {
 public:
  ControlEvent onSelect;  // when another tab is selected, also by code; passes its index
  void Select(int index);
  void AtPointerClick(PointerEvent& event) override;
  void AtLoaded() override {
    RectPart::AtLoaded();
    UpdateVisuals();
  }
  void Declare(Declaration& d) override;

 private:
  void UpdateVisuals();
  int selected = 0;
  std::vector<Ref<RectTransform>> tabs;
};

}  // namespace engine
