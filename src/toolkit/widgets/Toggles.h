#pragma once
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"

// Shows one of two looks on a button. A click changes nothing: it tells the owner, who decides and calls Switch.
class KovraToggle : public engine::RectPart {
 public:
  engine::Callback<engine::Ref<KovraToggle>> onClickAction;
  void Setup(engine::Callback<engine::Ref<KovraToggle>> onClick, bool defaultOn);
  void Switch(bool on);
  bool isOn() const { return on; }
  void Declare(engine::Declaration& d) override;

 private:
  void AtClick() { onClickAction(this); }
  engine::Ref<KovraButton> button;
  engine::Ref<engine::SceneObject> onState, offState;
  bool scaleUpOnSelect = false, scaleUpUsingLayout = false;  // while on it asks its group for more room: only with both
  float scalingOnSelect = 1.2f;
  engine::Vector2 initialScale{0};  // its size when it was set up
  bool on = false;
};

// Toggles of which one is on, or none.
class KovraToggleController : public engine::Component {
 public:
  void Setup(engine::Callback<int> onClick, int indexToSelect);  // onClick comes before the selection changes
  void Select(engine::Ref<KovraToggle> toggle);
  void ChangeIndex(int selectedIndex);  // without telling anyone; one that isn't there: none is on
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<KovraToggle>> toggles;
};

// Slides a knob and fills its track, for the engine's toggle beside it.
class CasualToggle : public engine::Component {
 public:
  void UpdateToggle(bool value);
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void AtChange() { UpdateToggle(toggle->Value()); }
  engine::Ref<engine::Toggle> toggle;
  engine::Ref<engine::Image> buttonImage, fillImage;
};

// The engine's toggle with "On" or "Off" beside it, in the player's language.
class YesNoToggle : public engine::Toggle {
 public:
  void OnToggle(bool value);
  void AtCreation() override;

 private:
  void AtChange() { OnToggle(Value()); }
  engine::Ref<engine::TextLabel> label;
};
