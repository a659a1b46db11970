#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/DeviceScreen.h"

class KovraButton;

// What a button's tooltip says, and when it appears.
struct ToolTipData {
  std::string id;          // id of the copy row (translated text) that the tooltip shows
  std::string text;        // shown if there is no such row
  std::string textParam;   // value for the copy row's placeholder; not used with `text`
  bool showOnHeld = true;  // true: the tooltip appears while the button is held; false: after a tap

  // ---- not set by any template yet. Without these values, the tooltip chooses its place, and has the default width.
  std::optional<engine::Vector2> customOffset;  // from the button to the tooltip, in units
  std::optional<float> customWidth;             // units

  void Declare(engine::Declaration& d) {
    FIELD(id);
    FIELD(text);
    FIELD(textParam);
    FIELD(showOnHeld);
    FIELD(customOffset);
    FIELD(customWidth);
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
  int pointingToButtonId = 0;  // only reset by KovraButton

 private:
  void Close();  // hides the tooltip, and tells its button
  void OnDimensionsChanged(Kovra::ScreenDimensions, Kovra::ScreenDimensions) { Close(); }

  // ---- steps of Show
  void ResetLayout();
  void PositionAtButton();
  void PositionByOffset(engine::Vector2 offset);
  void MoveToCanvas();
  void KeepOnScreen();

  // ---- parts of the template
  engine::Ref<engine::TextLabel> toolTipText;
  engine::Ref<engine::RectTransform> pointerUp;    // arrow on the tooltip's upper edge
  engine::Ref<engine::RectTransform> pointerDown;  // arrow on the tooltip's lower edge

  engine::Ref<KovraButton> button;
  ToolTipData tooltipData;
  engine::Ref<engine::Tween> tweenDelay;  // runs until a delayed tooltip appears
  float buttonPosY = 0;                   // y of the button in the last frame, in pixels
};
