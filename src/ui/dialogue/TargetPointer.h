#pragma once
#include "engine/animation/Tween.h"
#include "toolkit/framework/AnimationDefinition.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/PointingDirection.h"

namespace UI::Popups {

// The element that a conversation points at, and how.
struct TutorialPopupSettings {
  engine::Ref<engine::RectTransform> TutorialTarget;  // lifted above the dark background
  engine::Ref<engine::RectTransform> PointerTarget;   // what the finger points at; null: the target's button, or else the target
  engine::Vector2 PointerOffset{0};                   // units
  bool ShowPointer = false;
  bool ButtonEnabled = false;          // the target's button can be pressed
  float PointerDelay = 0;              // s until the finger appears
  bool WaitForPointerTrigger = false;  // the finger appears only when ConversationPopup::TriggerTutorialPointer is called
  bool IsValid() const { return bool(TutorialTarget); }
};

// Lifts an element of a screen into the popup and points at it with a finger. A placeholder keeps the element's place in the
// screen. Meanwhile an invisible button intercepts presses; the element's own button is clicked once the element is back in its
// place.
class TargetPointer : public engine::Component {
 public:
  engine::Event<> Pressed;  // the lifted element was pressed

  void Lift(const TutorialPopupSettings& settings);
  void Reposition(engine::Ref<engine::RectTransform> target);  // despite its name: lifts another element instead
  void Release();                                              // returns the element to its screen
  void ReleaseAndClick();                                      // also clicks the element's button

  void AtCreation() override;
  void AfterFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool IsLifted() const { return isLifted; }

 private:
  void BeforeRotation(engine::ScreenOrientation newOrientation, engine::ScreenOrientation oldOrientation);
  void LiftTarget();
  void CoverButton();  // puts the invisible button over the target's own
  void FollowPlaceholder();
  void AnimateFinger();
  void AimHand();
  void OnPress() { Pressed(); }

  TutorialPopupSettings settings;
  engine::Ref<engine::RectTransform> target;
  engine::Ref<engine::RectTransform> placeholder;  // keeps the target's place in its screen
  engine::Placement originalPlacement;             // where the target was in its screen before it was lifted
  engine::Ref<engine::Button> targetButton;
  engine::Ref<engine::RectTransform> hand;  // the whole pointer: finger and ring
  engine::Ref<engine::RectTransform> finger;
  engine::Ref<engine::RectTransform> ring;
  engine::Ref<KovraButton> invisibleButton;
  engine::Ref<engine::Sequence> tapSequence;
  AnimationDefinition fingerBounce;
  AnimationDefinition ringFlash;
  PointingDirection direction = fromBelow;
  bool isLifted = false;
  // The device was rotated: the target is back in its screen until the next AfterFrame, so that its template can place it.
  bool isRepositioning = false;
};

}  // namespace UI::Popups
