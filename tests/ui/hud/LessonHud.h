#pragma once
#include <string>
#include "tests/ui/hud/GameHud.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

// The race screen, for tests of lessons and hints. Their texts appear in conversation popups.
struct LessonHud : GameHud {
  // The texts name gestures after a touch, and keys after a key press.
  void UseTouch() { Tap({500, 300}); }
  void UseKeyboard() { PressReturn(); }

  // ---- the open conversation
  std::string ConversationText() const {  // "" if there is none
    const auto conversation = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
    return conversation ? TextOf(conversation->currentPanel->object, "Body") : "";
  }
  void PressNextButton() const { popups->CurrentPopup()->object->FindDescendant("NextButton")->Get<engine::Button>()->onClick(); }
};
