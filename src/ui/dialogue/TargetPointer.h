#pragma once
#include "engine/animation/Tween.h"
#include "toolkit/framework/AnimationDefinition.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI::Popups {

// What a conversation points at, and how.
struct TutorialPopupSettings {
  engine::Ref<engine::RectTransform> TutorialTarget;  // lifted above the darkness
  engine::Ref<engine::RectTransform> PointerTarget;   // where the finger points; none: the target's button, or the target
  engine::Vector2 PointerOffset{0};                   // units
  bool ShowPointer = false;
  bool ButtonEnabled = false;  // its button can be pressed
  float PointerDelay = 0;      // s until the finger is seen
  bool WaitForPointerTrigger = false;
  bool IsValid() const { return bool(TutorialTarget); }
};

// Takes an element of a screen up into its popup, keeps its room there free, and points at it with a finger. While it is up,
// an invisible button takes the presses of the element's own one, which is clicked when it is back in its place.
class TargetPointer : public engine::Component {
 public:
  engine::Event<> Pressed;  // the element

  void Lift(const TutorialPopupSettings& aim);
  void Reposition(engine::Ref<engine::RectTransform> target);  // takes up another one instead
  void Release(bool click);                                    // click: the element's button, once it is back
  bool IsLifted() const { return isLifted; }

  void AtCreation() override;
  void AfterFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void BeforeTurn(engine::ScreenOrientation now, engine::ScreenOrientation before);
  void TakeUp();
  void CoverButton();
  void Point();
  void OnPress() { Pressed(); }

  TutorialPopupSettings aim;
  engine::Ref<engine::RectTransform> target, standIn;  // which keeps the target's room in the screen
  engine::Placement place;                             // the target's, there
  engine::Ref<engine::Button> targetButton;
  engine::Ref<engine::RectTransform> hand, finger, ring;  // the hand holds the other two
  engine::Ref<KovraButton> invisibleButton;
  engine::Ref<engine::Sequence> tapping;
  AnimationDefinition fingerBounce, ringFlash;
  size_t way = 0;  // on which the hand comes, of those it knows
  bool isLifted = false;
  bool isAwaited = false;  // back in its screen for a moment, to get its new place there
};

}  // namespace UI::Popups
