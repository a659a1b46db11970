#pragma once
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/DeviceScreen.h"

class KovraButton;

// What a button's tooltip says, and when it comes.
struct ToolTipData {
  std::string id, text, textParam;  // a row of copy; without it the text itself; a value for its place
  engine::Vector2 customOffset{0};  // units from the button; with a width: placed by hand
  float customWidth = 0;
  bool showOnHeld = true;  // after a hold instead of a tap
  void Declare(engine::Declaration& d) {
    FIELD(id);
    FIELD(text);
    FIELD(textParam);
    FIELD(customOffset);
    FIELD(customWidth);
    FIELD(showOnHeld);
  }
};

// The one tooltip box of the game: the button that needs it takes it. It lies above or below that button, points at it, goes
// with it when its list scrolls, and closes with the next press anywhere, or when the screen takes another shape.
class ToolTip : public engine::RectPart {
 public:
  int pointingToButtonId = 0;  // kept for the button
  void Setup(engine::Ref<KovraButton> button, const ToolTipData& data);
  void SetTextParam(const std::vector<std::string>& textParams);  // for the places of its row's text
  void ShowWithDelay(float delay);                                // s of real time
  void Show();
  void Hide(bool parent);                                              // parent: the button gets it back
  bool IsVisible() const { return object->IsActive() || tweenDelay; }  // or will be in a moment
  bool IsShowOnHeld() const { return tooltipData.showOnHeld; }
  engine::Ref<KovraButton> Button() const { return button; }

  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Close();
  void AtDimensions(Kovra::ScreenDimensions, Kovra::ScreenDimensions) { Close(); }
  void PlaceAtButton();
  void PlaceByHand();
  void KeepOnScreen();
  engine::Ref<KovraButton> button;
  engine::Ref<engine::TextLabel> toolTipText;
  engine::Ref<engine::RectTransform> pointerUp, pointerDown;  // on its upper edge, on its lower one
  ToolTipData tooltipData;
  engine::Ref<engine::Tween> tweenDelay;
  float buttonPosY = 0;  // pixels, when last seen
};
