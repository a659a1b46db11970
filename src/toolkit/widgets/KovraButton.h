#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Log.h"
#include "engine/core/Routine.h"
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "toolkit/widgets/ToolTip.h"

// The button used everywhere in the game. When pressed, it shrinks, glows and plays a sound; it can also report a hold, show a
// tooltip, and appear with an animation. Only one button is pressed at a time: meanwhile, other buttons and fingers are refused. In
// a scrolling list, the button reacts after a short delay, so that it doesn't shrink when the player drags the list.
class KovraButton : public engine::Button, public engine::PointerUp, public engine::PointerExit {
 public:
  ENUM_IN_CLASS(AudioClickType, None, SmallClick, MediumClick, OpenShop, SilverClick, GoldClick)
  // What the Return key does while no control has the keyboard frame (see KeyFocus). Presses: presses this button, if it is the
  // only one of this kind. GoesOn: the same, if no button has Presses. None: nothing. OnlyChosen: nothing, and the game never
  // frames the button by itself, because it spends or discards something.
  ENUM_IN_CLASS(ReturnKeyUse, None, Presses, GoesOn, OnlyChosen)

  ReturnKeyUse ReturnKey() const { return returnKey; }
  void SetReturnKey(ReturnKeyUse to) { returnKey = to; }
  void PlayRevealAnimation();
  engine::ControlEvent onPressDown;  // sent for every accepted press

  // For code that moves or replaces buttons while a finger is on them. A press sets two locks: globalPressedButtonId, so that only
  // one button is pressed at a time, and the button's own pointerPressId, so that only one finger presses it.
  static void ForceClearPressedButton() { globalPressedButtonId = NullButtonId; }
  void ReleasePressLock() { pointerPressId = NullPointerId; }
  // The replacement receives the pointer events of this button.
  void SetReplacementButton(engine::Ref<KovraButton> button) { replacementButton = button; }

  // ---- tooltip
  static engine::Ref<::ToolTip> ToolTip() { return tooltip; }  // shared by all buttons; null until the first one is shown
  void ShowTooltip();
  void HideTooltip();
  void ResetTooktipVisibilityFlags() { _isTooltipVisible = false; }  // called by the tooltip when it leaves this button or closes
  void SetTooltipId(const std::string& to) { tooltipData.id = to; }
  void SetTooltipText(const std::string& to) { tooltipData.text = to; }
  void SetTooltipTextParam(const std::string& to) { tooltipData.textParam = to; }

  void AtPointerDown(engine::PointerEvent& event) override;
  void AtPointerUp(engine::PointerEvent& event) override;
  void AtPointerExit(engine::PointerEvent& event) override;
  void AtPointerClick(engine::PointerEvent& event) override;

  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override;
  void AtFocus(bool focused) override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Callback<> OnHold;  // called every frame once the button has been held for half a second
  engine::Callback<engine::Ref<KovraButton>> onAnimationDown;
  engine::Callback<engine::Ref<KovraButton>> onAnimationUp;
  void SetGlowOnPress(bool to) { glowOnPress = to; }
  bool GlowOnPress() const { return glowOnPress; }
  engine::Ref<engine::Graphic> AddGlowGraphic(engine::Ref<engine::Graphic> graphic);  // null if the graphic can't be copied
  // Returns the number of graphics found. outputList: receives the copies (null for graphics that can't be copied); may be null.
  int AddGlowGraphicsFromChildren(engine::Ref<engine::SceneObject> parent, std::vector<engine::Ref<engine::Graphic>>* outputList);
  void UpdateOtherObkectGlow();  // replaces the copy of otherGlowObject
  void UpdateGlowSize();
  void ResetGlow() { glowMat = nullptr; }                                       // the next press creates new glows
  void ResetTooltipPointingToButtonId();                                        // forgets to which button the tooltip points
  void AtBeginDrag(engine::PointerEvent&) { engine::LogInfo("DRAG STARTED"); }  // the list around the button handles drags

 protected:
  void AtClick() override { ProcessAudio(); }

  // ---- set by templates
  AudioClickType clickSound = AudioClickType::SmallClick;
  ReturnKeyUse returnKey = ReturnKeyUse::None;
  bool partOfScrollingList = false;

  bool scaleOnPress = true;
  float pressedScale = .95f;  // size while it is pressed, 1: unchanged
  bool glowOnPress = false;
  float glowValue = .25f;  // strength of the glow, 0 to 1

  bool hasTooltip = false;
  ToolTipData tooltipData;

  // ---- not set by any template yet
  engine::Ref<engine::RectTransform> glowContainer;            // holds the main glow, instead of a new object
  engine::Ref<engine::Graphic> otherGlowObject;                // this picture lights up, too
  std::vector<engine::Ref<engine::Graphic>> otherGlowObjects;  // these pictures light up, too
  engine::Ref<engine::RectTransform> scaleOnGlowRT;            // this part shrinks while the button glows
  engine::Ref<engine::RectTransform> scaleOnGlowRT2;           // this part shrinks while the button glows

 private:
  // ---- the current press. While a finger presses the button, pointerPressId, pointerHovered and globalPressedButtonId are set. If
  // it leaves the button, only pointerDidExit remains set until the finger is lifted.
  static constexpr int NullPointerId = -100;
  static constexpr int NullButtonId = -1;
  void CancelPress();          // ends the press without a click
  void UnblockOtherButtons();  // releases the global lock if this button has set it
  void PressAndUnblock();
  void UpdateHold();
  engine::Routine DeferredPress();
  engine::Routine DeferredClick();
  void ProcessAudio();  // plays the sound of a click

  static engine::Static<int> globalPressedButtonId;  // buttonId of the button that is pressed now, or NullButtonId
  static engine::Static<int> buttonNextId;
  int buttonId = 0;
  engine::Ref<KovraButton> replacementButton;
  int pointerPressId = NullPointerId;   // the finger that presses the button
  bool pointerHovered = false;          // the pressing finger is on the button
  bool pointerDidExit = false;          // the pressing finger has left the button
  engine::Vector2 fingerPosAtPress{0};  // pixels
  float pressedTime = 0;                // s

  // ---- animations
  void PlayIdle();          // shows the state "Idle" of the button's Animator, if it has one
  void OnRevealComplete();  // called by the animation's last frame
  void AnimDown();
  void AnimUp();
  void AtDownEnd();

  // ---- glow: copies of the button's pictures that light up (KovraButtonGlow.cpp)
  enum class Glow { On, Off };
  static constexpr const char* glowSuffix = "Glow";
  void SetupGlowsIfRequired();
  void ShowGlows(bool isVisible);
  void HideGlows() { ShowGlows(false); }
  void FollowTarget();
  void AnimateGlow(Glow to);
  void TriggerResponse(bool isPortrait);  // removes the glows after a rotation; the next press creates new ones
  engine::Ref<engine::Graphic> InternalAddGlowGraphic(
      engine::Ref<engine::Graphic> graphic, engine::Ref<engine::RectTransform> container);

  // null and empty until the first press
  engine::Owned<engine::Material> glowMat;  // shared by all glows of this button
  engine::Ref<engine::Graphic> glowGraphicMain;
  engine::Ref<engine::RectTransform> glowRT;  // position and size of glowGraphicMain
  std::vector<engine::Ref<engine::Graphic>> glowGraphics;

  // ---- tooltip
  void SetupToolTip();
  void ToggleTooltip();

  static engine::Static<engine::Ref<::ToolTip>> tooltip;
  bool _isTooltipVisible = false;  // a tap on this button has shown the tooltip, and nothing has closed it since
  bool isTooltipHeld = false;      // a hold has shown the tooltip, so lifting the finger doesn't count as a click
};
