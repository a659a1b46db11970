#pragma once
#include "engine/animation/Sequence.h"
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
// screen. An invisible button covers that of the element, and sends Pressed. The element's own button is clicked only when the
// element is back in its place.
class TargetPointer : public engine::Component {
 public:
  engine::Event<> Pressed;  // the lifted element was pressed

  void Lift(const TutorialPopupSettings& settings);
  void ReplaceTarget(engine::Ref<engine::RectTransform> newTarget);  // lifts another element instead; null: none
  void Release();                                                    // returns the element to its screen
  void ReleaseAndClick();                                            // also clicks the element's button

  void AtCreation() override;
  void AfterFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool IsLifted() const { return isLifted; }

 private:
  TutorialPopupSettings settings;

  // ---- the lifted element
  void LiftTarget();
  void CoverButton();  // puts the invisible button over the target's own
  void ReturnTarget();
  void FollowPlaceholder();
  void BeforeRotation(engine::ScreenOrientation newOrientation, engine::ScreenOrientation oldOrientation);
  void OnPress() { Pressed(); }

  engine::Ref<engine::RectTransform> target;
  engine::Ref<engine::RectTransform> placeholder;
  engine::Placement originalPlacement;  // where the target was in its screen before it was lifted
  engine::Ref<engine::Button> targetButton;
  engine::Ref<KovraButton> invisibleButton;
  bool isLifted = false;
  bool mustLiftAgain = false;  // BeforeRotation has returned the target to its screen until the next AfterFrame

  // ---- the hand that points at it
  void ShowHand();
  void AnimateFinger();
  void AimHand();

  engine::Ref<engine::RectTransform> hand;  // contains finger and ring
  engine::Ref<engine::RectTransform> finger;
  engine::Ref<engine::RectTransform> ring;  // flashes around the fingertip
  engine::Ref<engine::Sequence> tapSequence;
  AnimationDefinition fingerBounce;  // the finger's way to the target and back; 1: it touches the target
  AnimationDefinition ringFlash;     // how the ring grows
  PointingDirection direction;
};

}  // namespace UI::Popups
