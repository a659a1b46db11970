#pragma once
#include <optional>
#include "toolkit/framework/UIPopupBase.h"
#include "ui/dialogue/TargetPointer.h"

namespace UI::Popups {

ENUM(ConversationDarkenBackground, Default, On, Off);  // Default: as defined by the line

// When the dark panel has a button to continue:
//   Default           if the line defines a text for it
//   OnlyIfMultiConvo  also if the conversation has several lines
ENUM(ConversationButtonRule, Default, Never, Always, OnlyIfMultiConvo);

// Options of a conversation.
struct ConversationPopupSettings {
  engine::Vector2 PanelOffset{0};  // units, added to the usual place of the panel
  ConversationDarkenBackground DarkBackground = ConversationDarkenBackground::Default;
  ConversationButtonRule ButtonRule = ConversationButtonRule::Default;
  bool IgnoreInput = false;  // touches reach the screen behind the popup, and other popups cover it
  // Small and dark panels continue at a touch anywhere. While the popup points at an element, they only do so if this is true, and
  // if the player doesn't have to press that element.
  bool BlockClickThrough = false;
  UIPopupBase::ClosedCallback OnClosed;
  std::optional<TutorialPopupSettings> TutorialSettings;  // the element to point at; empty: none

  // ---- not used by the game yet
  bool AllowModalClickToClose = true;  // has no effect, since conversations can't be cancelled
};

// Options of a popup that only points at an element.
struct FingerPopupSettings {
  bool darkenBG = true;  // darkens everything except the element
  UIPopupBase::ClosedCallback closed;
  engine::Ref<engine::RectTransform> fingerTarget;  // the part to point at; null: the element's button, or else all of it
  engine::Vector2 fingerOffset{0};                  // units, added to the position of the finger
};

}  // namespace UI::Popups
