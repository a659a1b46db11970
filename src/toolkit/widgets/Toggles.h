#pragma once
#include <vector>
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"

// Shows one of two states on a button. A click doesn't change the state, but notifies the owner, who decides and calls Switch.
class KovraToggle : public engine::RectPart {
 public:
  void Setup(engine::Callback<engine::Ref<KovraToggle>> onClick, bool defaultOn);
  void Switch(bool on);
  bool isOn() const { return on; }
  void Declare(engine::Declaration& d) override;

 private:
  void AtClick() { onClickAction(this); }

  // ---- set by templates
  engine::Ref<KovraButton> button;
  engine::Ref<engine::SceneObject> onState;   // visible while the toggle is on
  engine::Ref<engine::SceneObject> offState;  // visible while it is off
  // If both are true, the toggle gets more space from its layout group while it is on.
  bool scaleUpOnSelect = false;
  bool scaleUpUsingLayout = false;
  float scalingOnSelect = 1.2f;  // factor for its size

  // ---- set by Setup and Switch
  engine::Callback<engine::Ref<KovraToggle>> onClickAction;
  engine::Vector2 initialSize{0};  // units
  bool on = false;
};

// A group of toggles of which at most one is on.
class KovraToggleController : public engine::Component {
 public:
  // onClick receives the index of the toggle; it is called before the selection changes.
  void Setup(engine::Callback<int> onClick, int indexToSelect);
  void Select(engine::Ref<KovraToggle> toggle);  // switches this toggle on and the others off, without calling onClick
  void ChangeIndex(int selectedIndex);           // doesn't call onClick; an invalid index switches all toggles off
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<KovraToggle>> toggles;
};

// Animates an engine's toggle: slides its knob and fills its track when the value changes. Used in the settings and in some popups.
class CasualToggle : public engine::Component {
 public:
  void UpdateToggle(bool value);  // shows the value, without changing the engine's toggle
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void AtChange() { UpdateToggle(toggle->Value()); }
  engine::Ref<engine::Toggle> toggle;
  engine::Ref<engine::Image> buttonImage;  // the knob
  engine::Ref<engine::Image> fillImage;    // the coloured part of the track
};

// The engine's toggle with a label "On" or "Off" in the player's language.
class YesNoToggle : public engine::Toggle {
 public:
  void OnToggle(bool value);  // sets the label
  void AtCreation() override;

 private:
  void AtChange() { OnToggle(Value()); }
  engine::Ref<engine::TextLabel> label;
};
