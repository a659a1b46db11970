#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/DeviceScreen.h"

class KovraButton;

// What a button's tooltip says, and when it appears.
struct ToolTipData {
  std::string id;         // id of the copy row (translated text) that the tooltip shows
  std::string text;       // shown if there is no such row
  std::string textParam;  // value for the copy row's placeholder; not used with `text`
  // Not set by any template yet
  engine::Vector2 customOffset{0};  // place relative to the button in units; 0: chosen by the tooltip
  float customWidth = 0;            // units; 0: the default
  bool showOnHeld = true;           // appears after a hold instead of a tap
  void Declare(engine::Declaration& d) {
    FIELD(id);
    FIELD(text);
    FIELD(textParam);
    FIELD(customOffset);
    FIELD(customWidth);
    FIELD(showOnHeld);
  }
};

// The game's only tooltip, which moves to the button that needs it. It lies above or below that button, points at it, follows it
// when its list scrolls, and closes at the next press anywhere, or when the screen's dimensions change.
class ToolTip : public engine::RectPart {
 public:
  void Setup(engine::Ref<KovraButton> button, const ToolTipData& data);  // to be followed by Show or ShowWithDelay
  void ShowWithDelay(float delay);                                       // s of real time
  void Show();
  void Hide();
  void HideAndReturn();                                                // also makes it a child of its button again, as Show expects
  bool IsVisible() const { return object->IsActive() || tweenDelay; }  // true also if it is about to appear
  engine::Ref<KovraButton> Button() const { return button; }

  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetTextParam(const std::vector<std::string>& textParams);  // values for the placeholders in the translated text
  bool IsShowOnHeld() const { return tooltipData.showOnHeld; }
  int pointingToButtonId = 0;  // unused

 private:
  void Close();
  void OnDimensionsChanged(Kovra::ScreenDimensions, Kovra::ScreenDimensions) { Close(); }
  void PositionAtButton();
  void PositionByOffset();
  void KeepOnScreen();
  engine::Ref<KovraButton> button;
  engine::Ref<engine::TextLabel> toolTipText;
  engine::Ref<engine::RectTransform> pointerUp;    // arrow on the tooltip's upper edge
  engine::Ref<engine::RectTransform> pointerDown;  // arrow on the tooltip's lower edge
  ToolTipData tooltipData;
  engine::Ref<engine::Tween> tweenDelay;
  float buttonPosY = 0;  // y of the button in the last frame, in pixels
};
