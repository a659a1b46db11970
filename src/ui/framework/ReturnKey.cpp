/*
 * Turns the Return key into touch 0 at the middle of a button, held for as long as the key is.
 * Buttons marked Presses are tried first, then those marked GoesOn.
 */
#include "ui/framework/ReturnKey.h"
#include "engine/input/Input.h"
#include "engine/interface/Pointer.h"
#include "ui/widgets/KovraButton.h"

using namespace engine;

static Static<bool> isFingerDown{false};

// None: there is none in reach, or the player has to choose.
static Ref<KovraButton> Only(KovraButton::ReturnKeyUse use) {
  Ref<KovraButton> only;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    if (button->AtReturnKey() != use || !button->IsInteractable() || !PointerDispatcher::Reaches(*button->object)) continue;
    // A second match makes the choice ambiguous, so neither button is taken.
    if (only) return nullptr;
    only = button;
  }
  return only;
}

void ReturnKey::Update() {
  if (isFingerDown && !Input::IsHeld(Key::Return)) {
    isFingerDown = false;
    Input::TouchUp(0);
  }
  // The key adds no finger while another touch is on the screen.
  if (!Input::IsPressed(Key::Return) || !Input::Touches().empty()) return;
  Ref<KovraButton> button = Only(KovraButton::ReturnKeyUse::Presses);
  if (!button) button = Only(KovraButton::ReturnKeyUse::GoesOn);
  if (!button) return;
  isFingerDown = true;
  Input::TouchDown(0, PointerDispatcher::MiddleOf(*button->object));
}
